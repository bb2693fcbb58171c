#pragma once

namespace practice {

class Server;
struct Call;

/// The leaderboards and the events of resources/practice/boards.json.
void Boards(Server& on);

/// Pays the player the prizes of all boards that have ended. Each is paid once.
void PayBoardPrizes(Call& call);

}  // namespace practice

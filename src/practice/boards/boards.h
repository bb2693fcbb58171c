#pragma once

namespace practice {

class Server;

/// The leaderboards and the events of resources/practice/boards.json.
void Boards(Server& on);

}  // namespace practice

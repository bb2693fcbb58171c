#pragma once

namespace practice {

class Server;

/// Adds the clans' tables and routes.
void Clans(Server& on);

}  // namespace practice

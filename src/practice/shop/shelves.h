#pragma once

namespace practice {

class Server;

/// The routes that the shop page reads: its configuration, its sections and their packages.
void ShopShelves(Server& on);

}  // namespace practice

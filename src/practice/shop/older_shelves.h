#pragma once

namespace practice {

class Server;

/// The catalogue in the forms that the older shop page and the special offers read.
void OlderShopShelves(Server& on);

}  // namespace practice

#pragma once

namespace practice {

class Server;

/// The starter pack, the shop of a match, and the limited offers as the older page reads them.
void ShopOffers(Server& on);
/// Who may get a gift, and the gifts that wait for a player.
void ShopGifts(Server& on);

}  // namespace practice

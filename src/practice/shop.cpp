/*
 * Puts the shop on a server by handing that server to each of its five parts in turn.
 */
#include "practice/features.h"
#include "practice/shop/offers.h"
#include "practice/shop/older_shelves.h"
#include "practice/shop/sales.h"
#include "practice/shop/shelves.h"

namespace practice {

void Shop(Server& on) {
    ShopShelves(on);  // what the page shows
    OlderShopShelves(on);
    ShopPurchases(on);
    ShopOffers(on);
    ShopGifts(on);
}

}  // namespace practice

#include "practice/features.h"
#include "practice/shop/offers.h"
#include "practice/shop/sales.h"
#include "practice/shop/shelves.h"

namespace practice {

void Shop(Server& on) {
    ShopShelves(on);  // what the page shows
    ShopPurchases(on);
    ShopOffers(on);
    ShopGifts(on);
}

}  // namespace practice

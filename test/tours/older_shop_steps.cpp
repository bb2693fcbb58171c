#include "shop/pages/older/install_older_shop.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// older_shop: the home scene gets the older shop page, until a restart.
const TourStep kOlderShop("older_shop",
                          [](Tour&, const std::string&) { shop::older::ShopPageSettings::Get().useOlderPage = true; });

}  // namespace
}  // namespace test

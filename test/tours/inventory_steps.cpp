/*
 * Tour steps that lend the player an item for a limited time and open the inventory by way of the
 * profile.
 */
#include "inventory/loans/loan_item_initializer.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// `lend sticker_cry 00:01:00`
const TourStep kLend("lend", [](Tour& tour, const std::string& rest) {
    const auto [currency, duration] = SplitWord(rest);
    // `sticker_cry 00:01:00` becomes one sticker_cry with the possession_duration "00:01:00".
    const engine::Json item{{"amount", 1}, {"currency", {{"name", currency}}}, {"possession_duration", duration}};
    tour.server.players.Reward(tour.PlayerId(), {{"items", engine::Json::Array({item})}});
    // The reward is given on the server directly, so the game's side has to be told of it.
    foundation::ServiceLocator::Find<inventory::LoanItemInitializer>().NotifyInventoryChanged();
});

const TourStep kOpenInventory("open_inventory", [](Tour& tour, const std::string&) {
    tour.Do("tap Background/Profile");
    tour.Do("tap InventoryButton");
});

}  // namespace
}  // namespace test

/*
 * Offers developer actions for trying out purchases made during a match: opening the shop, showing
 * a stored result, and raising a purchase event followed by scene changes. Each action works on
 * the running shop services, so those have to exist when it is chosen.
 */
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "match/seats/shop/in_game_shop_views.h"
#include "match/tools/dev_tool.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"

namespace match {
namespace {

void StoreAndShowPurchase(std::string item) {
    // TryShowPurchaseResult takes no arguments, so the outcome and the item are stored before the
    // call. The outcome stored here is success in each case.
    auto& results = DevTool::Running<shop::InGameShopPurchaseResultHandler>();
    foundation::SetData<foundation::IsInGameShopPurchaseResultSuccessful>(true);
    foundation::SetData<foundation::InGamePurchasedShopPackageItemIdentifier>(item);
    results.TryShowPurchaseResult();
}

/// Ends a made-up purchase, then leaves the match, as a payment in another app does. The home page offers the rejoin.
void RaisePurchaseResultEvent(int succeeded) {
    constexpr int kPackageId = 10, kGems = 155;
    const auto gems = std::make_shared<shop::NormalCurrency<shop::VirtualCurrency>>(
        "gem", kGems, shop::ItemVisualURLAttribute{.URL = "URLs"});
    const auto package = std::make_shared<shop::CurrencyShopPackageModel>(
        shop::ShopPackageIdAttribute{.Id = kPackageId},
        shop::ShopPackageItemsAttribute{.Items = {shop::ShopPackageItem(gems)}});
    // The event goes out on the shop controller's own bus, before the scene changes are requested.
    // Both outcomes carry the same package, with 155 gems as its one item.
    auto& bus = DevTool::Running<shop::InGameShopControllerService>().GetEventPropagator();
    if (succeeded)
        bus.Propagate(shop::SucceedPurchaseEvent(package));
    else
        bus.Propagate(shop::FailedPurchaseEvent(package, std::make_shared<shop::PurchaseFailedResult>()));

    auto& scenes = foundation::ServiceLocator::Find<foundation::SceneController>();
    scenes.RequestToChangeSceneToMeta(/*autoStartMatch=*/false);
    scenes.RequestToChangeSceneToGamePlay();
}

// The names in the inner braces label an action's argument. For "succeeded", 0 raises the failed
// event and any other number the successful one.
const devtools::DevelopmentOptionsDefinition kShopPurchaseDevTool{
    "Features.InGameShop.PurchaseDevTool",
    {{"In-match Purchase", "Open Shop", [] { DevTool::Running<shop::InGameShopController>().OpenPopup(); }},
     {"In-match Purchase", "Store And Show", StoreAndShowPurchase, {"item"}},
     {"In-match Purchase", "Raise Purchase Result Event", RaisePurchaseResultEvent, {"succeeded"}}}};

}  // namespace
}  // namespace match

/*
 * Switches the page between buying for oneself and buying gifts. SwitchTo records the new mode,
 * has the presenter load and set the matching background under the loading overlay, and then tells
 * the listeners. Both classes remember the latest mode asked for, so a slow, outdated load changes
 * nothing.
 */
#include "shop/pages/mode/switch_shop_mode_service.h"

#include "shop/package/events/shop_events.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/sections/tab_navigation.h"
#include "ui/loading/decoration.h"

namespace shop {

using engine::Task;

namespace {

// Gives an empty string if the configuration, its theme or the entry under kPersianKey is missing.
std::string BackgroundUrlOf(std::type_index mode) {
    auto* configuration = foundation::ServiceLocator::TryFind<ShopConfigurationProvider>();
    auto* theme = configuration ? configuration->GetOverallTheme() : nullptr;
    if (!theme) return "";
    const auto found = theme->VisualContext.find(kPersianKey);
    if (found == theme->VisualContext.end() || !found->second) return "";
    return mode == typeid(GiftingShopMode) ? found->second->GiftingPageBackgroundUrl : found->second->PageBackgroundUrl;
}

}  // namespace

ShopModePagePresenter::ShopModePagePresenter(NavigationVornView& navigationView, AssetProvider& assets)
    : navigationView_(&navigationView), assets_(&assets) {}

Task<> ShopModePagePresenter::SetPageBackground(std::type_index mode) {
    wanted_ = mode;
    const ImageAsset background =
        co_await assets_->GetAssetContainer<RemoteNavigationBackgroundAssetContainer>()->GetAsset(
            BackgroundUrlOf(mode));
    // The mode may have changed during the load. If the player goes to gifts and back before the
    // gift image arrives, that image is dropped.
    if (wanted_ == mode) navigationView_->SetBackgroundImageView(background);
}

SwitchShopModeServiceImplementation::SwitchShopModeServiceImplementation(ShopModePagePresenter& pagePresenter,
                                                                         LoadingController& loadingController,
                                                                         EventPropagator& eventPropagator)
    : pagePresenter_(&pagePresenter), loadingController_(&loadingController), eventPropagator_(&eventPropagator) {
    // Initialize looks modes up with at(), which throws for a missing one, so each mode needs an
    // entry here.
    shopRequesterMapping_.emplace(typeid(NormalShopMode), ShopRequesters::ForNormalMode());
    shopRequesterMapping_.emplace(typeid(GiftingShopMode), ShopRequesters::ForGiftingMode());
}

void SwitchShopModeServiceImplementation::Initialize(const std::vector<ShopRequesterInjectable*>& controllers) {
    shopModeType_ = typeid(NormalShopMode);
    for (auto* controller : controllers)
        controller->SetRequester(shopRequesterMapping_.at(shopModeType_));
    UpdateBackground();
}

Task<> SwitchShopModeServiceImplementation::SwitchTo(std::type_index mode) {
    // Stores the mode at once and compares the old one, so IsInGiftMode already gives the new
    // answer while the background loads.
    if (std::exchange(shopModeType_, mode) == mode) co_return;
    loadingController_->ShowLoading();
    co_await ui::WaitForDecoration(pagePresenter_->SetPageBackground(mode));
    loadingController_->HideLoading();
    // A switch overtaken by one to the other mode stays silent, so listeners don't hear of a mode
    // that no longer holds.
    if (shopModeType_ == mode) eventPropagator_->Propagate(OnShopModeSwitchEvent(mode));
}

}  // namespace shop

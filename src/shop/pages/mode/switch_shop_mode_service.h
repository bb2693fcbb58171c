#pragma once
#include <map>

#include "foundation/services/service_locator.h"
#include "shop/package/model/ports.h"
#include "shop/pages/requests/shop_requesters.h"

namespace shop {

class AssetProvider;
class NavigationVornView;

/// Gives the page the background that the shop's configuration has for a mode.
class ShopModePagePresenter final : public engine::Object {
public:
    ShopModePagePresenter(NavigationVornView& navigationView, AssetProvider& assets);
    engine::Task<> SetPageBackground(std::type_index mode);

private:
    engine::Ref<NavigationVornView> navigationView_;
    engine::Ref<AssetProvider> assets_;
    std::type_index wanted_ = typeid(NormalShopMode);
};

/// Knows for whom the player buys. Each shop page registers its own.
class SwitchShopModeServiceImplementation final : public engine::Object,
                                                  public foundation::Service,
                                                  public ShopModeChecker {
public:
    SwitchShopModeServiceImplementation(ShopModePagePresenter& pagePresenter, LoadingController& loadingController,
                                        EventPropagator& eventPropagator);

    /// Hands the normal mode's requesters to the controllers, which keep them in either mode.
    void Initialize(const std::vector<ShopRequesterInjectable*>& controllers);
    /// Changes the background under the overlay, then tells the cards. Does nothing for the current mode.
    template <std::derived_from<ShopMode> Mode> engine::Task<> SwitchMode() { return SwitchTo(typeid(Mode)); }
    void UpdateBackground() { pagePresenter_->SetPageBackground(shopModeType_).Forget(); }
    bool IsInGiftMode() const override { return shopModeType_ == typeid(GiftingShopMode); }

private:
    engine::Task<> SwitchTo(std::type_index mode);

    std::map<std::type_index, ShopRequesters> shopRequesterMapping_;
    engine::Ref<ShopModePagePresenter> pagePresenter_;
    engine::Ref<LoadingController> loadingController_;
    engine::Ref<EventPropagator> eventPropagator_;
    std::type_index shopModeType_ = typeid(NormalShopMode);
};

}  // namespace shop

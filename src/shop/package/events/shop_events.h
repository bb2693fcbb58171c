#pragma once
#include <set>
#include <typeindex>

#include "shop/package/events/event_propagator.h"
#include "shop/package/model/player_info_model.h"
#include "shop/package/model/purchase_results.h"
#include "shop/package/model/shop_mode.h"
#include "shop/package/model/shop_package_model.h"

namespace shop {

// Purchases

/// The end of an attempt to buy the package that GetData returns.
class PurchaseEvent : public EventWithData<PackagePtr> {
public:
    explicit PurchaseEvent(PackagePtr shopPackageModel) : shopPackageModel_(std::move(shopPackageModel)) {}
    const PackagePtr& GetData() const override { return shopPackageModel_; }

private:
    PackagePtr shopPackageModel_;
};

struct SucceedPurchaseEvent : PurchaseEvent {
    using PurchaseEvent::PurchaseEvent;
};

/// Not a SucceedPurchaseEvent: the goods go to somebody else.
struct SucceedGiftingPurchaseEvent : PurchaseEvent {
    using PurchaseEvent::PurchaseEvent;
};

struct FailedPurchaseEvent : PurchaseEvent {
    FailedPurchaseEvent(PackagePtr package, std::shared_ptr<const shop::PurchaseFailedResult> result)
        : PurchaseEvent(std::move(package)), PurchaseFailedResult(std::move(result)) {}
    std::shared_ptr<const shop::PurchaseFailedResult> PurchaseFailedResult;
};

// Limited offers

struct OfferStartedEvent : Event {};
struct OfferFinishedEvent : Event {};                  // its time is over
struct OfferFinishedInCountEvent : Event {};           // its count is used up
struct PackageReachesLimitOfPurchaseEvent : Event {};  // the player may buy no more of it
struct PackageSoldOutInCurrentIterationTurnEvent : Event {};

// The page

struct OnShopModeSwitchEvent : Event {
    explicit OnShopModeSwitchEvent(std::type_index shopModeType) : ShopModeType(shopModeType) {}
    template <std::derived_from<ShopMode> Mode> bool IsTo() const { return ShopModeType == typeid(Mode); }
    std::type_index ShopModeType;
};

/// The player has picked the recipient of a gift.
struct OnSwitchToGiftingModeEvent : Event {
    explicit OnSwitchToGiftingModeEvent(shop::PlayerInfoModel recipient) : PlayerInfoModel(std::move(recipient)) {}
    shop::PlayerInfoModel PlayerInfoModel;
};

/// The player needs something for themselves first, as coins to pay the gift with.
struct GiftingInterruptedEvent : Event {};

struct OnShopLoadingCompletedEvent : Event {
    explicit OnShopLoadingCompletedEvent(std::set<int> failedSections = {})
        : failedSections(std::move(failedSections)) {}
    std::set<int> failedSections;  // those that couldn't be loaded, which isn't the same as empty
};
struct UpdateShopLayoutEvent : Event {};
struct UpdateLayoutEvent : Event {};     // an open preview rebuilds its layout
struct CloseInGameShopEvent : Event {};  // the popup of the shop in a match is closing

}  // namespace shop

#pragma once
#include "rewards/receiver/reward_item.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/presentation/card_services.h"

namespace shop {

/// The beginning of its texts' keys in the shop's configuration, as "insufficient_gem".
inline constexpr const char* kUnknownFailure = "unknown_failure";
std::string TextKeyOf(const PurchaseFailedResult* failure);

/// The ids of the avatars that the package gives for good.
std::vector<std::string> PermanentAvatarsOf(const ShopPackageModel& package);

/// Turns a bought package into what the reward receiver shows.
struct ShopPackageRewardMapper {
    /// The items in their order, then the supporter tier. What can't be shown is left out.
    static std::vector<rewards::GrantedRewardPresentationItem> Map(const ShopPackageModel& package);
};

/// Shows a failure that brings its own words; after the player's own cancel these are none. False for any other.
bool ShowExplanation(const PurchaseFailedResult* failure);

/// Hears how purchases ended, and shows the rewards, the sent gift or the reason of the failure.
class PurchaseResultPresenter : public engine::Object, public EventListener {
public:
    /// It listens on `outcomes`, and sends the player to the coins and gems through `shopBus`.
    PurchaseResultPresenter(EventPropagator& outcomes, EventPropagator& shopBus, TextProvider& textProvider);
    void OnEvent(const Event& propagatedEvent) override;

protected:
    void ShowFailure(const PurchaseFailedResult* failure);
    static void ShowSentGift();

private:
    static void ShowPurchase(const ShopPackageModel& package);

    engine::Ref<EventPropagator> globalEventPropagator_;
    engine::Ref<TextProvider> textProvider_;
};

/// Kept for others. The same for a shop in which every purchase is a gift.
class GiftingPurchaseResultPresenter final : public PurchaseResultPresenter {
public:
    using PurchaseResultPresenter::PurchaseResultPresenter;
    void OnEvent(const Event& propagatedEvent) override;
};

/// Counts each bought or gifted store package of a bus at its list price. For a bus without a result presenter, which
/// counts purchases itself.
class ShopAnalyticsEventPropagator final : public engine::Object, public EventListener {
public:
    explicit ShopAnalyticsEventPropagator(EventPropagator& eventPropagator) { eventPropagator.RegisterListener(*this); }
    void OnEvent(const Event& propagatedEvent) override;
};

/// The dialog behind a card's info button.
class PopupMessageVornViewOpener final : public engine::Object, public PopupMessageViewOpener {
public:
    void OpenPopup(const std::string& header, const std::string& description) override;
};

}  // namespace shop

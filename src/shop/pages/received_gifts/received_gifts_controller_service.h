#pragma once
#include "foundation/services/service_locator.h"
#include "shop/pages/received_gifts/popup_recived_gifts.h"

namespace shop {

/// Looks for unclaimed gifts when the home screen has loaded and on each LookAgain, and lets the player claim them.
class ReceivedGiftsControllerService final : public engine::Object, public foundation::Service, public EventListener {
public:
    ReceivedGiftsControllerService();
    /// Queues the popup if there is a gift. A failed request counts as none, and so does a response that
    /// comes when the player has left the scene.
    engine::Task<> ShowReceivedGiftIfAny(engine::Node& homeScene);
    void OnEvent(const Event& propagatedEvent) override;

private:
    enum class Claim { Current, All };

    engine::Task<> ShowOnceShopIsConfigured(engine::Node& homeScene);
    void Begin(Popup_RecivedGifts& popup, ReceivedGiftsPageModel page);
    void ShowCurrentGift();
    void StartClaim(Claim claim);
    engine::Task<> ClaimAndGoOn(Claim claim);
    engine::Task<bool> SendClaim(Claim claim);

    engine::Ref<Popup_RecivedGifts> popup_;
    engine::Own<EventPropagator> eventPropagator_ = engine::Make<EventPropagatorImplementation>();
    engine::Own<ReceivedGiftPresenter> presenter_;  // made anew for each popup
    std::vector<ReceivedGiftModel> gifts_;          // those of the loaded page that are unclaimed; the first is shown
    int giftCounterNumber_ = 0;
    int totalReceivedGiftsCount_ = 0;  // when the popup opened
    std::optional<engine::Task<>> claim_;
};

}  // namespace shop

#pragma once
#include "shop/in_game/in_game_shop_close_event_propagator.h"
#include "shop/in_game/in_game_shop_ports.h"
#include "shop/package/model/ports.h"
#include "shop/package/views/view_configs.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop {

struct OpenInGameShopPopupEvent : analytics::GameMicroEvent {};

struct InGameShopPopupView {
    virtual ~InGameShopPopupView() = default;
    virtual ViewPlacement GetShopPackagesViewPlacement() const = 0;
    /// When it closes, it returns its cards and raises CloseInGameShopEvent on `bus`.
    virtual void Show(const std::string& title, const std::string& description, EventPropagator& bus) = 0;
    virtual void Hide() = 0;
};

/// What the shop needs of the running match.
struct InGameShopScene : LoadingPresenter {
    /// Unseen until it is shown.
    virtual InGameShopPopupView& CreatePopupView() = 0;
    virtual void PresentSucceededPurchase(const std::string& itemIdentifier, int amount) = 0;
    /// An empty text says in the match's own words that a purchase failed.
    virtual void ShowToast(const std::string& text) = 0;
    /// False while a rejoin is about to replace the scene, and what it shows with it.
    virtual bool IsInView() const { return true; }
};

class InGameShopInitializer;

/// The small shop at the table. It outlives the matches, so that a payment which ends while the player is away from the
/// table is shown after the rejoin.
class InGameShopControllerService final : public engine::Object, public InGameShopController, public EventListener {
public:
    InGameShopControllerService();
    ~InGameShopControllerService() override;

    /// Each match hands itself in.
    void Initialize(InGameShopScene& scene) { scene_ = &scene; }
    InGameShopScene* Scene() const { return scene_.Get(); }
    EventPropagator& GetEventPropagator() const { return *bus_; }

    engine::Task<bool> GetFeatureAvailability() override;
    /// Does nothing while the popup is open or on its way.
    void OpenPopup() override;
    void ClosePopup();
    void OnEvent(const Event& propagatedEvent) override;

private:
    engine::Task<> Open(engine::Node& matchScene);

    engine::Ref<InGameShopScene> scene_;
    engine::Ref<InGameShopPopupView> popup_;
    engine::Own<EventPropagator> bus_;
    engine::Own<InGameShopInitializer> cards_;  // made at the first opening
    std::optional<engine::Task<>> opening_;
};

/// Stores how a purchase in a match ended, and shows it at the table: at once, or after the rejoin. An outcome that is
/// known only later comes through Tell.
class InGameShopPurchaseResultHandlerImplementation final : public engine::Object,
                                                            public InGameShopPurchaseResultHandler,
                                                            public payment::MatchTable,
                                                            public EventListener {
public:
    InGameShopPurchaseResultHandlerImplementation();
    void OnEvent(const Event& propagatedEvent) override;
    void TryShowPurchaseResult() override;
    void ResetPurchaseResult() override;
    bool Tell(const std::string& text) override;
    bool IsHidden() const override { return shop_->Scene() && !shop_->Scene()->IsInView(); }

private:
    engine::Task<> ShowResultWhenSeen(PackagePtr package, bool succeeded, std::shared_ptr<const bool> isUnseen);
    engine::Task<> ExplainWhenSeen(std::shared_ptr<const PurchaseFailedResult> failure);
    engine::Task<> ToastWhenSeen(std::string text);

    engine::Ref<InGameShopControllerService> shop_;
    std::vector<engine::Own<engine::Object>> relays_;                 // from the shop's bus to the game's
    std::shared_ptr<bool> isUnseen_ = std::make_shared<bool>(false);  // the last result, by the player
};

}  // namespace shop

#pragma once
#include "engine/view/scroll_view.h"
#include "shop/package/events/event_propagator.h"

namespace shop {

class ShopPackageVornView;

/// Pops each card in, the first time that it comes into sight. It sits on the page's scroll view.
class OpenShopAnimationVornController final : public engine::Component, public EventListener {
public:
    static const engine::TypeOf<OpenShopAnimationVornController> type;
    void OnCreate() override;
    void SetEventPropagator(EventPropagator& eventPropagator) { eventPropagator.RegisterListener(*this); }
    void SetCanRunOpenShopAnimation(bool canRun);
    void PlayOpenShopAnimation();
    /// A card that returns to its pool pops in again.
    void OnEvent(const Event& propagatedEvent) override;

private:
    using Cards = std::vector<engine::Ref<ShopPackageVornView>>;
    void ShowVisibleCards();
    void CollectNewCards(const engine::Node& parent, Cards& cards);
    engine::Task<> ShowInTurn(Cards cards);

    engine::Ref<engine::ScrollView> scrollRect;
    double visibleItemAnimationThreshold = 0.5;  // the share of a card's height
    double secondsBetweenItems = 0.2;

    Cards animatedItems_;
    bool canRunOpenShopAnimation_ = false;
};

}  // namespace shop

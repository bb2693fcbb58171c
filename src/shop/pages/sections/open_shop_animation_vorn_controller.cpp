#include "shop/pages/sections/open_shop_animation_vorn_controller.h"

#include "engine/view/layout.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/sections/section_views.h"

namespace shop {

const engine::TypeOf<OpenShopAnimationVornController> OpenShopAnimationVornController::type{
    "Features.Shop.OpenShopAnimationVornController",
    {engine::Field("scrollRect", &OpenShopAnimationVornController::scrollRect),
     engine::Field("visibleItemAnimationThreshold", &OpenShopAnimationVornController::visibleItemAnimationThreshold),
     engine::Field("secondsBetweenItems", &OpenShopAnimationVornController::secondsBetweenItems)}};

void OpenShopAnimationVornController::OnCreate() {
    scrollRect->changed.Add(this, [this](engine::Vec2) { ShowVisibleCards(); });
}

void OpenShopAnimationVornController::SetCanRunOpenShopAnimation(bool canRun) {
    canRunOpenShopAnimation_ = canRun;
    PlayOpenShopAnimation();
}

void OpenShopAnimationVornController::PlayOpenShopAnimation() {
    if (canRunOpenShopAnimation_) engine::Layout::Rebuild(*scrollRect->content);
    ShowVisibleCards();
}

void OpenShopAnimationVornController::OnEvent(const Event& propagatedEvent) {
    auto* reset = propagatedEvent.As<ResetShopPackageViewEvent>();
    if (!reset) return;
    std::erase_if(animatedItems_, [&](auto& card) { return !card || std::ranges::count(reset->GetData(), card) > 0; });
}

void OpenShopAnimationVornController::ShowVisibleCards() {
    if (!canRunOpenShopAnimation_) return;
    Cards cards;
    CollectNewCards(*scrollRect->content, cards);
    if (cards.empty()) return;
    animatedItems_.insert(animatedItems_.end(), cards.begin(), cards.end());
    ShowInTurn(std::move(cards)).Forget();
}

/// Looks neither into cards nor into boxes that are out of sight.
void OpenShopAnimationVornController::CollectNewCards(const engine::Node& parent, Cards& cards) {
    for (auto& child : parent.Children()) {
        const double share = child->ActiveSelf() ? VisibleShare(*child, scrollRect->GetNode()) : 0;
        if (share <= 0) continue;
        const engine::Ref<ShopPackageVornView> card = child->Find<ShopPackageVornView>();
        if (!card)
            CollectNewCards(*child, cards);
        else if (share >= visibleItemAnimationThreshold && std::ranges::count(animatedItems_, card) == 0)
            cards.push_back(card);
    }
}

engine::Task<> OpenShopAnimationVornController::ShowInTurn(Cards cards) {
    for (auto& card : cards) {
        if (!card || std::ranges::count(animatedItems_, card) == 0) continue;  // it was reset meanwhile
        card->PlayShowingAnimation().Forget();
        co_await engine::Seconds(secondsBetweenItems);
    }
}

}  // namespace shop

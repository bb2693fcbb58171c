/*
 * Puts the in-match shop popup on the match's screen and serves the shop's controller as its
 * scene. The scene hands itself to that controller when constructed, if the service exists, and
 * creates the popup on request. Show keeps the event bus, and BeforeClose sends the closing events
 * through it. While the popup runs, OnFrame fades it according to whether another popup covers it.
 */
#include "match/seats/shop/in_game_shop_views.h"

#include "engine/motion/tween.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/model/gameplay_states.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "ui/loading/curtain.h"

namespace match {

using engine::Field;

const engine::TypeOf<InGameShopVornPopupView> InGameShopVornPopupView::type{
    "Vorn.InGameShopVornPopupView",
    {engine::Base<PopupView>(), Field("itemsViewTransform", &InGameShopVornPopupView::itemsViewTransform),
     Field("emptyNotice", &InGameShopVornPopupView::emptyNotice),
     Field("headerTitleText", &InGameShopVornPopupView::headerTitleText),
     Field("descriptionText", &InGameShopVornPopupView::descriptionText)}};

void InGameShopVornPopupView::Show(const std::string& title, const std::string& description,
                                   shop::EventPropagator& bus) {
    eventPropagator_ = &bus;
    headerTitleText->SetText(title);
    descriptionText->SetText(description);
    // The notice depends on the children present at this moment, so packages have to be placed
    // under itemsViewTransform before Show.
    emptyNotice->SetActive(itemsViewTransform->Children().empty());
    OpenPopup();
}

void InGameShopVornPopupView::OnFrame(double) {
    constexpr double kFadeSeconds = 0.2;
    const bool isCovered = foundation::Popups().CurrentPopup();
    // The exchange stores the new state and yields the old one, so a fade starts only on a change.
    // Without this the tween would be killed and restarted on each frame.
    if (std::exchange(isCovered_, isCovered) == isCovered) return;
    auto& group = *GetNode().Find<engine::CanvasGroup>();
    // A fade still running from the previous change would pull the same group the other way.
    engine::Tween::Kill(group);
    // The bool serves as the target opacity: covered gives 0, uncovered gives 1.
    engine::Tween::Fade(group, !isCovered, kFadeSeconds);
}

void InGameShopVornPopupView::BeforeClose() {
    // A popup that closes before its first Show has no bus yet.
    if (!eventPropagator_) return;
    eventPropagator_->Propagate(shop::CloseInGameShopEvent());
    eventPropagator_->Propagate(shop::ResetShopPackageViewEvent::Below(*itemsViewTransform));
}

InGameShopVornScene::InGameShopVornScene() {
    if (auto* controller = foundation::ServiceLocator::TryFind<shop::InGameShopControllerService>())
        controller->Initialize(*this);
}

shop::InGameShopPopupView& InGameShopVornScene::CreatePopupView() {
    auto& popup = screen_->Create<InGameShopVornPopupView>();
    cleaner_->RegisterViewToGetClean<OverSeatsState>(popup);
    return popup;
}

bool InGameShopVornScene::IsInView() const {
    return !InMatchReconnect::IsInProgress() && !ui::Curtain::Get().IsClosed();
}

void InGameShopVornScene::ShowLoading() {
    if (loading_) return;
    loading_ = &screen_->Create<LoadingOverlayView>();
    loading_->ShowLoading();
}

void InGameShopVornScene::StopLoading() {
    // The reference is cleared before the overlay hides, so a second StopLoading does nothing and
    // the next ShowLoading creates a new overlay.
    if (loading_) std::exchange(loading_, nullptr)->HideLoading();
}

}  // namespace match

#include "match/core/views/popup_view.h"

#include "engine/view/button.h"

using namespace engine;

namespace match {

const TypeOf<PopupView> PopupView::type{"Popup.PopupView",
    {Base<VornView>(), Field("canForceClose", &PopupView::canForceClose), Operation("Close", &PopupView::ClosePopup)}};
const TypeOf<PopupSlideFromRight> PopupSlideFromRight::type{"Popup.PopupSlideFromRight",
    {Base<ui::AbstractPopupAnimation>(), Field("slideOffset", &PopupSlideFromRight::slideOffset)}};

/// Unseen until it is opened.
void PopupView::OnCreate() {
    animation_ = GetNode().Find<ui::AbstractPopupAnimation>();
    if (!animation_) {
        auto& usual = GetNode().Add<ui::BasePopupAnimation>();
        usual.quiet = true;
        animation_ = &usual;
    }
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    group.blocks_touches = false;
    if (Node* scrim = GetNode().Look("Scrim"))
        if (auto* button = scrim->Find<Button>()) button->clicked.Add(this, [this] { if (canForceClose) ClosePopup(); });
}

void PopupView::OpenPopup() {
    if (std::exchange(opened_, true)) return;
    auto& group = *GetNode().Find<CanvasGroup>();
    group.alpha = 1;
    group.blocks_touches = true;
    animation_->StartOpenAnimation({this, [this] { if (!closing_) AfterOpen(); }}, 0);
}

void PopupView::ClosePopup() {
    if (std::exchange(closing_, true)) return;
    BeforeClose();
    if (!opened_ || !Enabled()) return GetNode().Destroy();
    animation_->StartCloseAnimation({this, [this] { GetNode().Destroy(); }}, 0);
}

void PopupSlideFromRight::Hide() {
    if (!shown_) shown_ = contentTransform->rect.position;
    contentTransform->rect.position = *shown_ + Vec2{slideOffset, 0};
    if (dark) dark->color.a = 0;
}

void PopupSlideFromRight::Open() {
    Tween::Move(*contentTransform, *shown_, openAnimationTime).SetEase(Ease::InOutExpo);
    if (dark) Tween::Fade(*dark, 1, openAnimationTime);
}

void PopupSlideFromRight::Close() {
    Tween::Move(*contentTransform, *shown_ + Vec2{slideOffset, 0}, closeAnimationTime).SetEase(Ease::InOutExpo);
    if (dark) Tween::Fade(*dark, 0, closeAnimationTime);
}

}  // namespace match

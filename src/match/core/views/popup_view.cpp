/*
 * Shows, animates and closes the match's popups. PopupView keeps the state: `opened_` and
 * `closing_` go from false to true and never back, so a popup opens once, closes once and is then
 * destroyed. PopupViewConfig does the moving: Hide stores the resting position and sets the
 * starting pose, which Open and Close rely on.
 */
#include "match/core/views/popup_view.h"

#include "engine/view/button.h"
#include "foundation/screens/back_key.h"

using namespace engine;

namespace match {

const TypeOf<PopupView> PopupView::type{
    "Popup.PopupView",
    {Base<VornView>(), Field("canForceClose", &PopupView::canForceClose), Operation("Close", &PopupView::ClosePopup)}};
const TypeOf<PopupViewConfig> PopupViewConfig::type{
    "Popup.PopupViewConfig",
    {Base<ui::AbstractPopupAnimation>(), Field("animationType", &PopupViewConfig::animationType),
     Field("endingScale", &PopupViewConfig::endingScale), Field("slideOffset", &PopupViewConfig::slideOffset),
     Field("openEaseType", &PopupViewConfig::openEaseType), Field("closeEaseType", &PopupViewConfig::closeEaseType),
     Field("darkBackgroundAlpha", &PopupViewConfig::darkBackgroundAlpha)}};

constexpr double StartScaleFactor = 0.7, SquashAmount = 0.14;
constexpr float kLongestOpening = 0.35f;  // the clock of the match doesn't wait for it

void PopupViewConfig::Hide() {
    // Written back to the field because Open reads it: 0.5 becomes 0.35, while 0.2 stays.
    openAnimationTime = std::min(openAnimationTime, kLongestOpening);
    auto& rect = contentTransform->rect;
    // Has to be read before the shift below, as a slide returns to this position.
    shownPosition = rect.position;
    if (Slides())
        rect.position.x += slideOffset;
    else
        rect.scale = Scaled(StartScaleFactor);
    Group().alpha = 0;
    if (dark) dark->color.a = 0;
}

void PopupViewConfig::Open() {
    Node& content = *contentTransform;
    const double seconds = openAnimationTime;
    Sequence motion(content);
    motion.Insert(0, Tween::Fade(Group(), 1, seconds * 0.3).SetEase(Ease::OutSine));
    if (Slides()) {
        motion.Insert(0, Tween::Move(content, shownPosition, seconds).SetEase(openEaseType));
    } else {
        // Grows from 0.7 to a squashed size around 1.06, then settles at 1. At 0.35 seconds that
        // is about 0.19 and 0.16, with the fade done after 0.105.
        const Vec2 squashed = ui::BasePopupAnimation::SquashScale(endingScale * 1.06, SquashAmount);
        motion.Insert(0, Tween::Scale(content, squashed, seconds * 0.55).SetEase(Ease::OutCubic));
        motion.Append(Tween::Scale(content, Scaled(1), seconds * 0.45).SetEase(Ease::OutBack));
    }
    if (dark) Tween::Fade(*dark, darkBackgroundAlpha, seconds);
}

void PopupViewConfig::Close() {
    Node& content = *contentTransform;
    const double seconds = closeAnimationTime;
    Sequence motion(content);
    if (Slides()) {
        motion.Append(Tween::Move(content, shownPosition + Vec2{slideOffset, 0}, seconds).SetEase(closeEaseType));
    } else {
        motion.Append(Tween::Scale(content, Scaled(1.02), seconds * 0.25).SetEase(Ease::OutQuad));
        motion.Append(Tween::Scale(content, Scaled(StartScaleFactor), seconds * 0.75).SetEase(Ease::InBack));
    }
    // Starts together with the first movement although it is added last, and ends halfway, so the
    // rest of the movement is unseen.
    motion.Insert(0, Tween::Fade(Group(), 0, seconds * 0.5).SetEase(Ease::InSine));
    if (!dark) return;
    // The background fades outside the sequence. When closing starts during the opening, its first
    // fade would otherwise pull against this one.
    Tween::Kill(*dark);
    Tween::Fade(*dark, 0, seconds);
}

/// Unseen until it is opened.
void PopupView::OnCreate() {
    animation_ = &GetNode().FindOrAdd<PopupViewConfig>();
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    group.blocks_touches = false;
    if (Node* scrim = GetNode().Look("Scrim"))
        if (auto* button = scrim->Find<Button>())
            button->clicked.Add(this, [this] {
                // Read at the tap, so the flag may still be changed after creation.
                if (canForceClose) ClosePopup();
            });
    foundation::CloseOnBack(this, [this] { return CloseByBackKey(); });
}

/// Closes what the player may close by a tap beside it, by its X or by its way back.
bool PopupView::CloseByBackKey() {
    const auto shows = [this](const char* button) {
        const Node* node = GetNode().Look(button);
        return node && node->Active();
    };
    // A visible X or back button is enough, even if `canForceClose` is false. False tells the
    // caller that this popup didn't take the key.
    if (!IsOnTop() || !(canForceClose || shows("Panel/Close") || shows("Panel/Header/BackButton"))) return false;
    ClosePopup();
    return true;
}

bool PopupView::IsOnTop() const {
    const PopupView* top = nullptr;
    // The last opened sibling wins. One that is still closing counts too, so the back key doesn't
    // reach the popup beneath it until it is gone.
    for (auto& sibling : GetNode().Parent()->Children())
        if (auto* popup = sibling->Find<PopupView>(); popup && popup->opened_) top = popup;
    return top == this;
}

void PopupView::OpenPopup() {
    if (std::exchange(opened_, true)) return;
    auto& group = *GetNode().Find<CanvasGroup>();
    group.alpha = 1;
    group.blocks_touches = true;
    animation_->StartOpenAnimation({this,
                                    [this] {
                                        // A popup closed during its opening animation skips
                                        // AfterOpen.
                                        if (!closing_) AfterOpen();
                                    }},
                                   0);
}

void PopupView::ClosePopup() {
    if (std::exchange(closing_, true)) return;
    BeforeClose();
    // A popup that was never opened, or is disabled, goes at once without an animation;
    // BeforeClose has run by then in either case.
    if (!opened_ || !Enabled()) return GetNode().Destroy();
    animation_->StartCloseAnimation({this, [this] { GetNode().Destroy(); }}, 0);
}

}  // namespace match

/*
 * Runs a button that appears with its hand gesture and can be locked for a while behind a ring
 * that runs empty. Three views share all of this and add only their own type. Starting and
 * stopping a cooldown both end a running fill first, so one can be restarted or cut short.
 */
#include "match/flow/speaking/reaction_views.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<HandButtonView> HandButtonView::type{"Vorn.HandButtonView",
                                                  {Base<HandGestureView>(), Field("button", &HandButtonView::button),
                                                   Field("cooldownImage", &HandButtonView::cooldownImage)}};
const TypeOf<LikeOptionView> LikeOptionView::type{"Vorn.LikeOptionView", {Base<HandButtonView>()}};
const TypeOf<DislikeOptionView> DislikeOptionView::type{"Vorn.DislikeOptionView", {Base<HandButtonView>()}};
const TypeOf<ChallengeRequestView> ChallengeRequestView::type{"Vorn.ChallengeRequestView", {Base<HandButtonView>()}};

void HandButtonView::SetClickAction(Callback<void()> action) {
    // Emptying the list first makes a second call replace the action, so one tap can't run two.
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void HandButtonView::SetButtonVisibility(bool visible) {
    GetNode().SetActive(visible);
    if (visible) PlayGesture();
}

void HandButtonView::StartCoolDown(double seconds) {
    Tween::Kill(*cooldownImage);
    button->interactable = false;
    cooldownImage->GetNode().SetActive(true);
    cooldownImage->amount = 1;
    // With 6 seconds, half the ring is left after 3.
    Tween::FillTo(*cooldownImage, 0, seconds).SetEase(Ease::Linear).OnComplete(this, [this] { StopCoolDown(); });
}

void HandButtonView::StopCoolDown() {
    Tween::Kill(*cooldownImage);
    cooldownImage->GetNode().SetActive(false);
    button->interactable = true;
}

}  // namespace match

/*
 * Runs the auction's icon: its colour for the state of the bidding, the badge with the owner's
 * seat, the idle wiggle and the effects of bids. State, participation and visibility are set
 * separately, and together they decide whether the icon can be tapped and whether it wiggles.
 * Those who don't take part see the changes without most of the animation. Each kind of motion has
 * a handle of its own, which is stopped before the next motion of that kind starts, so that scales
 * and angles don't drift from their resting values.
 */
#include "match/roles/auction/special_challenge_icon_view.h"

#include "match/roles/auction/auction_effects.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<SpecialChallengeIconView> SpecialChallengeIconView::type{
    "Vorn.SpecialChallengeIconView",
    {Base<VornView>(), Field("iconRoot", &SpecialChallengeIconView::iconRoot),
     Field("iconImage", &SpecialChallengeIconView::iconImage),
     Field("flashImage", &SpecialChallengeIconView::flashImage), Field("button", &SpecialChallengeIconView::button),
     Field("challengeHandSkeleton", &SpecialChallengeIconView::challengeHandSkeleton),
     Field("seatBadgeRoot", &SpecialChallengeIconView::seatBadgeRoot),
     Field("seatBadgeImage", &SpecialChallengeIconView::seatBadgeImage),
     Field("seatBadgeText", &SpecialChallengeIconView::seatBadgeText),
     Field("bidEffectParent", &SpecialChallengeIconView::bidEffectParent)}};

namespace {

constexpr Vec2 kIconRestingScale{SpecialChallengeIconView::kBaseScale, SpecialChallengeIconView::kBaseScale};

// Every state besides Empty and Owned is green, Finalised included.
const char* StyleOf(SpecialChallengeIconState state) {
    if (state == SpecialChallengeIconState::Empty) return "badge.gold";
    return state == SpecialChallengeIconState::Owned ? "badge.violet" : "badge.green";
}

}  // namespace

void SpecialChallengeIconView::OnCreate() {
    button->SetClick(this, &SpecialChallengeIconView::HandleTap);
    iconRoot->rect.scale = kIconRestingScale;
}

void SpecialChallengeIconView::HandleTap() {
    constexpr double kBounce = 0.15, kSeconds = 0.36;
    // Kill(true) brings the running punch to its end first. The icon is then back at its resting
    // scale, and quick taps don't add up.
    punch_.Kill(true);
    // The strength is multiplied by the base scale because the icon doesn't rest at 1; the bounce
    // stays 15 percent of its size.
    punch_ = auction_effects::Punch(*iconRoot, kBounce * kBaseScale, kSeconds);
    clickAction_();
}

/// To who can't bid, an auction without a bid is nothing that beckons.
void SpecialChallengeIconView::UpdateTappable() {
    constexpr double kDimmed = 0.4;
    button->interactable = participating_ && state_ != SpecialChallengeIconState::Finalised;
    const bool isForOthers = !participating_ && state_ == SpecialChallengeIconState::Empty;
    iconRoot->FindOrAdd<CanvasGroup>().alpha = isForOthers ? kDimmed : 1;
}

void SpecialChallengeIconView::SetVisibility(bool visible) {
    showOrHide_.Kill();
    // A stopped Show or Hide may have left the icon at any scale, so the resting one is put back.
    iconRoot->rect.scale = kIconRestingScale;
    // Has to come before StartIdleCycle, which does nothing while the node is inactive.
    GetNode().SetActive(visible);
    if (visible)
        StartIdleCycle();
    else
        StopIdleCycle();
}

void SpecialChallengeIconView::SetParticipating(bool participating) {
    participating_ = participating;
    UpdateTappable();
    if (participating)
        StartIdleCycle();
    else
        StopIdleCycle();
}

void SpecialChallengeIconView::Show() {
    constexpr double kSeconds = 0.45;
    SetVisibility(true);
    if (!participating_) return;
    // SetVisibility has just set the full scale; the icon now starts from nothing and grows back
    // to it.
    iconRoot->rect.scale = {0, 0};
    showOrHide_ = Tween::Scale(*iconRoot, kIconRestingScale, kSeconds).SetEase(Ease::OutBack);
}

void SpecialChallengeIconView::Hide() {
    constexpr double kSeconds = 0.32;
    if (!participating_) return SetVisibility(false);
    StopIdleCycle();
    showOrHide_.Kill();
    showOrHide_ = Tween::Scale(*iconRoot, {0, 0}, kSeconds).SetEase(Ease::InBack);
    // The node is switched off only when the shrinking completes. A Show in the meantime kills
    // this tween, so the icon isn't switched off after it has reappeared.
    showOrHide_.OnComplete(this, [this] { GetNode().SetActive(false); });
}

void SpecialChallengeIconView::SetState(SpecialChallengeIconState state) {
    // The first state that is ever set is not a change, so the icon takes it on without a punch.
    const bool changed = state_ && state_ != state;
    // Stored before the calls below, since UpdateTappable and StartIdleCycle read it.
    state_ = state;
    iconImage->style = StyleOf(state);
    seatBadgeImage->style = StyleOf(state);
    UpdateTappable();
    if (state == SpecialChallengeIconState::Finalised)
        StopIdleCycle();
    else
        StartIdleCycle();
    if (state == SpecialChallengeIconState::Empty)
        SetOwnerSeatNumber(std::nullopt);
    else if (changed && participating_)
        PlayStatePunch();
}

void SpecialChallengeIconView::PlayStatePunch() {
    constexpr double kStrength = 0.28, kSeconds = 0.75, kFlashUp = 0.16, kFlashDown = 0.55;
    punch_.Kill(true);
    // The flash takes 0.71 seconds and the punch 0.75; Insert at 0 lets them run side by side.
    punch_ = Sequence(*this)
                 .Append(Tween::Fade(*flashImage, 1, kFlashUp).SetEase(Ease::OutQuad))
                 .Append(Tween::Fade(*flashImage, 0, kFlashDown).SetEase(Ease::InQuad))
                 .Insert(0, auction_effects::Punch(*iconRoot, kStrength * kBaseScale, kSeconds));
}

void SpecialChallengeIconView::SetOwnerSeatNumber(std::optional<int> seatNumber) {
    constexpr double kAppearSeconds = 0.55, kPunch = 0.22, kPunchSeconds = 0.5;
    // Read before the badge is switched on below: a badge already there is punched, a new one
    // grows from nothing.
    const bool wasShown = seatBadgeRoot->ActiveSelf();
    // Finishes the earlier motion, so that a badge caught while growing is at full size before it
    // is punched.
    badgeMotion_.Kill(true);
    seatBadgeRoot->SetActive(seatNumber.has_value());
    if (!seatNumber) return;
    seatBadgeText->SetText(ui::NumberText(*seatNumber));
    if (wasShown) {
        badgeMotion_ = auction_effects::Punch(*seatBadgeRoot, kPunch, kPunchSeconds);
        return;
    }
    seatBadgeRoot->rect.scale = {0, 0};
    badgeMotion_ = Tween::Scale(*seatBadgeRoot, {1, 1}, kAppearSeconds).SetEase(Ease::OutBack);
}

// May be called at any time: it starts nothing if a cycle is running or if the icon is inactive,
// finalised or seen by somebody who can't bid.
void SpecialChallengeIconView::StartIdleCycle() {
    if (idleCycle_ || !participating_ || !GetNode().Active() || state_ == SpecialChallengeIconState::Finalised) return;
    idleCycle_ = RunIdleCycle();
}

void SpecialChallengeIconView::StopIdleCycle() {
    if (idleCycle_) idleCycle_->Stop();
    idleCycle_.reset();
    // The wiggle runs apart from the task and has to be stopped as well; the angle is then reset,
    // as it may have been caught in mid-swing.
    wiggle_.Kill();
    iconRoot->rect.rotation = 0;
}

/// Now and then the hand waves and the icon wiggles, to invite bids.
Task<> SpecialChallengeIconView::RunIdleCycle() {
    constexpr double kAngle = 14, kStepSeconds = 0.32, kPauseSeconds = 20;
    for (;;) {
        challengeHandSkeleton->Play("challenge", false);
        Sequence wiggle(*this);
        wiggle.Append(Tween::Turn(*iconRoot, kAngle, kStepSeconds).SetEase(Ease::OutQuad));
        for (double angle : {-kAngle, kAngle, -kAngle})
            wiggle.Append(Tween::Turn(*iconRoot, angle, kStepSeconds).SetEase(Ease::InOutSine));
        wiggle.Append(Tween::Turn(*iconRoot, 0, kStepSeconds).SetEase(Ease::OutQuad));
        // Kept so that StopIdleCycle can end it.
        wiggle_ = wiggle;
        // Five steps of 0.32 seconds make 1.6, so a new wiggle starts every 21.6 seconds.
        co_await Seconds(wiggle.Length() + kPauseSeconds);
    }
}

// Calls onComplete once, when the token has landed or, at the latest, when the safety timer runs
// out after 1.89 seconds. Who doesn't take part gets the call at once and sees no token.
void SpecialChallengeIconView::PlayBidEffectFromSeat(const Node& seat, Callback<void()> onComplete) {
    constexpr double kOverdueSeconds = auction_effects::kFlightSeconds + auction_effects::kLandingSeconds + 0.15;
    if (!participating_) return onComplete();
    Tween safetyTimer = Tween::Wait(*this, kOverdueSeconds).SetRealTime();
    // onComplete hangs on the timer's end alone. The landing kills the timer and so triggers it.
    // As the timer belongs to this view and not to the token, the call also comes if the flight
    // never completes, for instance because ResetView destroyed the token.
    safetyTimer.OnEnd(this, [onComplete] { onComplete(); });
    auction_effects::FlyToken(*bidEffectParent, seat.rect.WorldPosition(), SeatBadgeWorldPosition(),
                              iconRoot->rect.WorldPosition())
        .OnComplete(this, [safetyTimer] { safetyTimer.Kill(); });
}

void SpecialChallengeIconView::PlayOutbidStingOnSeat(Node& seat) {
    constexpr double kShake = 18, kShakeSeconds = 0.45, kDimAlpha = 0.55, kDimSeconds = 0.18, kRestoreSeconds = 0.35;
    constexpr int kVibrato = 14;
    Tween::ShakePosition(seat, kShake, kShakeSeconds, kVibrato);
    // Adds a CanvasGroup to a seat that has none, and leaves the seat opaque afterwards.
    auction_effects::Dip(seat.FindOrAdd<CanvasGroup>(), kDimAlpha, kDimSeconds, kRestoreSeconds);
}

void SpecialChallengeIconView::PlayFinalisedWinFeedback() {
    constexpr double kStrength = 0.32, kSeconds = 0.7, kElasticity = 0.5;
    constexpr int kVibrato = 4;
    Tween::PunchScale(*iconRoot, {kStrength, kStrength}, kSeconds, kVibrato, kElasticity);
    // The pieces start at the icon but lie below bidEffectParent, which ResetView empties.
    auction_effects::BurstConfetti(*bidEffectParent, iconRoot->rect.WorldPosition());
}

// Returns to an auction without bids: the badge goes, the click action is dropped, and effects
// still in flight are destroyed. Visibility and participation stay as they were, so a visible icon
// may go on wiggling.
void SpecialChallengeIconView::ResetView() {
    SetState(SpecialChallengeIconState::Empty);
    clickAction_ = {};
    bidEffectParent->DestroyChildren();
}

}  // namespace match

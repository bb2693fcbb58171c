/*
 * Shows who speaks, at the seat and in the middle of the table, and offers the button that ends a
 * turn. The seat's ring is driven by a task that reads the clock at intervals, while the bars in
 * the middle move a little on each frame. The title takes its callback before its node becomes
 * active, since every frame asks it.
 */
#include "match/flow/speaking/speaker_views.h"

#include "foundation/util/log.h"
#include "match/core/link/server_clock.h"

using namespace engine;

namespace match {

const TypeOf<PlayerSpeakView> PlayerSpeakView::type{
    "Vorn.PlayerSpeakView",
    {Base<VornView>(), Field("muteIcon", &PlayerSpeakView::muteIcon),
     Optional("skeletonGraphic", &PlayerSpeakView::skeletonGraphic), Field("micBtn", &PlayerSpeakView::micBtn),
     Field("timer", &PlayerSpeakView::timer), Field("playerSpeaker", &PlayerSpeakView::playerSpeaker),
     Field("startColor", &PlayerSpeakView::startColor), Field("endColor", &PlayerSpeakView::endColor),
     Field("timerUpdateInterval", &PlayerSpeakView::timerUpdateInterval)}};
const TypeOf<PlayerSpeakGlowView> PlayerSpeakGlowView::type{"Vorn.PlayerSpeakGlowView", {Base<VornView>()}};
const TypeOf<SpeakerTitleView> SpeakerTitleView::type{
    "Vorn.SpeakerTitleView",
    {Base<VornView>(), Field("speakerName", &SpeakerTitleView::speakerName),
     Field("nextName", &SpeakerTitleView::nextName), Field("voice", &SpeakerTitleView::voice)}};
const TypeOf<SkipTurnView> SkipTurnView::type{
    "Vorn.SkipTurnView",
    {Base<VornView>(), Field("button", &SkipTurnView::button), Field("widthAlone", &SkipTurnView::widthAlone)}};

void PlayerSpeakView::ShowView(PlayerNameView* name) {
    name_ = name;
    if (name_) name_->SetSpeaking(true);
    GetNode().SetActive(true);
    // Each showing begins unmuted, so a known mute state has to be set after this call.
    SetMuteState(false);
}

void PlayerSpeakView::HideView() {
    if (updating_) updating_->Stop();
    if (name_) name_->SetSpeaking(false);
    GetNode().SetActive(false);
}

void PlayerSpeakView::StartUpdating(DateTime start, DateTime end, std::optional<double> interval) {
    // Two running tasks would write to the same ring in turn.
    if (updating_) updating_->Stop();
    updating_ = Run(start, end, interval.value_or(timerUpdateInterval));
}

Task<> PlayerSpeakView::Run(DateTime start, DateTime end, double interval) {
    const double total = std::chrono::duration<double>(end - start).count();
    auto left = [&] { return std::chrono::duration<double>(end - GameplayUtility::GetDateTimeUtc()).count(); };
    // The share is worked out anew from the clock, so late wake-ups don't add up: 12 seconds left
    // of 30 give 0.4. An empty or reversed span skips the loop, which also keeps the division from
    // zero.
    while (total > 0 && left() > 0) {
        SetRemainingPercent(left() / total);
        co_await Seconds(interval);
    }
    SetRemainingPercent(0);
}

void PlayerSpeakView::SetRemainingPercent(double percent) {
    // Before the turn has begun, more than the whole is left: 12 seconds of 10 would be 1.2, and
    // the ring stays at 1.
    timer->amount = std::clamp(percent, 0.0, 1.0);
    timer->color = Color::Mix(endColor, startColor, timer->amount);
}

void PlayerSpeakView::SetMuteState(bool hasMuted) {
    if (skeletonGraphic)
        skeletonGraphic->Play(hasMuted ? "Speaker_1" : "Speaker_0");
    else
        muteIcon->SetActive(hasMuted);
}

void PlayerSpeakView::SetMuteAction(Callback<void()> action) {
    // Asked before the action is moved away below.
    micBtn->GetNode().SetActive(action.Alive());
    micBtn->clicked.Clear();
    micBtn->clicked.Add(std::move(action));
    foundation::LogInfo("action has been set!");
}

void SpeakerTitleView::Show(const std::string& speaker, const std::string& next, Callback<bool()> isTalking) {
    speakerName->SetText(speaker);
    nextName->SetText(next);
    isTalking_ = std::move(isTalking);
    // The bars begin at their goal. Only later changes are eased.
    voice->level = isTalking_() ? 1 : 0;
    GetNode().SetActive(true);
}

void SpeakerTitleView::OnFrame(double seconds) {
    constexpr double kSecondsToRise = 0.25;
    // A frame of 0.05 seconds moves the level by 0.2, so five of them take it from 0 to 1.
    const double step = seconds / kSecondsToRise;
    voice->level = std::clamp(voice->level + (isTalking_() ? step : -step), 0.0, 1.0);
}

void SkipTurnView::Setup(Callback<void()> OnInputAction) {
    button->clicked.Clear();
    button->clicked.Add(std::move(OnInputAction));
}

}  // namespace match

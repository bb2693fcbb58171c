/*
 * Registers the control views with the engine's type system and gives them their behaviour. A
 * bubble ability toggles a small pop-up, whose options run their action and then close it again.
 * The speech ability fills an image while a finger is down and runs its action only once the fill
 * completes. The mute option flips its own state first and then reports it. In the bubble and in
 * the hold, the running tween is killed before the state is set anew, because the same node or
 * image is animated again and again.
 */
#include "match/live/master/game_master_controls.h"

using namespace engine;

namespace match {

const TypeOf<GameMasterAbilityView> GameMasterAbilityView::type{
    "Vorn.GameMasterAbilityView", {Base<VornView>(), Field("button", &GameMasterAbilityView::button)}};
const TypeOf<SkipAbilityView> SkipAbilityView::type{"Vorn.SkipAbilityView", {Base<GameMasterAbilityView>()}};
const TypeOf<RevokeVoteAbilityView> RevokeVoteAbilityView::type{"Vorn.RevokeVoteAbilityView",
                                                                {Base<GameMasterAbilityView>()}};
const TypeOf<BubbleAbilityView> BubbleAbilityView::type{
    "Vorn.BubbleAbilityView",
    {Base<GameMasterAbilityView>(), Field("bubble", &BubbleAbilityView::bubble),
     Field("animationsDuration", &BubbleAbilityView::animationsDuration)}};
const TypeOf<KickAbilityView> KickAbilityView::type{
    "Vorn.KickAbilityView",
    {Base<BubbleAbilityView>(), Field("directKickButton", &KickAbilityView::directKickButton),
     Field("kickInNextMorningButton", &KickAbilityView::kickInNextMorningButton)}};
const TypeOf<WarningAbilityView> WarningAbilityView::type{
    "Vorn.WarningAbilityView",
    {Base<BubbleAbilityView>(), Field("publicWarningButton", &WarningAbilityView::publicWarningButton),
     Field("privateWarningButton", &WarningAbilityView::privateWarningButton)}};
const TypeOf<SpeechAbilityView> SpeechAbilityView::type{
    "Vorn.SpeechAbilityView",
    {Base<VornView>(), Field("speechHoldArea", &SpeechAbilityView::speechHoldArea),
     Field("cancelSpeechArea", &SpeechAbilityView::cancelSpeechArea),
     Field("loadingImage", &SpeechAbilityView::loadingImage), Field("holdDuration", &SpeechAbilityView::holdDuration)}};
const TypeOf<GameMasterMuteOptionView> GameMasterMuteOptionView::type{
    "Vorn.GameMasterMuteOptionView",
    {Base<VornView>(), Field("muteButton", &GameMasterMuteOptionView::muteButton),
     Field("muteIcon", &GameMasterMuteOptionView::muteIcon), Field("mutedIcon", &GameMasterMuteOptionView::mutedIcon)}};
const TypeOf<GameMasterSkipOptionView> GameMasterSkipOptionView::type{
    "Vorn.GameMasterSkipOptionView", {Base<VornView>(), Field("skipButton", &GameMasterSkipOptionView::skipButton)}};

void BubbleAbilityView::OnCreate() {
    // Starts in the closed pose, so that the first opening grows from nothing.
    bubble->rect.scale = {0, 0};
    bubble->SetActive(false);
    SetAction({this, [this] { SetOpen(!open_); }});
}

void BubbleAbilityView::ResetView() {
    SetEnabled(false);
    // Closes through the tween, so an open bubble stays active until it has shrunk.
    SetOpen(false);
}

void BubbleAbilityView::SetOption(Button& option, Callback<void()> action) {
    option.SetClick(this, [this, action = std::move(action)] {
        if (!open_) return;  // a second tap, while the bubble closes
        action();
        SetOpen(false);
    });
}

void BubbleAbilityView::SetOpen(bool open) {
    // Set before the tween starts, because the completion handler reads open_ at that later moment
    // to decide whether the node stays active.
    open_ = open;
    // A quick second tap reverses the movement. Without this, the old tween would still pull the
    // scale towards its own end.
    Tween::Kill(*bubble);
    // The node is inactive while closed and must be active to be seen growing. When closing it is
    // left active here, so that the shrinking shows.
    if (open) bubble->SetActive(true);
    Tween::Scale(*bubble, open ? Vec2{1, 1} : Vec2{0, 0}, animationsDuration)
        .SetEase(open ? Ease::OutBack : Ease::OutQuad)
        .OnComplete(this, [this] { bubble->SetActive(open_); });
}

void SpeechAbilityView::Setup(Actions actions) {
    actions_ = std::move(actions);
    // With nothing held, this just empties and hides the loading image. A hold still running is
    // broken off, and its toast is the new one, as actions_ is already replaced.
    CancelHold();
}

void SpeechAbilityView::SetReserved(bool reserved) {
    speechHoldArea->SetActive(!reserved);
    cancelSpeechArea->SetActive(reserved);
}

void SpeechAbilityView::SetEnabled(bool enabled) {
    constexpr double kDisabledAlpha = 0.5;
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.blocks_touches = enabled;
    group.alpha = enabled ? 1 : kDisabledAlpha;
}

void SpeechAbilityView::ResetView() {
    SetEnabled(false);
    CancelHold();
}

void SpeechAbilityView::OnPress(Touch&) {
    // A press during a running hold starts again from zero, after the toast for the first one.
    CancelHold();
    holding_ = true;
    loadingImage->GetNode().SetActive(true);
    // Chosen when the finger goes down and copied into the handler, so swapping the areas during
    // the hold does not change what it will do.
    auto action = cancelSpeechArea->ActiveSelf() ? actions_.cancelSpeechReservation : actions_.speechReservation;
    Tween::FillTo(*loadingImage, 1, holdDuration).SetEase(Ease::Linear).OnComplete(this, [this, action] {
        // Clears holding_ before the action, so that the release that follows finds no hold and
        // calls no toast.
        EndHold();
        action();
    });
}

void SpeechAbilityView::CancelHold() {
    // True only while the fill is incomplete: with a holdDuration of 1, letting go after 0.6
    // seconds gets the toast.
    if (holding_) actions_.toast();
    // Comes before EndHold, or the tween would go on raising the amount that was just set to 0.
    Tween::Kill(*loadingImage);
    EndHold();
}

void SpeechAbilityView::EndHold() {
    holding_ = false;
    loadingImage->amount = 0;
    loadingImage->GetNode().SetActive(false);
}

void GameMasterMuteOptionView::OnCreate() {
    muteButton->clicked.Add(this, [this] { Toggle(); });
    SetMuted(false);
}

void GameMasterMuteOptionView::SetMuted(bool muted) {
    isMuted_ = muted;
    muteIcon->GetNode().SetActive(!muted);
    mutedIcon->GetNode().SetActive(muted);
}

void GameMasterMuteOptionView::Toggle() {
    constexpr double kSeconds = 0.15, kStartScale = 0.8, kOvershoot = 4;
    // Without a live action a tap changes nothing, not even the icon.
    if (!onMuteAction_.Alive()) return;
    SetMuted(!isMuted_);
    // Passes the new state: the first tap on an unmuted control sends true.
    onMuteAction_(isMuted_);
    CanvasGroup& shown = *(isMuted_ ? mutedIcon : muteIcon);
    shown.alpha = 0;
    shown.GetNode().rect.scale = {kStartScale, kStartScale};
    Tween::Fade(shown, 1, kSeconds);
    // The icon grows from 0.8 past 1 and settles back, within the same 0.15 seconds as the fade.
    Tween::Scale(shown.GetNode(), {1, 1}, kSeconds).SetEase(Ease::OutBack, kOvershoot);
}

}  // namespace match

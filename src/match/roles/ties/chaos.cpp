#include "match/roles/ties/chaos.h"

#include "engine/motion/tween.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/flow/speaking/speaker_views.h"

using engine::Task;

namespace match {
namespace {
constexpr double kSecondsToReadPick = 2.5, kChaosRingInterval = 0.05;
}

Task<> ChaosSpeakingPresenter::Present(GeneralResponseModel<ChaosStartedAnnouncementResponse> started) {
    const ChaosStartedAnnouncementResponse& chaos = started.response;
    title_->SetTitle(HeaderTitleTextKey::SimultaneousSpeaking);

    const int phase = phase_->Number();
    const DateTime begin = GameplayUtility::GetDateTimeUtc();
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::ChaosHasStarted);
    if (!phase_->Lasts(phase)) co_return;
    if (TakesPart(chaos)) {
        announcerAnimationDuration_ = GameplayUtility::GetDateTimeUtc() - begin;
        timer_->StartTimer(chaos.StartTime + announcerAnimationDuration_, chaos.EndTime);
    }
    co_await Speak(chaos);
}

void ChaosSpeakingPresenter::Present(const RejoinResponseModel<ChaosStartedAnnouncementResponse>& started) {
    const ChaosStartedAnnouncementResponse& chaos = started.response;
    if (chaos.EndTime < GameplayUtility::GetDateTimeUtc()) return;
    title_->SetTitle(HeaderTitleTextKey::SimultaneousSpeaking);
    if (TakesPart(chaos)) timer_->StartTimer(chaos.StartTime, chaos.EndTime);
    Speak(chaos).Forget();
}

bool ChaosSpeakingPresenter::TakesPart(const ChaosStartedAnnouncementResponse& chaos) const {
    return std::ranges::any_of(chaos.InChaosPlayers, [this](int player) { return model_->IsMe(player); });
}

Task<> ChaosSpeakingPresenter::Speak(ChaosStartedAnnouncementResponse chaos) {
    for (int player : chaos.InChaosPlayers)
        if (model_->Players.contains(player))
            ShowSpeaker(player, chaos.StartTime + announcerAnimationDuration_, chaos.EndTime).Forget();
    if (auto* microphone = voices_->ShowMicrophone(TakesPart(chaos))) {
        microphone->FillRow();
        cleaner_->RegisterViewToGetClean<ChaosSpeakingState>(*microphone);
    }
    phase_->AtEnd({timer_.Get(), &HeaderTimerViewManager::ResetTimer});

    const int phase = phase_->Number();
    co_await engine::Seconds(std::max(0.0, DecisionWindow{chaos.StartTime, chaos.EndTime}.SecondsLeft()));
    if (!phase_->Lasts(phase)) co_return;
    cleaner_->CleanState<ChaosSpeakingState>();
    if (TakesPart(chaos)) voices_->SetMicrophoneClosed(true);  // there is no button for it any more
}

/// Only the own ring runs empty.
Task<> ChaosSpeakingPresenter::ShowSpeaker(int player, DateTime start, DateTime end) {
    auto& glow = seats_->GetOrCreateView<PlayerSpeakGlowView>(player);
    glow.GetNode().SetActive(true);
    cleaner_->RegisterViewToGetClean<ChaosSpeakingState>(glow);

    const engine::Ref<PlayerSpeakView> view = &seats_->GetOrCreateView<PlayerSpeakView>(player);
    cleaner_->RegisterViewToGetClean<ChaosSpeakingState>(*view);
    view->ShowView(seats_->TryGetView<PlayerNameView>(player));
    view->SetMuteAction({});
    view->SetRemainingPercent(1);
    if (model_->IsMe(player)) view->StartUpdating(start, end, kChaosRingInterval);
    const auto speaker =
        co_await Cosmetics::Speaker(model_->Players.at(player).ItemUrl(CosmeticItemsType::SpeakerItem));
    if (view) view->SetSpeaker(speaker);
}

void ChaosTargetSelectionPresenter::Present(const ChaosHandshakingResponse& offer) {
    const auto& candidates = offer.CandidatePlayers;
    const bool listed = std::ranges::any_of(candidates, [this](int player) { return model_->IsMe(player); });
    title_->SetTitle(listed ? HeaderTitleTextKey::ChaosSelectCitizen : HeaderTitleTextKey::ChaosHandshakeInProgress);
    if (model_->IsSpectator) return;
    auto& popup = questions_->Ask({
        .Popup = GameplayPopupIdentifier::ChaosHandshakePopup,
        .Players = candidates,
        .Window = {offer.StartTime, offer.EndTime},
        .Answer = {this, [this](int player, bool) { ChoosePlayerToHandShake(player); }},
    });
    cleaner_->RegisterViewToGetClean<ChaosHandshakingResultState>(popup);
}

void ChaosTargetSelectionPresenter::Present(const RejoinResponseModel<ChaosHandshakingResponse>& offer) {
    if (offer.response.EndTime >= GameplayUtility::GetDateTimeUtc()) return Present(offer.response);
    title_->SetTitle(HeaderTitleTextKey::ChaosHandshakeInProgress);  // and this player has chosen
}

void ChaosTargetSelectionPresenter::ChoosePlayerToHandShake(int player) {
    ChaosHandshakingSelectionRequest request;
    request.selectedPlayer = player;
    server_->SendRequest(model_->FromMe(request));
}

const engine::TypeOf<ChaosHandshakingResultView> ChaosHandshakingResultView::type{
    "Vorn.ChaosHandshakingResultView",
    {engine::Base<VornView>(), engine::Field("numberText", &ChaosHandshakingResultView::numberText),
     engine::Field("spine", &ChaosHandshakingResultView::spine),
     engine::Field("spineAnimation", &ChaosHandshakingResultView::spineAnimation)}};

void ChaosHandshakingResultView::Show() {
    engine::Tween::Kill(*this);
    readAt_ = engine::Loop::Get().game.now + kSecondsToReadPick;
    GetNode().SetActive(true);
    spine->Play(spineAnimation, false);
}

void ChaosHandshakingResultView::ResetView() {
    const double unread = readAt_ - engine::Loop::Get().game.now;
    if (unread <= 0) return VornView::ResetView();
    engine::Tween::Wait(*this, unread).OnComplete(this, [this] { VornView::ResetView(); });
}

void ChaosHandshakingResultPresenter::Present(const ChaosHandshakeSelectResponse& pick) {
    cleaner_->CleanState<ChaosSpeakingState>();
    if (!seats_->HasSeat(pick.VoterId) || !seats_->HasSeat(pick.CandidateId)) return;
    title_->SetTitle(HeaderTitleTextKey::ChaosPlayerChose, {SeatNumber(pick.VoterId), SeatNumber(pick.CandidateId)});
    auto& badge = seats_->GetOrCreateView<ChaosHandshakingResultView>(pick.VoterId);
    cleaner_->RegisterViewToGetClean<ChaosHandshakingResultState>(badge);
    badge.Show();
    badge.SetNumber(pick.CandidateId + 1);
}

Task<> ChaosResultPresenter::Present(ChaosHandshakingResultResponse result) {
    title_->SetTitle(result.IsOver ? HeaderTitleTextKey::ChaosAgreementReached
                                   : HeaderTitleTextKey::ChaosNoAgreementRetry);
    if (!result.IsOver)
        co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::ChaosShouldBeRepeated);
}

}  // namespace match

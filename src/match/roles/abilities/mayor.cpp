#include "match/roles/abilities/mayor.h"

using engine::Task;

namespace match {

void MayorPresenter::Present(const GeneralResponseModel<MidDayMayorDecisionMakingPendingResponse>& decision) {
    title_->SetTitle(HeaderTitleTextKey::MayorYouCanChooseAbility);
    cleaner_->RegisterViewToGetClean<MayorAbilityState>(GameplayPopupBuilder{
        .Popup = GameplayPopupIdentifier::MayorAbilityPopup,
        .ButtonsActions = {{this, [this] { CancelVoting(); }}, {this, [this, decision] { KickOutplayerDirectly(decision.response); }},
                           {this, [this] { MayorDoNothing(); }}},
        .StartTime = decision.response.StartTime,
        .EndTime = decision.response.EndTime,
    }.Open());
    sounds_->PlaySFXSound(Sounds::ActionDecision).Forget();
}

void MayorPresenter::CancelVoting() {
    server_->SendRequest(model_->FromMe(MayorCancelVotingRequest()));
    title_->SetTitle(HeaderTitleTextKey::YouCanceledVotingAsMayor);
    Confirm();
}

void MayorPresenter::KickOutplayerDirectly(const MidDayMayorDecisionMakingPendingResponse& decision) {
    AskForTarget<MayorDirectEliminationRequest>({.Popup = GameplayPopupIdentifier::MayorKickOutPopup, .Sounds = {Sounds::ActionDecision},
                                                 .Phase = &UIStateCleaner::RegisterViewToGetClean<MayorAbilityState>,
                                                 .StartTime = decision.StartTime, .EndTime = decision.EndTime}, decision.AvailableTargets);
}

void MayorPresenter::MayorDoNothing() {
    server_->SendRequest(model_->FromMe(MayorRefusingToMakeDecisionRequest()));
    Confirm();
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MidDayMayorDecisionMakingAnnouncementResponse> decision) {
    BeginDecision();
    timer_->StartTimer(decision.response.StartTime, decision.response.EndTime);
    co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::MayorWakeup);
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::AskMayor).Forget();
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MayorDirectlyEliminatedResponse> decision) {
    EndDecision();
    co_await Announce(PhaseAnnouncerCustomTextKey::MayorUsedHisAbility);
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(2, PhaseAnnouncerCustomTextKey::AndKickOutPlayer, {SeatNumber(decision.response.Target)});
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MayorCancelledVotingResponse>) {
    EndDecision();
    co_await Announce(PhaseAnnouncerCustomTextKey::MayorUsedHisAbility);
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::MayorCancelVotingAnnouncement);
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MayorRefusedMakingDecisionResponse>) {
    EndDecision();
    co_await Announce(PhaseAnnouncerCustomTextKey::MayorDidntUsedHisAbility);
}

void MayorAbilityResultAnnouncementPresenter::BeginDecision() {
    cleaner_->CleanState<PlayerDefendSpeakState>();  // everything has been said
    title_->SetTitle(HeaderTitleTextKey::WaitingForMayorDecition);
}

void MayorAbilityResultAnnouncementPresenter::EndDecision() {
    cleaner_->CleanState<MayorAbilityState>();
    title_->ResetTitle();
    timer_->ResetTimer();
}

Task<> MayorAbilityResultAnnouncementPresenter::Announce(PhaseAnnouncerCustomTextKey key) {
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::Confirm).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(2, key);
}

}  // namespace match

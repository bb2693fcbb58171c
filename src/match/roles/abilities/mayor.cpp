#include "match/roles/abilities/mayor.h"

#include "match/core/link/server_clock.h"

using engine::Task;
using engine::Texts;

namespace match {

constexpr int kBannerSeconds = 2;

void MayorPresenter::Present(const MidDayMayorDecisionMakingPendingResponse& decision) {
    title_->SetTitle(HeaderTitleTextKey::MayorYouCanChooseAbility);
    cleaner_->RegisterViewToGetClean<MayorAbilityState>(GameplayPopupBuilder{
        .Popup = Popups::MayorAbilityPopup,
        .ButtonsActions = {{this, [this] { CancelVoting(); }},
                           {this, [this, decision] { KickOutplayerDirectly(decision); }},
                           {this, [this] { MayorDoNothing(); }}},
        .StartTime = decision.StartTime,
        .EndTime = decision.EndTime,
    }
                                                            .Open());
    sounds_->PlayMultipleSound({Sounds::MayorWakeup, Sounds::ActionDecision}).Forget();
}

void MayorPresenter::Present(const RejoinResponseModel<MidDayMayorDecisionMakingPendingResponse>& decision) {
    if (decision.response.EndTime >= GameplayUtility::GetDateTimeUtc()) Present(decision.response);
}

void MayorPresenter::CancelVoting() {
    server_->SendRequest(model_->FromMe(MayorCancelVotingRequest()));
    if (auto result = RoleActionsResultsTexts::GetRequestResultText<MayorCancelVotingRequest>())
        title_->SetTitle(*result);
    PlayConfirm();
}

void MayorPresenter::KickOutplayerDirectly(const MidDayMayorDecisionMakingPendingResponse& decision) {
    AskForTarget<MayorDirectEliminationRequest, MayorAbilityState>(
        {.Popup = Popups::MayorKickOutPopup,
         .Sounds = {Sounds::ActionDecision},
         .Window = DecisionWindow{decision.StartTime, decision.EndTime}},
        decision.AvailableTargets);
}

void MayorPresenter::MayorDoNothing() {
    server_->SendRequest(model_->FromMe(MayorRefusingToMakeDecisionRequest()));
    PlayConfirm();
}

void MayorAbilityResultAnnouncementPresenter::Present(
    const GeneralResponseModel<MidDayMayorDecisionMakingAnnouncementResponse>& decision) {
    BeginDecision();
    timer_->StartTimer(decision.response.StartTime, decision.response.EndTime);
    // The sound of the decision ends this, so that nobody is asked after it.
    using enum SoundTypeAssetUniqueIdentifier;
    sounds_->PlayMultipleSound({MayorWakeup, AskMayor}).Forget();
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(
    GeneralResponseModel<MayorDirectlyEliminatedResponse> decision) {
    EndDecision();
    AnnounceMayorAbilityWithCustomText(PhaseAnnouncerCustomTextKey::MayorUsedHisAbility).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(
        kBannerSeconds, PhaseAnnouncerCustomTextKey::AndKickOutPlayer, {SeatNumber(decision.response.Target)});
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MayorCancelledVotingResponse>) {
    EndDecision();
    AnnounceMayorAbilityWithCustomText(PhaseAnnouncerCustomTextKey::MayorUsedHisAbility).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsync(
        PhaseAnnouncerAssetUniqueIdentifiers::MayorCancelVotingAnnouncement);
}

Task<> MayorAbilityResultAnnouncementPresenter::Present(GeneralResponseModel<MayorRefusedMakingDecisionResponse>) {
    EndDecision();
    co_await AnnounceMayorAbilityWithCustomText(PhaseAnnouncerCustomTextKey::MayorDidntUsedHisAbility);
}

void MayorAbilityResultAnnouncementPresenter::BeginDecision() {
    const bool isMayor = model_->MyRole == RoleType::MayorRoleType && model_->IsAlive(model_->MyLogicalId);
    if (!isMayor) title_->SetTitle(HeaderTitleTextKey::WaitingForMayorDecition);  // whose offer has a title
    cleaner_->RegisterViewToGetClean<MayorAbilityState>(
        notices_->Show({.Title = Texts::Get("match_roles.mayor.title"),
                        .Text = Texts::Get("match_roles.mayor.waiting"),
                        .Picture = GetAsset(RoleType::MayorRoleType).roleIcon}));
}

void MayorAbilityResultAnnouncementPresenter::EndDecision() {
    cleaner_->CleanState<MayorAbilityState>();
    title_->ResetTitle();
    timer_->ResetTimer();
}

Task<> MayorAbilityResultAnnouncementPresenter::AnnounceMayorAbilityWithCustomText(PhaseAnnouncerCustomTextKey key) {
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::Confirm).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(kBannerSeconds, key);
}

}  // namespace match

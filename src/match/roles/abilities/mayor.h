#pragma once
#include "match/flow/announcer/phase_announcer.h"
#include "match/roles/abilities/night_ability.h"

namespace match {

/// By day the mayor may cancel the vote, or throw somebody out without one.
class MayorPresenter final : public AbilityPresenter {
public:
    void Present(const MidDayMayorDecisionMakingPendingResponse& decision);
    void Present(const RejoinResponseModel<MidDayMayorDecisionMakingPendingResponse>& decision);
    void Present(const MidDayMayorDecisionMakingDeniedResponse&) {
        title_->SetTitle(HeaderTitleTextKey::MayorYouCanNotChooseAbility);
    }

private:
    void CancelVoting();
    void KickOutplayerDirectly(const MidDayMayorDecisionMakingPendingResponse& decision);
    void MayorDoNothing();
};

/// What everybody sees of it. Who comes back only finds that it is over, or that all wait.
class MayorAbilityResultAnnouncementPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<MidDayMayorDecisionMakingAnnouncementResponse>& decision);
    engine::Task<> Present(GeneralResponseModel<MayorDirectlyEliminatedResponse> decision);
    engine::Task<> Present(GeneralResponseModel<MayorCancelledVotingResponse>);
    engine::Task<> Present(GeneralResponseModel<MayorRefusedMakingDecisionResponse>);
    void Present(const RejoinResponseModel<MidDayMayorDecisionMakingAnnouncementResponse>&) { BeginDecision(); }
    void Present(const RejoinResponseModel<MayorDirectlyEliminatedResponse>&) { EndDecision(); }
    void Present(const RejoinResponseModel<MayorCancelledVotingResponse>&) { EndDecision(); }
    void Present(const RejoinResponseModel<MayorRefusedMakingDecisionResponse>&) { EndDecision(); }

private:
    void BeginDecision();
    void EndDecision();
    engine::Task<> AnnounceMayorAbilityWithCustomText(PhaseAnnouncerCustomTextKey key);

    Needs<GameModel> model_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<TableNotices> notices_;
};

}  // namespace match

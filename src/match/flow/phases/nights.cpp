#include "match/flow/phases/nights.h"

#include "match/core/model/gameplay_states.h"

using engine::Task;

namespace match {

Task<> AnnounceIntroNightPresenter::Present(GeneralResponseModel<IntroNightAnnouncementResponse>) {
    model_->DayTimeSection = DayTimeSection::Night;
    model_->SectionNumber = 0;
    cleaner_->CleanState<DaySpeakingState>();  // the last one of a blind day
    co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::StartIntroNight);
    if (model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Night, 0)) co_return;  // it is day already
    co_await board_->SetTime(false);
    ShowHeader();
}

void AnnounceIntroNightPresenter::Present(const RejoinResponseModel<IntroNightAnnouncementResponse>&) {
    if (model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Night, 0)) return;
    model_->DayTimeSection = DayTimeSection::Night;
    model_->SectionNumber = 0;
    cleaner_->CleanState<DaySpeakingState>();
    board_->SetTimeWithFastForward(false);
    ShowHeader();
}

void AnnounceIntroNightPresenter::ShowHeader() {
    indicator_->PresentHeaderDayIndicator(HeaderDayIndicatorTextKey::BlindDay, true);
    title_->SetTitle(HeaderTitleTextKey::IntroNight);
}

Task<> AnnounceStartNightPresenter::Present(GeneralResponseModel<NightAnnouncementResponse> night) {
    Begin(night.response);
    co_await board_->SetTime(false);
    if (IsOver(night.response.NightNumber)) co_return;
    cleaner_->CleanState<DaySpeakingState>();  // what came up while it got dark
    cleaner_->CleanState<DayState>();
    Show(night.response);
}

void AnnounceStartNightPresenter::Present(const RejoinResponseModel<NightAnnouncementResponse>& night) {
    if (IsOver(night.response.NightNumber)) return;
    Begin(night.response);
    board_->SetTimeWithFastForward(false);
    Show(night.response);
}

void AnnounceStartNightPresenter::Begin(const NightAnnouncementResponse& night) {
    model_->NightStart = night.StartTime;
    model_->NightEnd = night.EndTime;
    model_->DayTimeSection = DayTimeSection::Night;
    model_->SectionNumber = night.NightNumber;
    cleaner_->CleanState<ProsecutionState>();
    cleaner_->CleanState<VotingTurnState>();
    cleaner_->CleanState<VoteResultAnnouncementState>();
    cleaner_->CleanState<MyVoteOptionState>();
    cleaner_->CleanState<DaySpeakingState>();
    cleaner_->CleanState<DayState>();
    cleaner_->CleanState<DayActionsState>();
    cleaner_->CleanState<GameMasterActionPermissionGrantedState>();
    selector_->ResetSelection();
}

void AnnounceStartNightPresenter::Show(const NightAnnouncementResponse& night) {
    indicator_->PresentNight(night.NightNumber);
    title_->SetTitle(HeaderTitleTextKey::StartNight);
    for (auto& mate : model_->MyTeammates) hats_->Show(mate.PlayerId, mate.Role);
    if (!model_->IsSpectator) hats_->Show(model_->MyLogicalId, model_->MyRole);
    timer_->StartTimer(night.StartTime, night.EndTime);
}

}  // namespace match

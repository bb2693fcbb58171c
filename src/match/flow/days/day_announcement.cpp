#include "match/flow/days/day_announcement.h"

#include "match/core/model/gameplay_states.h"

namespace match {

engine::Task<> DayAnnouncerPresenter::Present(GeneralResponseModel<DayAnnouncementResponse> day) {
    const int number = day.response.Day;
    model_->DayNumber = number;
    co_await board_->SetTime(true);
    if (!IsOver(number)) Begin(number);
}

void DayAnnouncerPresenter::Present(const RejoinResponseModel<DayAnnouncementResponse>& day) {
    if (IsOver(day.response.Day)) return;
    board_->SetTimeWithFastForward(true);
    Begin(day.response.Day);
}

/// The match may have gone on since the day was told.
bool DayAnnouncerPresenter::IsOver(int day) const { return model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Day, day); }

void DayAnnouncerPresenter::Begin(int day) {
    indicator_->PresentDay(day);
    title_->SetTitle(HeaderTitleTextKey::DayBreaks);
    model_->DayTimeSection = DayTimeSection::Day;
    model_->SectionNumber = day;
}

void InsomniaAdvanceDayPresenter::Present(const InsomniaAdvanceDayResponse& advance) {
    cleaner_->CleanState<ProsecutionState>();
    indicator_->PresentDay(advance.Day);
    model_->DayTimeSection = DayTimeSection::Day;
    model_->SectionNumber = advance.Day;
}

}  // namespace match

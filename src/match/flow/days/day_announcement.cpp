#include "match/flow/days/day_announcement.h"

#include "match/core/model/gameplay_states.h"

namespace match {

void DayAnnouncerPresenter::Present(const GeneralResponseModel<DayAnnouncementResponse>& day) {
    const int number = day.response.Day;
    model_->DayNumber = number;
    phase_->After(board_->SetTime(true), {this, [this, number] { Begin(number); }});
}

void DayAnnouncerPresenter::Present(const RejoinResponseModel<DayAnnouncementResponse>& day) {
    if (model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Day, day.response.Day)) return;
    board_->SetTimeWithFastForward(true);
    Begin(day.response.Day);
    phase_->AtEnd({title_.Get(), &HeaderTitleViewManager::ResetTitle});  // what goes on may be told without a title
}

void DayAnnouncerPresenter::Begin(int day) {
    indicator_->PresentDay(day);
    title_->SetTitle(HeaderTitleTextKey::DayBreaks);
    model_->DayTimeSection = DayTimeSection::Day;
    model_->SectionNumber = day;
}

void InsomniaAdvanceDayPresenter::Present(const InsomniaAdvanceDayResponse& advance) {
    indicator_->PresentDay(advance.Day);
    model_->DayTimeSection = DayTimeSection::Day;
    model_->SectionNumber = advance.Day;
}

}  // namespace match

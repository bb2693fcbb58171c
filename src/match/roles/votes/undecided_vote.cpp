#include "match/roles/votes/undecided_vote.h"

#include "engine/device/texts.h"
#include "match/core/model/gameplay_states.h"

using engine::Texts;

namespace match {

void UndecidedVotePresenter::Present(const GeneralResponseModel<DayToNightTransitionResponse>&) {
    if (!std::exchange(undecided_, false)) return;
    cleaner_->RegisterViewToGetClean<VoteResultAnnouncementState>(
        notices_->Show({.Title = Texts::Get("match_roles.undecided.title"),
                        .Text = Texts::Get("match_roles.undecided.text"),
                        .Picture = engine::Sprite::Named("scales")}));
}

}  // namespace match

#include "match/roles/votes/undecided_vote.h"

#include "engine/device/texts.h"
#include "match/core/model/gameplay_states.h"

using engine::Texts;

namespace match {

/// Who comes back during a vote is told only its running turn, so each turn counts as the vote's beginning.
void UndecidedVotePresenter::BeginPhase(const Message& message) {
    const Phase phase = message.Phase();
    if (phase == Phase::GameMasterSpeech) return;  // it may come at any time of a day
    const bool wasVoting = std::exchange(isVoting_, kVotes.Has(phase));
    if (!wasVoting || phase != Phase::Dusk) return;
    cleaner_->RegisterViewToGetClean<VoteResultAnnouncementState>(
        notices_->Show({.Title = Texts::Get("match_roles.undecided.title"),
                        .Text = Texts::Get("match_roles.undecided.text"),
                        .Picture = engine::Sprite::Named("scales")}));
}

}  // namespace match

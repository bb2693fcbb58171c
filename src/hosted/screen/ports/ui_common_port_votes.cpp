#include "hosted/screen/ports/ui_common_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {

void UICommonPort::AnnounceStartVote(bool, Done done) {
    EndSpeechAndPhase();
    Seats().SetAllEmoteOptionsEnabled(false);
    PlaySound(SoundType::GameStagesStartVotes);
    SetTitle(Title::StartVoting);
    ShowMiddle("vote", "voting");
    Announce(ShowBanner(Banner::AnnounceStartVoting), done);
}

void UICommonPort::WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) {
    EndSpeechAndPhase();
    Seats().SetInDefencePlayers(vote.inDefencePlayers, true);
    candidate_ = vote.toBeVoted;
    voters_.clear();
    auto start = [this, vote] {
        const std::string name = NameOf(vote.toBeVoted);
        const std::string question = vote.isInitialVote ? "hosted_table.accuse" : "hosted_table.remove";
        Manager().SetVoteOptionsActive(vote, true);
        SetTitle(Title::VotingForPlayer, {match::SeatNumber(vote.toBeVoted), name});
        ShowMiddle("vote", Texts::Get(question, {name}), Texts::Get("hosted_table.no_hands"));
    };
    auto end = [this, answer](PhaseAnswer hand) {
        Manager().votePresenter->SetButtonVisibility(false);
        answer(AnswerOr(hand, 0));
    };
    Manager().StartTimer({.time = vote.time, .onTimeoutData = 0, .onStart = {this, start}, .onComplete = {this, end}});
}

void UICommonPort::UpdateInitialVote(int voterId, const SeatIds& inDefencePlayers) {
    Seats().SetupVotePresenter(voterId);
    if (!inDefencePlayers.empty()) Seats().SetInDefencePlayers(inDefencePlayers, true);
    if (Contains(voters_, voterId)) return;
    voters_.push_back(voterId);
    const bool isFinal = Model().State() == GameStates::FinalVote;
    ShowMiddle("vote", Texts::Get(isFinal ? "hosted_table.remove" : "hosted_table.accuse", {NameOf(candidate_)}),
               Texts::Get("hosted_table.hands", {ui::NumberText(std::int64_t(voters_.size()))}));
}

void UICommonPort::AnnounceInitialVoteResults(const SeatIds& inDefencePlayerIds, Done done) {
    EndSpeechAndPhase();
    Manager().SetAllLastMoveFeaturesDeactive();
    Seats().SetInDefencePlayers(inDefencePlayerIds, true);
    ShowMiddle("scales", "", "");
    Announce(PlayDefendants(inDefencePlayerIds), done);
}

Task<> UICommonPort::PlayDefendants(SeatIds defendants) {
    if (defendants.empty()) return ShowBanner(Banner::EliminationVotingResult, Texts::Get("hosted_table.no_defendant"));
    return ShowPlayersBanner(Banner::DayEliminatedPlayers, defendants, Texts::Get("hosted_table.defendants"));
}

void UICommonPort::AnnounceFinalVoteResults(const AnnounceFinalVoteResultsCommandData& data, bool canCallMayorWakeup,
                                            Done done) {
    EndSpeechAndPhase();
    if (!canCallMayorWakeup) return Announce(PlayFinalVotes(data.finalVotes, !data.exitPlayers.empty()), done);
    PlaySound(SoundType::GameStagesStartMidDaySleep);
    ShowMiddle("sleep", match::GetText(Title::WaitingForMayorDecition), "");
    Announce(ShowBanner(Banner::MidDaySleep), done);
}

Task<> UICommonPort::PlayFinalVotes(VoteTable finalVotes, bool isAnybodyOut) {
    co_await ShowBanner(Banner::EliminationVotingResult);
    for (auto& [defendant, voters] : finalVotes)
        Seats().SetVoteNumberActive(defendant, int(voters.size()));
    ShowMiddle("scales", Texts::Get(isAnybodyOut ? "hosted_table.verdict" : "hosted_table.nobody_leaves"), "");
    co_await Seconds(kSecondsToRead);
}

void UICommonPort::AnnounceMayorAction(const VoteTable&, MayorAction mayorAction, Done done) {
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    ShowMiddle("scales", "", "");
    if (!mayorAction.abilityUsed) return Announce(ShowBanner(Banner::MayorDidntUseAbilityAnnouncement), done);
    if (mayorAction.selectedId == kNobody) return Announce(ShowBanner(Banner::MayorCancelVotingAnnouncement), done);
    Announce(ShowPlayersBanner(Banner::DayEliminatedPlayers, {mayorAction.selectedId},
                               Texts::Get("hosted_table.mayor_removes")),
             done);
}

void UICommonPort::RandomExitPlayer(int exitId, const SeatIds& equalVotes, Done done) {
    EndSpeechAndPhase();
    PlaySound(SoundType::RandomExit);
    ShowMiddle("dice", "lottery");
    Announce(PlayRandomExit(exitId, equalVotes), done);
}

/// The match goes on even if the popup is closed before its reel has stopped.
Task<> UICommonPort::PlayRandomExit(int exitId, SeatIds equalVotes) {
    constexpr double kLongestDraw = 26;
    const Completion<> drawn;
    Manager().SetupRandomExitPopup(equalVotes, exitId, {this, [drawn] { drawn.Set(); }});
    auto result = drawn.Result();
    co_await WhenAny(result, Seconds(kLongestDraw));
}

void UICommonPort::ClearTrial() {
    Seats().SetInDefencePlayers(false);
    Seats().HideVoteNumbers();
}

}  // namespace hosted

#include "hosted/screen/ports/ui_common_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/popups/popup_cancel_match_survey.h"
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
    for (auto* badge : Manager().GetNode().FindAll<CancelMatchVotePresenter>())
        badge->Close();
    PlaySound(SoundType::GameStagesStartVotes);
    SetTitle(Title::StartVoting);
    ShowMiddle("vote", "voting");
    Announce(ShowBanner(Banner::AnnounceStartVoting), done);
}

void UICommonPort::WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) {
    EndSpeechAndPhase();
    Seats().SetInDefencePlayers(vote.inDefencePlayers);
    candidate_ = vote.toBeVoted;
    voters_.clear();
    auto start = [this, vote] {
        Manager().SetVoteOptionsActive(vote, true);
        if (!vote.isInitialVote) Manager().SwitchMusic(SoundType::SecondVoteBGM);
        SetTitle(Title::VotingForPlayer, {match::SeatNumber(vote.toBeVoted), NameOf(vote.toBeVoted)});
        ShowHands(vote.isInitialVote);
    };
    auto end = [this, answer](PhaseAnswer hand) {
        Manager().votePresenter->SetButtonVisibility(false);
        answer(AnswerOr(hand, 0));
    };
    Manager().StartTimer({.time = vote.time, .onTimeoutData = 0, .onStart = {this, start}, .onComplete = {this, end}});
}

void UICommonPort::UpdateInitialVote(int voterId, const SeatIds& inDefencePlayers) {
    Seats().SetupVotePresenter(voterId);
    if (!inDefencePlayers.empty()) Seats().SetInDefencePlayers(inDefencePlayers);
    if (Contains(voters_, voterId)) return;
    voters_.push_back(voterId);
    ShowHands(Model().State() != GameStates::FinalVote);
}

void UICommonPort::ShowHands(bool isInitialVote) {
    const int needed = match::rules::HandsNeeded(int(Model().gameLogicController.Round().size()));
    ShowMiddle(
        "vote", Texts::Get(isInitialVote ? "hosted_table.accuse" : "hosted_table.remove", {NameOf(candidate_)}),
        Texts::Get("hosted_table.hands", {ui::NumberText(std::int64_t(voters_.size())), ui::NumberText(needed)}));
}

void UICommonPort::AnnounceInitialVoteResults(const SeatIds& inDefencePlayerIds, Done done) {
    EndSpeechAndPhase();
    Manager().SetAllLastMoveFeaturesDeactive();
    Seats().SetInDefencePlayers(inDefencePlayerIds);
    ShowMiddle("scales", "", "");
    Announce(PlayDefendants(inDefencePlayerIds), done);
}

Task<> UICommonPort::PlayDefendants(SeatIds defendants) {
    if (defendants.empty()) return ShowBanner(Banner::EliminationVotingResult, Texts::Get("hosted_table.no_defendant"));
    return ShowPlayersBanner(Banner::DayEliminatedPlayers, defendants, Texts::Get("hosted_table.defendants"));
}

Task<> UICommonPort::PlayFinalVotes(VoteTable finalVotes) {
    co_await ShowBanner(Banner::EliminationVotingResult);
    for (auto& [defendant, voters] : finalVotes)
        Seats().SetVoteNumberActive(defendant, int(voters.size()));
}

void UICommonPort::AnnounceMayorAction(const VoteTable& finalVotes, MayorAction mayorAction, Done done) {
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    ShowMiddle("scales", "", "");
    Announce(PlayMayorAction(finalVotes, mayorAction), done);
}

Task<> UICommonPort::PlayMayorAction(VoteTable finalVotes, MayorAction mayorAction) {
    co_await PlayFinalVotes(std::move(finalVotes));
    if (!mayorAction.abilityUsed)
        co_await ShowBanner(Banner::MayorDidntUseAbilityAnnouncement);
    else if (mayorAction.selectedId == kNobody)
        co_await ShowBanner(Banner::MayorCancelVotingAnnouncement);
    else
        co_await ShowPlayersBanner(Banner::DayEliminatedPlayers, {mayorAction.selectedId},
                                   Texts::Get("hosted_table.mayor_removes"));
}

void UICommonPort::AnnounceFinalVoteResults(const AnnounceFinalVoteResultsCommandData& data, Done done) {
    EndSpeechAndPhase();
    Announce(PlayVerdict(data), done);
}

Task<> UICommonPort::PlayVerdict(AnnounceFinalVoteResultsCommandData data) {
    if (!data.isAfterMayor) co_await PlayFinalVotes(data.finalVotes);
    const SeatIds& out = data.exitPlayers;
    const std::string verdict = out.empty()       ? Texts::Get("hosted_table.nobody_leaves")
                                : out.size() == 1 ? Texts::Get("hosted_table.leaves", {NameOf(out[0])})
                                                  : Texts::Get("hosted_table.tie");
    ShowMiddle("scales", verdict, "");
    Manager().latestNews->SetText(verdict);
    co_await Seconds(kSecondsToRead);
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
    Seats().SetInDefencePlayers({});
    Seats().HideVoteNumbers();
}

}  // namespace hosted

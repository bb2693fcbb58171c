#include "hosted/screen/ports/ui_common_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result_view.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {
namespace {

constexpr double kSecondsOfDayChange = 3;
constexpr double kSecondsToRead = 3;

void SwitchMusic(std::optional<SoundType> music) {
    auto* sounds = foundation::ServiceLocator::TryFind<foundation::SoundPort>();
    if (!sounds) return;
    sounds->StopMusic();
    if (music) sounds->PlayMusic(*music, 1, true);
}

SoundType DeclarationOf(LastMove card) {
    using enum SoundType;
    constexpr std::array kByCard{DeclareVertigo,   DeclareGreenPath, DeclareRedCarpet, DeclareBeautifulMind,
                                 DeclareFinalShot, DeclareNoSleep,   Default};
    return kByCard.at(std::size_t(card));
}

}  // namespace

void UICommonPort::Announce(Task<> announcement, Done done) {
    CompleteAfter(std::move(announcement), std::move(done)).Forget();
}

Task<> UICommonPort::CompleteAfter(Task<> announcement, Done done) {
    try {
        co_await announcement;
    } catch (const std::exception& failure) {
        error_log(std::string("[UICommonPort] an announcement failed: ") + failure.what());
    }
    done();
}

Task<> UICommonPort::Pause(double seconds) { co_await Seconds(seconds); }

void UICommonPort::EndSpeechAndPhase() {
    if (std::exchange(isSpeechRunning_, false)) Manager().StopTimer(false, true);
    EndPhase();
}

void UICommonPort::ShowTime(bool isNight, int dayNumber) {
    auto& stage = *Manager().stagePresenter;
    stage.SetNight(isNight);
    stage.hudPresenter->dayCounterPresenter->UpdatePresenter(isNight, dayNumber);
    Seats().SetVavuzHatsActive(isNight);
    RefreshViewerState();
}

// The start

void UICommonPort::InitializeGame(const std::vector<PlayerModel>& players, int myId, SeatActions actions, Done done) {
    SwitchMusic({});
    Manager().SetSeatActions(actions);
    Seats().IntroducePlayers(players, myId, std::move(done));
    ShowTime(false, Model().dayCounter);
    SetTitle(Title::PreparingGame);
    ShowMiddle("", "", "");
}

void UICommonPort::HandleIntroNight(const StartGameCommandData& data, int, const std::vector<PlayerModel>&, Done done) {
    Announce(PlayIntroNight(data.playerRoles), done);
}

Task<> UICommonPort::PlayIntroNight(std::vector<RoleList> roles) {
    constexpr double kSecondsOfIntroNight = 5;
    co_await ShowBanner(Banner::RoleDistribution);
    co_await Manager().roleCardPresenterController->Deal(Model().playerController.GetMyRole(), Seats());
    PlaySound(SoundType::GameStagesIntroNight);
    Manager().latestNews->SetKey("hosted_table.welcome");
    Seats().SetPublicRole(roles, true);
    ShowTime(true, -1);
    SetTitle(Title::IntroNight);
    ShowMiddle("wolf", "intro_night");
    co_await Seconds(kSecondsOfDayChange + kSecondsOfIntroNight);
    ShowTime(false, Model().dayCounter);
    SetTitle(Title::DayBreaks);
    ShowMiddle("", "day");
    co_await Seconds(kSecondsOfDayChange);
}

void UICommonPort::UpdateUI(int myId, const GameData& gameData, SeatActions actions, Done done) {
    const auto& table = gameData.playerControllerData;
    const bool isNight = gameData.gameModelData.isNight;
    auto& manager = Manager();
    EndSpeechAndPhase();
    SwitchMusic({});
    manager.SetSeatActions(actions);
    Seats().RestoreData(myId, gameData, actions);
    Seats().SetAllLastRecievedEmoteIcons(table.lastRecievedEmoteName);
    if (auto* mine = Seats().GetPlayerPresenter(myId))
        manager.roleCardPresenterController->JustShowRole(mine->GetMyRole());
    manager.vertigoStateObject->SetActive(gameData.lastMoveModelData.isInVertigo);
    ShowTime(isNight, gameData.gameModelData.dayCounter);
    SetTitle(isNight ? Title::StartNight : Title::DayBreaks);
    ShowMiddle(isNight ? "owl" : "", isNight ? "night" : "day");
    done();
}

// Speaking

void UICommonPort::ActivateVoice(const SpeakingTurn& turn, Answer<bool> done) {
    EndSpeechAndPhase();
    MarkDeadPlayers();
    ShowTime(false, Model().dayCounter);
    auto start = [this, turn] {
        isSpeechRunning_ = true;
        turn.activateTalkAbility(true);
        Seats().SetAllPlayerDim();
        const bool amIPlaying = Model().playerController.IsAlive(Seats().GetMyId());
        Seats().SetAllEmoteOptionsEnabled(amIPlaying && !turn.isDefence && !turn.isHandshake);
        Manager().SetSpeakerOptionsActive(turn, true);
        ShowTurn(turn);
    };
    auto end = [this, turn, done](PhaseAnswer skipped) {
        isSpeechRunning_ = false;
        Manager().SetSpeakerOptionsActive(turn, false);
        ShowSpeaker("");
        done(AnswerOr(skipped, false));
    };
    Manager().StartTimer({.time = turn.time,
                          .onTimeoutData = false,
                          .timerType = turn.isHandshake ? TimerType::HUD : TimerType::Both,
                          .playerId = turn.currentSpeakerId,
                          .onStart = {this, start},
                          .onComplete = {this, end}});
}

void UICommonPort::ShowTurn(const SpeakingTurn& turn) {
    if (turn.isHandshake) {
        ClearTrial();
        Seats().HideHandshakeSelects();
        Manager().SetAllLastMoveFeaturesDeactive();
        SetTitle(turn.isEqualHandshake ? Title::ChaosNoAgreementRetry : Title::SimultaneousSpeaking);
        return ShowMiddle("explosion", "chaos");
    }
    const int myId = Seats().GetMyId();
    const int speaker = turn.currentSpeakerId;
    const int next = turn.nextSpeakerId;
    const std::string doing = turn.isDefence ? "match_flow.defending." : "match_flow.speaking.";
    const std::string after = next < 0 ? "nobody" : next == myId ? "me" : "other";
    PlaySound(speaker == myId ? SoundType::YourTurn : SoundType::GameStagesNextPlayer);
    if (speaker == myId)
        SetTitle(turn.isDefence ? Title::YourDefenseTime : Title::YourSpeakTime);
    else
        SetTitle(speaker == kGodSeat ? Title::GameMasterSpeaking : Title::PlayerSpeaking,
                 {match::SeatNumber(speaker), NameOf(speaker)});
    ShowMiddle(turn.isDefence ? "scales" : "", "", "");
    ShowSpeaker(Texts::Get(doing + (speaker == myId ? "me" : "other"), {NameOf(speaker)}),
                Texts::Get("match_flow.next." + after, {NameOf(next)}));
}

void UICommonPort::AnnounceChallenge(int getterId, bool amIGiver, Callback<bool()> canGiveChallenge) {
    auto* seat = Seats().GetPlayerPresenter(getterId);
    if (seat && isSpeechRunning_ && canGiveChallenge()) seat->SetRequestChallengeActive(amIGiver);
}

void UICommonPort::SetAcceptChallenge(int getterId) {
    Seats().SetAcceptChallenge(getterId, true);
    Seats().SetNextSpeakerActive(getterId);
    Manager().emotionPresenter->DeactiveChallengeOption();
}

// Votes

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

// Last moves

void UICommonPort::WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect,
                                          PhaseTime time, Answer<LastMove> answer) {
    EndSpeechAndPhase();
    ClearTrial();
    Manager().SetAllLastMoveFeaturesDeactive();
    MarkDeadPlayers();
    auto start = [=, this] {
        SetTitle(Title::ChoosingLastMoveCard);
        ShowMiddle("crystal_ball", "last_move");
        if (cards.empty()) return;
        PlaySound(SoundType::SelectLastMove);
        Seats().SetPlayersGlowActive({exitPlayerId}, PlayerGlowType::Orange, true);
        Manager().OpenLastMovePopup(exitPlayerId, cards, canSelect);
    };
    // Who doesn't choose gets the top card of the shuffled deck.
    const LastMove top = cards.empty() ? LastMove::Default : cards.front();
    Manager().StartTimer({.time = time, .onStart = {this, start}, .onComplete = {this, [answer, top](PhaseAnswer card) {
                                                                                     answer(AnswerOr(card, top));
                                                                                 }}});
}

void UICommonPort::AnnounceLastMove(Pair<int, LastMove> selectorLastMove, int dayCounter, Done done) {
    EndSpeechAndPhase();
    Announce(PlayLastMove(selectorLastMove, dayCounter), done);
}

Task<> UICommonPort::PlayLastMove(Pair<int, LastMove> pick, int dayCounter) {
    const LastMove card = pick.Item2;
    if (card == LastMove::Default) {
        Manager().lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    } else {
        PlaySound(DeclarationOf(card));
        SetTitle(Title::LastMoveCardSelected);
        ShowMiddle("crystal_ball", "card_shown");
        co_await Manager().ShowLastMoveResult(pick);
    }
    if (card != LastMove::Insomnia && card != LastMove::Default) co_return;
    co_await PlayDeparture();
    PlaySound(SoundType::DeclareNoSleepDetail);
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    ShowTime(false, dayCounter);
    SetTitle(Title::MovingToNextDayDirectly);
    ShowMiddle("owl", "insomnia");
    co_await Seconds(kSecondsToRead);
}

/// Of whoever the day has put out of the game.
Task<> UICommonPort::PlayDeparture() {
    return SetDeadPlayers(Model().playerController.spectatorsId, Banner::DayEliminatedPlayers);
}

Task<> UICommonPort::PlayCardEffect(LastMove card, int target, OpCode mark) {
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    const std::string name = LastMoveConfig::GetLastMoveDetail(card).name;
    if (target == kNobody) {
        co_await ShowBanner(Banner::RoleDistribution, Texts::Get("hosted_table.card_unused"));
    } else if (card == LastMove::Vertigo) {  // who is dizzy stays a secret
        Manager().vertigoStateObject->SetActive(true);
        auto& swirl = Manager().screen->GetOrCreate<match::VertigoActivationView>();
        swirl.Show();
        co_await Seconds(kSecondsToRead);
        swirl.Hide();
    } else {
        Seats().SetLastMoveFeaturesActivate(target, kNobody, true, mark);
        co_await ShowPlayersBanner(Banner::DayEliminatedPlayers, {target}, name);
    }
    co_await PlayDeparture();
}

void UICommonPort::AnnounceGreenPath(int, int greenPathPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::GreenPath, greenPathPlayerId, OpCode::AnnounceGreenPath), done);
}

void UICommonPort::AnnounceRedCarpet(int, int redCarpetPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::RedCarpet, redCarpetPlayerId, OpCode::AnnounceRedCarpet), done);
}

void UICommonPort::AnnounceFinalShot(int exitPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::FinalShot, exitPlayerId, OpCode::SetFinalShot), done);
}

void UICommonPort::SetVertigoOnPlayer(int vertigoPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::Vertigo, vertigoPlayerId, OpCode::Default), done);
}

void UICommonPort::AnnounceBeautifulMind(Pair<int, RoleList> guess, int, bool success, Done done) {
    if (guess.Item1 == kNobody)
        return Announce(PlayCardEffect(LastMove::BeautifulMind, kNobody, OpCode::Default), done);
    Announce(PlayBeautifulMind(guess, success), done);
}

Task<> UICommonPort::PlayBeautifulMind(Pair<int, RoleList> guess, bool success) {
    constexpr double kSecondsOfResultPopup = 5.5;
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    if (!success) PlaySound(SoundType::BeatifulMindWrongAnswer);
    SetTitle(Title::BeautifulMindAbilityUse, {match::SeatNumber(guess.Item1)});
    Manager().latestNews->SetText(
        match::GetText(success ? Banner::BeautifulMindSuccessGuess : Banner::BeautifulMindFailedToGuess));
    Manager().OpenGuessRolePopup(guess, success);
    if (success) Seats().ShowRolePublic(guess.Item1);
    co_await Seconds(kSecondsOfResultPopup);
    co_await PlayDeparture();
}

// Night and day

void UICommonPort::HandleNight(const Nightfall& night, Done done) {
    EndSpeechAndPhase();
    Announce(PlayNightfall(night), done);
}

Task<> UICommonPort::PlayNightfall(Nightfall night) {
    const bool amIAwake = night.amIAlive && IsVavuz(night.roleType);
    ClearTrial();
    Seats().SetAllEmoteOptionsEnabled(false);
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    Manager().lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    if (night.data.resetSpecialData) Manager().SetAllLastMoveFeaturesDeactive();
    co_await PlayDeparture();

    PlaySound(SoundType::GameStagesEndOfTheDay);
    SwitchMusic(amIAwake ? SoundType::VavuzNightBGM : SoundType::CityNightBGM);
    ShowTime(true, Model().dayCounter);
    SetTitle(Title::StartNight);
    ShowMiddle("owl", "night");
    co_await Seconds(kSecondsOfDayChange);
    if (night.amIAlive) PlaySound(PresenterUtility::GetRoleWakeupType(night.roleType));
    night.activeVavuzVoice();
    Manager().SetOnlyMicActive(amIAwake);
}

/// Every seat waits as long as the detective's answer is shown.
void UICommonPort::EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) {
    constexpr double kSecondsOfInquiryPopup = 3.5;
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    SetTitle(Title::EndNight);
    ShowMiddle("sunrise", "dawn");
    if (showDetectiveInquiry) {
        PlaySound(detectiveSuccess.success ? SoundType::DetectVavuz : SoundType::DetectCity);
        Manager().OpenGuessRolePopup(detectiveSuccess.success);
    }
    Announce(Pause(kSecondsOfInquiryPopup), done);
}

void UICommonPort::DayAnnouncement(const Morning& morning, Done done) {
    EndSpeechAndPhase();
    Announce(PlayMorning(morning), done);
}

Task<> UICommonPort::PlayMorning(Morning morning) {
    constexpr double kSecondsOfNightLog = 7.5;
    const DayAnnouncementData& news = morning.announcement;
    SwitchMusic({});
    PlaySound(SoundType::GameStagesEndOfTheNight);
    ShowTime(false, morning.dayNumber);
    SetTitle(Title::DayBreaks);
    Seats().DeactiveFinalshotCard();
    Manager().vertigoStateObject->SetActive(false);
    if (news.lastNightKilledIds.empty()) Manager().latestNews->SetKey("hosted_table.quiet_night");
    co_await Seconds(kSecondsOfDayChange);

    ShowMiddle("", "day");
    co_await SetDeadPlayers(news.lastNightKilledIds, Banner::NightEliminatedPlayers);
    co_await SetDeadPlayers(news.godKickPlayerIds, Banner::GameMasterNightElimination);
    MarkDeadPlayers();
    Seats().SetSilencePlayerActive(news.silencedId, true);
    Manager().AnnounceNightEvents(news, morning.deadOfflines);
    co_await Seconds(kSecondsOfNightLog + (news.hasDieHardInquired ? kSecondsToRead : 0));
}

void UICommonPort::SetDead(int seat, bool isGodAct) {
    SetDeadPlayers({seat}, isGodAct ? Banner::GameMasterInstantElimination : Banner::DayEliminatedPlayers).Forget();
}

void UICommonPort::SetPlayerLeaveActive(int leftPlayerId, bool state, bool isDead) {
    Seats().SetLeavePlayerActive({leftPlayerId}, state && !isDead);
}

// The end

void UICommonPort::AnnounceHandshakeSelect(IntPair selectorSelected, Done done) {
    const auto [selector, selected] = selectorSelected;
    EndSpeechAndPhase();
    if (selected != kNobody) {
        Seats().SetHandshakeSelect(selectorSelected, true);
        SetTitle(Title::ChaosPlayerChose, {match::SeatNumber(selector), match::SeatNumber(selected)});
    }
    Announce(Pause(kSecondsToRead), done);
}

void UICommonPort::AnnounceHandshakeResult(int alonePlayer, bool isLoopResult, RoleList, Done done) {
    EndSpeechAndPhase();
    Announce(PlayHandshakeResult(alonePlayer, isLoopResult), done);
}

Task<> UICommonPort::PlayHandshakeResult(int alonePlayer, bool isLoopResult) {
    const std::string title = Texts::Get(isLoopResult ? "hosted_table.no_agreement" : "hosted_table.left_alone");
    if (alonePlayer == kNobody)
        co_await ShowBanner(Banner::ChaosShouldBeRepeated);
    else
        co_await SetDeadPlayers({alonePlayer}, Banner::DayEliminatedPlayers, title);
    Seats().HideHandshakeSelects();
}

void UICommonPort::FinishGame(const MatchEnd& end, Done done) { Finish(end, *Manager().ContinueToResultPopup, done); }

void UICommonPort::FinishGameForGod(const MatchEnd& end, Done done) {
    Finish(end, *Manager().ContinueToResultPopupForGod, done);
}

/// Completes at once, so that the host has reported the result by the time the player asks for it.
void UICommonPort::Finish(const MatchEnd& end, Node& continueButton, Done done) {
    EndSpeechAndPhase();
    StopHostTimer();
    Seats().SetAllEmoteOptionsEnabled(false);
    foundation::Popups().CloseAllClosablePopup();
    Manager().SetMatchResult(end.amIWon);
    PlayEnd(end, continueButton).Forget();
    done();
}

Task<> UICommonPort::PlayEnd(MatchEnd end, Node& continueButton) {
    auto& manager = Manager();
    const bool isCancelled = end.isVavuzWon < 0;
    const Banner banner = isCancelled ? Banner::PlayerExit : end.isVavuzWon ? Banner::VavuzWin : Banner::CitizenWin;
    const std::string title = isCancelled ? Texts::Get("hosted_table.cancelled") : match::GetText(banner);
    SwitchMusic({});
    if (!isCancelled) PlaySound(end.amIWon ? SoundType::Win : SoundType::Lose);
    ClearTrial();
    Seats().HideHandshakeSelects();
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    manager.SetAllLastMoveFeaturesDeactive();
    manager.lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    manager.stagePresenter->hudPresenter->UpdateModerator(Texts::Get("match.result.over"));
    manager.stagePresenter->hudPresenter->SetInpuiryTipActive(false);
    MarkDeadPlayers();
    ShowTime(false, Model().dayCounter);
    co_await ShowBanner(banner, title);

    if (isCancelled)
        ShowMiddle("door", title, "");
    else
        manager.screen->Create<match::WinnerView>().SetWinner(
            end.isVavuzWon ? match::WinnerSide::Vavuz : match::WinnerSide::Citizen, title);
    Seats().FinishGameState(end.roles, {&continueButton, [button = &continueButton] { button->SetActive(true); }});
}

void UICommonPort::UpdateCancelMatchReports(const std::string& message, Done onButton) {
    constexpr float kSecondsToAgree = 8;
    if (auto* toasts = foundation::ServiceLocator::TryFind<ui::ToastController>())
        toasts->FireApprovalToast(message, std::move(onButton), kSecondsToAgree, ui::ApprovalTriggerPlace::Instantly);
}

}  // namespace hosted

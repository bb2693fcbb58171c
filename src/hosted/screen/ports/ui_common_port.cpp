#include "hosted/screen/ports/ui_common_port.h"

#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {

void UICommonPort::Announce(Task<> announcement, Done done) {
    CompleteAfter(std::move(announcement), std::move(done)).Forget();
}

Task<> UICommonPort::CompleteAfter(Task<> announcement, Done done) {
    try {
        co_await announcement;
    } catch (const std::exception& failure) {
        errorLog(std::string("[UICommonPort] an announcement failed: ") + failure.what());
    }
    done();
}

Task<> UICommonPort::Pause(double seconds) { co_await Seconds(seconds); }

void UICommonPort::EndSpeechAndPhase() {
    if (std::exchange(isSpeechRunning_, false)) Manager().AnswerNow(false);
    EndPhase();
}

void UICommonPort::ShowTime(bool isNight, int dayNumber) {
    auto& stage = *Manager().stagePresenter;
    const SoundType nightMusic = AmIAwakeAtNight() ? SoundType::VavuzNightBGM : SoundType::CityNightBGM;
    if (isNight != stage.IsNight()) Manager().SwitchMusic(isNight ? nightMusic : SoundType::SpeakingMusic);
    stage.SetNight(isNight);
    stage.hudPresenter->ShowDay(isNight, dayNumber);
    Seats().SetVavuzHatsActive(isNight);
    RefreshViewerState();
}

bool UICommonPort::AmIAwakeAtNight() const {
    const auto& players = Model().playerController;
    return players.IsAlive(players.myId) && IsVavuz(players.GetMyRole());
}

// The start

void UICommonPort::InitializeGame(const std::vector<PlayerModel>& players, int myId, SeatActions actions, Done done) {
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

/// Until the next question or announcement.
UICommonPort::Title UICommonPort::TitleOfDay(GameStates state) {
    switch (state) {
    case GameStates::InitialVote: return Title::StartVoting;
    case GameStates::DefenseSpeaking:
    case GameStates::FinalVote: return Title::GoingToEliminationVote;
    case GameStates::MayorAction: return Title::WaitingForMayorDecition;
    case GameStates::LastMoveSelection: return Title::ChoosingLastMoveCard;
    case GameStates::Handshake: return Title::ChaosHandshakeInProgress;
    default: return Title::DayBreaks;
    }
}

void UICommonPort::ShowMiddleOfDay(GameStates state) {
    switch (state) {
    case GameStates::InitialVote: return ShowMiddle("vote", "voting");
    case GameStates::DefenseSpeaking:
    case GameStates::FinalVote:
    case GameStates::MayorAction: return ShowMiddle("vote", "last_vote");
    case GameStates::LastMoveSelection: return ShowMiddle("crystal_ball", "last_move");
    case GameStates::Handshake: return ShowMiddle("handshake", "handshake");
    default: return ShowMiddle("", "day");
    }
}

void UICommonPort::UpdateUI(int myId, const GameData& gameData, SeatActions actions, Done done) {
    const auto& table = gameData.playerControllerData;
    const bool isNight = gameData.gameModelData.isNight;
    auto& manager = Manager();
    EndSpeechAndPhase();
    manager.SetOnlyMicActive(isNight && AmIAwakeAtNight());
    manager.SetSeatActions(actions);
    Seats().RestoreData(myId, gameData, actions);
    Seats().SetAllLastRecievedEmoteIcons(table.lastRecievedEmoteName);
    if (auto* mine = Seats().GetPlayerPresenter(myId))
        manager.roleCardPresenterController->JustShowRole(mine->GetMyRole());
    manager.vertigoStateObject->SetActive(gameData.lastMoveModelData.isInVertigo);
    ShowTime(isNight, gameData.gameModelData.dayCounter);
    SetTitle(isNight ? Title::StartNight : TitleOfDay(gameData.gameState));
    if (isNight)
        ShowMiddle("owl", "night");
    else
        ShowMiddleOfDay(gameData.gameState);
    const bool hadNight = gameData.gameModelData.dayCounter > 1 && !isNight;
    const bool hasNews = manager.latestNews->Text() != Texts::Get("hosted_table.welcome");  // the table wasn't rebuilt
    if (hadNight && !hasNews) SetNewsOfNight(gameData.gameModelData.dayAnnouncementData.lastNightKilledIds);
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
        HideSpeaker();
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
    Manager().SwitchMusic(turn.isHandshake ? SoundType::HandshakeSpeakingBGM : SoundType::SpeakingMusic);
    if (turn.isHandshake) {
        ClearTrial();
        Seats().HideHandshakeSelects();
        Manager().SetAllLastMoveFeaturesDeactive();
        SetTitle(turn.isEqualHandshake ? Title::ChaosNoAgreementRetry : Title::SimultaneousSpeaking);
        return ShowMiddle("explosion", "chaos");
    }
    const int myId = Seats().GetMyId();
    const int speaker = turn.currentSpeakerId;
    const bool isDefence = turn.isDefence && speaker != kGodSeat;
    const std::string doing = isDefence             ? "match_flow.defending."
                              : speaker == kGodSeat ? "match_flow.leading."
                              : turn.isChallenge    ? "match_flow.challenging."
                                                    : "match_flow.speaking.";
    PlaySound(speaker == myId ? SoundType::YourTurn : SoundType::GameStagesNextPlayer);
    if (speaker == myId)
        SetTitle(isDefence ? Title::YourDefenseTime : Title::YourSpeakTime);
    else
        SetTitle(speaker == kGodSeat ? Title::GameMasterSpeaking : Title::PlayerSpeaking,
                 {match::SeatNumber(speaker), NameOf(speaker)});
    ShowMiddle(isDefence ? "scales" : "", "", "");
    ShowSpeaker(speaker, Texts::Get(doing + (speaker == myId ? "me" : "other"), {NameOf(speaker)}),
                NextLine(turn.nextSpeakerId));
}

std::string UICommonPort::NextLine(int speaker) {
    const std::string who = speaker < 0 ? "nobody" : speaker == Seats().GetMyId() ? "me" : "other";
    return Texts::Get("match_flow.next." + who, {NameOf(speaker)});
}

void UICommonPort::AnnounceChallenge(int getterId, bool amIGiver, Callback<bool()> canGiveChallenge) {
    auto* seat = Seats().GetPlayerPresenter(getterId);
    if (seat && isSpeechRunning_ && canGiveChallenge()) seat->SetRequestChallengeActive(amIGiver);
}

void UICommonPort::SetAcceptChallenge(int getterId) {
    Seats().SetAcceptChallenge(getterId, true);
    Seats().SetNextSpeakerActive(getterId);
    Manager().screen->GetOrCreate<match::SpeakerTitleView>().ShowNext(NextLine(getterId));
    Manager().emotionPresenter->DeactiveChallengeOption();
}

}  // namespace hosted

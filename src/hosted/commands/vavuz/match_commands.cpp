// The start and the end of the match, the game master's actions, and the seats' messages.
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/commands/core/strategy_actions_manager.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/match_analytics.h"
#include "hosted/rules/match_settings.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace hosted {

using engine::Texts;
using foundation::SoundType;
using Notice = IScreenPort::Notice;

namespace {

void RefreshWallet(const GameModel& model) {
    auto* wallet = foundation::ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>();
    if (wallet && model.isLocalPlayer) wallet->SendInventoryDataGetterRequest();
}

void ShowRolesToGod(GameModel& model) {
    if (model.playerController.AmIGod())
        model.ports.common->ShowPublicRoleToGod(model.roleCardController.shuffledRoleCards);
}

void FinishMatch(BasicCommand& command, GameModel& model, int isVavuzWon, const MatchStatsData& stats,
                 const std::string& mode) {
    constexpr float kSecondsBeforeClosingLine = 2;
    const auto& players = model.playerController;
    const bool vavuzWon = isVavuzWon == 1;
    model.Screen().SetGodPanel("GodPanel");
    if (isVavuzWon >= 0)  // else the match was cancelled
        model.PlaySound(vavuzWon ? SoundType::NarratorVavuzWins : SoundType::NarratorCityWins,
                        kSecondsBeforeClosingLine);
    model.SetState(GameStates::Finish);
    model.isFinished = true;
    model.IsVavuzWon = isVavuzWon;
    model.matchStatsData = stats;
    model.Raise(foundation::MatchFinished());
    MatchAnalytics::OnFinished(model);
    if (model.gamePlayStrategy->AmIHost()) model.Raise(analytics::MatchResult(mode, vavuzWon ? "VavuzWin" : "CityWin"));

    const bool amIVavuz = players.GetMe() && players.GetMe()->playerRoleModel.IsVavuz();
    const MatchEnd end{model.roleCardController.shuffledRoleCards, isVavuzWon, amIVavuz == vavuzWon};
    if (players.AmIGod())
        model.ports.common->FinishGameForGod(end, command.Finisher());
    else
        model.ports.common->FinishGame(end, command.Finisher());
}

/// The host doesn't wait for the seat, which may be a practice player's or away.
void EndTurnOf(GameModel& model, int seat) {
    if (model.gamePlayStrategy->AmIHost()) model.Flow().EndTurn({false, seat, false});
}

void KickInstantly(GameModel& model, int target) {
    auto& players = model.playerController;
    if (!std::erase(players.godKickPlayerIds, target)) ++players.godRole.kickLimit;
    players.AddSpectator(target);
    std::erase(players.InQueuePlayerList, target);
    std::erase(players.inDefensePlayerIds, target);
    if (target == players.myId && target == model.Flow().currentSpeakerId) model.Screen().SkipMyTurn();
    model.ports.common->SetDead(target, true);
    if (target == players.myId) {
        model.Screen().ActivateKillRequestButton(true);
        model.Screen().ShowNotice(Notice::KickInstant, target);
    }
    if (players.Shape().Player(players.myId))
        model.Screen().AskToRateGod("GodActScore", Texts::Get("hosted_commands.kick"), target + 1);
    EndTurnOf(model, target);
}

/// Puts the question that is open to a seat that has missed it.
void AskAgain(GameModel& model) {
    const auto text = engine::Json::TryParse(model.gamePlayStrategy->lastReceivedCommand).value_or(engine::Json());
    const CommandKind* kind = FindCommandKind(OpCode(text.Get("opCode", int(OpCode::Default))));
    if (!kind || !kind->afterWait || kind->opCode != model.Flow().openWait) return;
    const TableShape table = model.playerController.Shape();
    if (const auto command = kind->decode(model, text, &table)) command->AskSeat();
}

/// Adds the seat and counts one use, unless it is listed already.
void AddOnce(SeatIds& seats, int seat, int& uses) {
    if (seat == kGodSeat || Contains(seats, seat)) return;
    seats.push_back(seat);
    ++uses;
}

void ShowCancelVote(GameModel& model, int reporter) {
    const auto count = std::ssize(model.playerController.cancelMatchReportsData);
    model.Screen().ShowCancelVote(reporter, int(count), CancelVotesNeeded());
}

std::string CancelRequestMessage(const CancelMatchReportData& vote) {
    std::vector<std::string> numbers;
    for (auto& [reason, accused] : vote.reports)
        for (auto& player : accused)
            if (auto number = std::to_string(player.localId + 1); !Contains(numbers, number)) numbers.push_back(number);
    const std::string form = numbers.empty() ? "some" : numbers.size() == 1 ? "one" : "several";
    const std::string cause = Texts::Get("hosted_commands.cancel_because_of_" + form,
                                         {engine::Join(numbers, Texts::Get("hosted_commands.and"))});
    return Texts::Get("hosted_commands.cancel_request", {std::to_string(vote.reporter + 1), cause});
}

}  // namespace

template <> void SetupGameCommand::Execute() {
    auto& players = gameModel.playerController;
    gameModel.InitializeGame(data.playersData, data.godId);
    gameModel.setup.scenario = data.scenario;  // any seat may deal
    gameModel.speakingTimes = data.speakingTimes;
    MatchAnalytics::OnSetUp(gameModel);
    gameModel.gameLogicController.firstRecieverIndex = data.firstPartyCardReceiver;
    gameModel.isNight = false;
    gameModel.Flow().SetupVoiceChat(data.roomId);
    gameModel.Screen().SetGodPanel("GodPanel");
    gameModel.PlaySound(SoundType::NarratorMatchStarts);
    gameModel.ports.common->InitializeGame(players.players, players.myId, gameModel.gamePlayStrategy->Actions(),
                                           Finisher());
}

template <> void StartGameCommand::Execute() {
    auto& players = gameModel.playerController;
    RefreshWallet(gameModel);
    gameModel.SetState(GameStates::DaySpeaking);
    gameModel.isNight = true;
    gameModel.Flow().firstSpeakerId = FirstOf(data.whoCanSpeak);
    gameModel.gameLogicController.GiveRolesToPlayers(data.playerRoles);
    players.InQueuePlayerList = data.whoCanSpeak;
    players.lastMoveModel.Set(data.shuffledLastMoves);
    if (players.AmIGod()) gameModel.Screen().SetupGodSeats();
    if (players.godId == kNobody)
        gameModel.Raise(analytics::SimpleMatchMakingAttempt("MatchMade"));
    else
        gameModel.Raise(analytics::GodMatchMakingAttempt(players.AmIGod() ? "AsGod" : "AsPlayer", "MatchMade"));
    gameModel.PlaySound(SoundType::NarratorDealsCards);
    gameModel.ports.common->HandleIntroNight(data, players.myId, players.GetVisiblePlayers(),
                                             {this, [this] {
                                                  gameModel.Flow().ResetVoiceSystemToNormal();
                                                  gameModel.Flow().MakeEveryoneHear();
                                                  ShowRolesToGod(gameModel);
                                                  Finish();
                                              }});
}

template <> void SendGameDataCommand::Execute() {
    const int myId = gameModel.playerController.myId;
    const DateTime phase = gameModel.Flow().waitForStartTime;
    const bool wasSilent = !gameModel.Flow().IsMicrophoneOn();
    // The relay has told the end already, if the host sent this just before that.
    if (myId != data.rejoinedUserId || gameModel.isFinished) return Finish();
    if (!gameModel.isEndQueued) RefreshWallet(gameModel);  // the result shows what the match has added
    gameModel.Raise(analytics::MatchRejoined());
    gameModel.RestoreData(data.gameData);
    gameModel.gamePlayStrategy->SetOnTimeoutAction(OpCode::Default);
    gameModel.Flow().SetupVoiceChat(data.voiceChatRoomId);
    // The seat has missed the commands that switch its microphone and its hearing.
    if (gameModel.State() == GameStates::NightActions)
        gameModel.Flow().ActivateNightVoice();
    else
        gameModel.Flow().ResetVoiceSystemToNormal();
    gameModel.ports.common->UpdateUI(myId, gameModel.GetGameData(), gameModel.gamePlayStrategy->Actions(),
                                     {this, [this, phase, wasSilent] {
                                          const auto& votes = gameModel.playerController.cancelMatchReportsData;
                                          for (auto& vote : votes)
                                              ShowCancelVote(gameModel, vote.reporter);
                                          if (gameModel.playerController.AmIGod()) gameModel.Screen().SetupGodSeats();
                                          ShowRolesToGod(gameModel);
                                          AskAgain(gameModel);
                                          // Who has closed the microphone in this very phase keeps it so.
                                          auto& flow = gameModel.Flow();
                                          const bool isMuted = Contains(flow.mutedIds, gameModel.playerController.myId);
                                          const bool isStillSilent = wasSilent && flow.waitForStartTime == phase;
                                          if (isMuted) gameModel.Screen().TakeMicrophone();
                                          if (isMuted || isStillSilent || flow.HasClosedMicrophone())
                                              flow.SetTalkAbilityActive(false);
                                          Finish();
                                      }});
}

template <> void JoinSpectatorCommand::Execute() {
    gameModel.playerController.AddPlayerModelAsSpectator(data.playerData);
    Finish();
}

template <> void EmptyCommand::Execute() { Finish(); }

template <> int EmptyCommand::Number() const { throw std::logic_error("an EmptyCommand has no number"); }

template <> void MessageCommand::Execute() {
    gameModel.clientMessage = data.message;
    StrategyActionsManager::ManageMessageCommandFromClient(gameModel.Flow(), data);
    Finish();
}

template <> void ChangeGameStateCommand::Execute() {
    gameModel.SetState(data.nextGameState);
    gameModel.ports.common->StopHostTimer();
    Finish();
}

/// Holds the queue for good once the match is over.
template <> void CheckEndGameCommand::Execute() {
    if (gameModel.gameLogicController.CheckGameFinished())
        gameModel.isFinished = true;
    else
        Finish();
}

template <> void FinishGameCommand::Execute() {
    FinishMatch(*this, gameModel, data.isVavuzWon, data.matchStatsData, "SimpleMode");
}

template <> void FinishGodModeGameCommand::Execute() {
    FinishMatch(*this, gameModel, data.isVavuzWon, data.matchStatsData, "GodMode");
}

template <> void UpdateGodActionCommand::Execute() {
    Finish();
    auto& players = gameModel.playerController;
    auto& screen = gameModel.Screen();
    const auto [act, target, sender] = data.action;
    if (players.godId == kNobody || sender != players.godId)
        return foundation::LogWarning(
            "My data is not consistent with host data!! my god id is {} while data god id is {}", players.godId,
            sender);
    const bool amITarget = target == players.myId;
    auto tell = [&](Notice mine, Notice others) {
        if (amITarget || !players.AmIGod()) screen.ShowNotice(amITarget ? mine : others, target);
    };
    switch (GodAction(act)) {
    case GodAction::PublicWarning: tell(Notice::WarningPrivate, Notice::WarningPublic); break;
    case GodAction::PrivateWarning:
        if (amITarget) screen.ShowNotice(Notice::WarningPrivate, target);
        break;
    case GodAction::MutePlayer:
        if (!gameModel.Flow().IsSpeaking(target)) break;
        if (auto& muted = gameModel.Flow().mutedIds; !Contains(muted, target)) muted.push_back(target);
        if (!amITarget) break;
        gameModel.Flow().SetTalkAbilityActive(false);
        screen.TakeMicrophone();
        screen.ShowNotice(Notice::Silent, target);
        break;
    case GodAction::SkipSpeakTurn:
        if (amITarget && target == gameModel.Flow().currentSpeakerId) {
            screen.SkipMyTurn();
            screen.ShowNotice(Notice::Skip, target);
        }
        EndTurnOf(gameModel, target);
        break;
    case GodAction::InstantKick:
        if (target != kGodSeat) KickInstantly(gameModel, target);
        break;
    case GodAction::EndOfNightKick: AddOnce(players.godKickPlayerIds, target, players.godRole.kickLimit); break;
    case GodAction::VotePermission:
        tell(Notice::VotePermission, Notice::VotePermissionPublic);
        AddOnce(players.godVotePermissionTakenIds, target, players.godRole.votePermissionLimit);
        break;
    case GodAction::SpeakPermission:
        if (auto& queue = players.InQueuePlayerList; !std::erase(queue, kGodSeat))
            queue.insert(queue.begin(), kGodSeat);
        screen.RefreshGodTargets();
        break;
    default: break;
    }
}

template <> void UpdateGodScoreCommand::Execute() {
    Finish();
    gameModel.playerController.godScores[data.playerId] = data.score;
}

template <> void UpdateReportGodCommand::Execute() {
    Finish();
    auto& reports = gameModel.playerController.godReports;
    if (reports.size() < kMaxListLength) reports.push_back({data.uuid, data.reasonIndex});  // the result lists them
}

template <> void ShowMessageGroupCommand_Photon::Execute() {
    Finish();
    gameModel.Screen().ShowMessageToEveryOne(data.msg);
}

template <> void GetChatHistoryCommand_Photon::Execute() {
    Finish();
    gameModel.Screen().ShowHistoryMassage(data.chatHistory);
}

template <> void UpdateCancelMatchReportCommand::Execute() {
    auto& players = gameModel.playerController;
    auto& votes = players.cancelMatchReportsData;
    const CancelMatchReportData& vote = data.cancelMatchReportData;
    const auto hasVoted = [&](int seat) {
        return std::ranges::count(votes, seat, &CancelMatchReportData::reporter) > 0;
    };
    if (!hasVoted(vote.reporter)) votes.push_back(vote);
    if (!hasVoted(players.myId) && players.Shape().Seat(players.myId))
        gameModel.ports.common->UpdateCancelMatchReports(
            CancelRequestMessage(vote), {this, [this] {
                                             gameModel.Screen().OnCancelledMatchReport(
                                                 {gameModel.playerController.myId, data.cancelMatchReportData.reports});
                                         }});
    ShowCancelVote(gameModel, vote.reporter);
    Finish();
}

}  // namespace hosted

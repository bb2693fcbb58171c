// The night, the morning, and the handshake of the last three.
#include "engine/device/texts.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/doctor_events.h"
#include "hosted/rules/match_settings.h"
#include "hosted/timers_config.h"

namespace hosted {

namespace {

void RecordDoctorsNight(const GameModel& model, AbilityUse heal) {
    const auto& players = model.playerController;
    auto* events = foundation::ServiceLocator::TryFind<foundation::EventRegistryPort>();
    if (!events || !model.isLocalPlayer || players.GetMyRole() != RoleList::Doctor || !players.AmIInGame()) return;
    const auto orders = model.gameLogicController.Orders();
    SeatIds vavuz = players.GetInGamePlayerIds();
    std::erase_if(vavuz, [&](int seat) { return !IsVavuz(players.GetRole(seat)); });
    const bool sensed = orders.sensed != kNobody;
    events->AddEvent(std::make_shared<DoctorSave>(heal.isUsed, sensed, orders.doctor_heal,
                                                  sensed ? orders.sensed : orders.vavuzShot, vavuz));
    if (!heal.isUsed) return events->AddEvent(std::make_shared<DoctorNotUsingAbility>());
    events->AddEvent(std::make_shared<DoctorUsedAbility>());
    if (heal.success)
        events->AddEvent(std::make_shared<DoctorSuccessfulHeal>());
    else
        events->AddEvent(std::make_shared<DoctorFailedHeal>());
    if (Contains(vavuz, orders.doctor_heal)) events->AddEvent(std::make_shared<DoctorHealVavuz>());
}

/// A player who is out rates the kick, or once the game master.
void AskTheDeadToRateGod(GameModel& model, const SeatIds& kicked) {
    auto& players = model.playerController;
    if (players.godId == kNobody || players.AmIInGame()) return;
    if (Contains(kicked, players.myId))
        model.Screen().AskToRateGod("GodActScore", engine::Texts::Get("hosted_commands.kick"), players.myId + 1);
    else if (!std::exchange(players.hasSentGodScore, true))
        model.Screen().AskToRateGod("GodOverallScore", "", 0);
}

}  // namespace

template <> void HandleNightCommand::Execute() {
    auto& players = gameModel.playerController;
    auto& flow = gameModel.Flow();
    gameModel.isNight = true;
    gameModel.Screen().SetGodPanel("GodPanel");
    gameModel.SetState(GameStates::NightActions);
    players.MarkLongOfflines(OfflineTimeoutSeconds());
    players.AddSpectator(data.exitedPlayer);
    if (data.resetSpecialData) players.ResetSpecialData();
    players.nightActions.clear();
    players.inDefensePlayerIds.clear();
    flow.maxNightActionCount = data.maxNightActionCount;
    gameModel.ports.common->HandleNight({data,
                                         players.silencedId,
                                         players.GetMyRole(),
                                         players.IsAlive(players.myId),
                                         {&flow, &CommandFlow::ActivateNightVoice}},
                                        Finisher());
}

template <> void WaitForNightActionsCommand::Execute() {
    Finish();
    auto& players = gameModel.playerController;
    gameModel.Flow().OpenWait(OpCode::WaitForNightActions, data.utcNow);
    players.ConvertPlayerRole(players.tempVavuzId, RoleList::TempVavuz);
    AskSeat();
}

void Ask(GameModel& model, const WaitForNightActionsCommandData& data) {
    const auto& players = model.playerController;
    model.myRole->WaitForNightAction(
        data.utcNow, players.myId == players.tempVavuzId || Contains(data.inGamePlayerIds, players.myId));
}

template <> void UpdateNightActionSelectionCommand::Execute() {
    auto& players = gameModel.playerController;
    const auto& cards = players.lastMoveModel;
    if (const auto& action = data.roleActionsData;
        action && !(cards.isInVertigo && cards.vertigoPlayerId == action->selectorId))
        players.AddNightActionData(*action);
    Finish();
}

template <> void EndOfTheNightCommand::Execute() {
    auto& players = gameModel.playerController;
    const NightResultsData& results = data.nightResults;
    gameModel.Flow().ResetVoiceSystemToNormal();
    gameModel.dayAnnouncementData = data.dayAnnouncementData;
    gameModel.SetState(GameStates::DayAnnouncement);
    RecordDoctorsNight(gameModel, results.doctorSuccess);
    players.UpdateRolesData(data.rolesData, results.diehardUsedShield);
    gameModel.gameLogicController.UpdateNightMatchStats(results);
    const bool showInquiry = players.GetMyRole() == RoleList::Detective && results.detectiveSuccess.isUsed;
    players.nightActions.clear();
    players.AddSpectator(players.tempVavuzId);
    players.DisableTempVavuz();
    gameModel.ports.common->EndOfTheNight(results.detectiveSuccess, showInquiry, Finisher());
}

template <> void DayAnnouncementCommand::Execute() {
    auto& players = gameModel.playerController;
    const DayAnnouncementData& news = data.dayAnnouncementData;
    gameModel.isNight = false;
    gameModel.GoToNextDay();
    if (players.AmIGod()) gameModel.Screen().SetGodPanel("GodAbility");

    SeatIds deadOfflines = data.deadOfflines;
    for (const SeatIds* leavers : {&news.lastNightKilledIds, &news.godKickPlayerIds})
        for (int seat : *leavers) {
            players.AddSpectator(seat);
            std::erase(deadOfflines, seat);
        }
    for (int seat : deadOfflines) {
        players.AddSpectator(seat);
        players.offlineModelList.SetAnnouncedDead(seat);
    }
    players.godKickPlayerIds.clear();
    if (news.hasDieHardInquired) players.UpdateSpectatorsRoles(data.dayNumber);
    players.silencedId = news.silencedId;
    gameModel.Flow().MakeEveryoneHear();
    if (players.godId != kNobody && Contains(news.godKickPlayerIds, players.myId))
        gameModel.Screen().ShowNotice(IScreenPort::Notice::KickEndOfNight, players.myId);
    gameModel.ports.common->DayAnnouncement({news, deadOfflines, gameModel.dayCounter, !players.AmIInGame()},
                                            {this, [this] {
                                                 AskTheDeadToRateGod(gameModel,
                                                                     data.dayAnnouncementData.godKickPlayerIds);
                                                 Finish();
                                             }});
}

template <> void ActivateSimVoiceCommand::Execute() {
    Finish();
    auto& players = gameModel.playerController;
    auto& flow = gameModel.Flow();
    const int lastExited = players.lastExitPlayerId;
    gameModel.isNight = false;
    gameModel.initialVotes.clear();
    players.AddSpectator(lastExited);
    players.InQueuePlayerList = data.remianSpeakers;
    flow.hasFirstSpoken = true;
    flow.OpenWait(OpCode::ActivateSimVoice, data.utcNow);
    flow.MakeEveryoneHear();
    gameModel.Screen().RefreshGodTargets();
    if (lastExited != kNobody) gameModel.ports.common->SetDead(lastExited, false);
    if (!Contains(data.remianSpeakers, players.myId)) flow.SetTalkAbilityActive(false);
    AskSeat();
}

void Ask(GameModel& model, const ActivateSimVoiceCommandData& data) {
    const auto& players = model.playerController;
    SpeakingTurn turn{.currentSpeakerId = players.myId,
                      .nextSpeakerId = kSecondAnswer,
                      .time = TimeOfPhase(data.utcNow, TimersConfig::Get().JointSpeech()),
                      .isHandshake = true,
                      .isEqualHandshake = data.equalHandshake,
                      .remainSpeakers = data.remianSpeakers};
    if (Contains(data.remianSpeakers, players.myId))
        turn.activateTalkAbility = {&model.Flow(), &CommandFlow::SetTalkAbilityActive};
    model.myRole->ActivateVoice(turn);
}

template <> void WaitForHandshakeCommand::Execute() {
    Finish();
    auto& flow = gameModel.Flow();
    const SeatIds choosable = Without(data.inGames, kGodSeat);
    flow.OpenWait(OpCode::WaitForHandshake, data.utcNow);
    flow.handshakeSelectState = {data.voterId, choosable};
    flow.startedHandshakes = data.startedHandshakes;
    gameModel.SetState(GameStates::Handshake);
    gameModel.playerController.InQueuePlayerList = Without(data.remainPlayers, kGodSeat);
    gameModel.playerController.handshakePlayerVotes = data.playerVotes;
    AskSeat();
}

void Ask(GameModel& model, const WaitForHandshakeCommandData& data) {
    model.myRole->WaitForHandshake(data.utcNow, Without(data.inGames, kGodSeat), data.voterId);
}

template <> void AnnounceHandshakeSelectCommand::Execute() {
    ++gameModel.playerController.handshakePlayerVotes[data.selectorSelected.Item2];
    gameModel.ports.common->AnnounceHandshakeSelect(data.selectorSelected, Finisher());
}

template <> void AnnounceHandshakeResultCommand::Execute() {
    auto& players = gameModel.playerController;
    players.AddSpectator(data.alonePlayer);
    gameModel.ports.common->AnnounceHandshakeResult(data.alonePlayer, data.isLoopResult,
                                                    players.GetRole(data.alonePlayer), Finisher());
}

}  // namespace hosted

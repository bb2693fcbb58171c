#include "hosted/commands/rooms/room_commands.h"

#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/timers_config.h"

namespace hosted {

using foundation::Utility::GetDateTimeUtc;

template <> void SetupGameCommand_Photon::Execute() {
    gameModel.InitializeGame(data.playersData, "");
    gameModel.gameLogicController.firstRecieverIndex = data.firstPartyCardReceiver;
    gameModel.isNight = false;
    gameModel.Flow().SetupVoiceChat(data.roomId);
    gameModel.ports.common->InitializeGame(data.players, gameModel.playerController.myId,
                                           gameModel.gamePlayStrategy->Actions(), Finisher());
}

template <> void StartGameCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    gameModel.gameLogicController.GiveRolesToPlayers(data.playerRoles);
    gameModel.Flow().firstSpeakerId = FirstOf(data.whoCanSpeak);
    players.InQueuePlayerList = data.whoCanSpeak;
    gameModel.isNight = true;
    gameModel.ports.common->HandleIntroNight({.playerRoles = data.playerRoles, .whoCanSpeak = data.whoCanSpeak},
                                             players.myId, players.GetVisiblePlayers(),
                                             {this, [this] {
                                                  gameModel.Flow().ResetVoiceSystemToNormal();
                                                  gameModel.Flow().MakeEveryoneHear();
                                                  Finish();
                                              }});
}

template <> void ActivateVoiceCommand_Photon::Execute() {
    auto& flow = gameModel.Flow();
    const int me = gameModel.playerController.myId, speaker = data.currentSpeakerId;
    gameModel.dayCounter = data.dayNumber;
    gameModel.isNight = false;
    gameModel.gamePlayStrategy->alreadyChallenged = false;
    flow.MakeEveryoneHear();
    flow.currentSpeakerId = speaker;
    flow.waitForStartTime = data.startTime;
    Finish();
    if (speaker < 0) return engine::errorLog("Something is Wrong, current soeaker is -1 !!!!!!!");
    SpeakingTurn turn{
        .currentSpeakerId = speaker,
        .nextSpeakerId = FirstOf(data.inQueuePlayerList),
        .time = TimeOfPhase(data.startTime, data.commandTimer),
        .canEmotion = Contains(data.whoCanEmote, me) && Contains(data.whoCanEmote, speaker) && !data.isDefence,
        .canChallenge = Contains(data.whoCanGetChallenge, me) && !data.isCurrentTurnChallenge,
        .isChallenge = data.isCurrentTurnChallenge,
        .isDefence = data.isDefence};
    if (speaker == me) turn.activateTalkAbility = {&flow, &CommandFlow::SetTalkAbilityActive};
    gameModel.myRole->ActivateVoice(turn);
}

template <> void AnnounceChallengeCommand_Photon::Execute() {
    Finish();
    auto* flow = &gameModel.Flow();
    flow->canCurrentSpeakerGiveChallenge = data.canGiveChallenge;
    gameModel.ports.common->AnnounceChallenge(data.ids.Item1, data.ids.Item2 == gameModel.playerController.myId,
                                              {flow, [flow] { return flow->canCurrentSpeakerGiveChallenge; }});
}

template <> void SetChallengeSpeakerCommand_Photon::Execute() {
    Finish();
    gameModel.Flow().SetChallengeSpeakerId(data.ids.Item1);
    gameModel.Flow().canCurrentSpeakerGiveChallenge = false;
    gameModel.ports.common->SetAcceptChallenge(data.ids.Item1);
}

template <> void AnnounceStartVoteCommand_Photon::Execute() {
    const int me = gameModel.playerController.myId;
    gameModel.ports.common->AnnounceStartVote(Contains(data.inGamePlayerIds, me) && me != FirstOf(data.whoCanBeVoted),
                                              Finisher());
}

template <> void WaitForInitialVoteCommand_Photon::Execute() {
    Finish();
    const int me = gameModel.playerController.myId;
    gameModel.Flow().MakeEveryoneDeaf();
    gameModel.Flow().currentSpeakerId = data.toBeVoted;
    gameModel.myRole->WaitForInitialVote({.toBeVoted = data.toBeVoted,
                                          .nextToBeVoted = FirstOf(data.remianToBeVoted),
                                          .canIVote = Contains(data.inGamePlayerIds, me) && me != data.toBeVoted,
                                          .time = {0, TimersConfig::Get().InitialVote()},
                                          .inDefencePlayers = data.inDefensePlayerIds});
}

template <> void AnnounceInitialVoteCommand_Photon::Execute() {
    Finish();
    gameModel.AddVote(data.voteData);
    if (data.voteData.Item1 == 1)
        gameModel.ports.common->UpdateInitialVote(data.voteData.Item2, data.inDefensePlayerIds);
}

template <> void AnnounceInitialVoteResultsCommand_Photon::Execute() {
    gameModel.InitializeFinalVotes(data.inDefensePlayerIds);
    gameModel.playerController.inDefensePlayerIds = data.inDefensePlayerIds;
    gameModel.Flow().MakeEveryoneHear();
    gameModel.ports.common->AnnounceInitialVoteResults(data.inDefensePlayerIds, Finisher());
}

template <> void WaitForFinalVoteCommand_Photon::Execute() {
    const int me = gameModel.playerController.myId;
    const SeatIds& defendants = data.inDefensePlayerIds;
    if (defendants.empty()) engine::errorLog("No one in defense, something is wrong");
    gameModel.Flow().MakeEveryoneDeaf();
    Finish();
    gameModel.myRole->WaitForFinalVote(defendants, Contains(data.inGamePlayerIds, me) && !Contains(defendants, me),
                                       defendants.size() == 1 ? GetDateTimeUtc() : data.startTime);
}

template <> void UpdateFinalVotesCommand_Photon::Execute() {
    Finish();
    gameModel.ports.common->UpdateInitialVote(data.voterId, {});
}

template <> void WaitForMayorActionCommand_Photon::Execute() {
    Finish();
    gameModel.myRole->WaitForMayorAction(data.startTime, data.canMayorAction, {});
}

template <> void AnnounceMayorActionCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    players.mayorRole.mayorAction = data.mayorAction;
    if (auto* mayor = players.GetPlayerById(players.GetRoleId(RoleList::Mayor));
        mayor && data.mayorAction.abilityUsed) {
        mayor->playerRoleModel.abilityUsed = true;
        players.lastExitPlayerId = data.mayorAction.selectedId;
    }
    gameModel.ports.common->AnnounceMayorAction(data.finalVotes, data.mayorAction, Finisher());
}

template <> void AnnounceFinalVoteResultsCommand_Photon::Execute() {
    gameModel.playerController.playersWithEqualVotes = data.exitPlayers;
    if (data.exitPlayers.size() == 1) gameModel.playerController.lastExitPlayerId = data.exitPlayers[0];
    gameModel.ports.common->AnnounceFinalVoteResults(
        {.finalVotes = data.finalVotes, .exitPlayers = data.exitPlayers, .isAfterMayor = !data.canIShowTheResults},
        Finisher());
}

template <> void RandomPlayerExitCommand_Photon::Execute() {
    gameModel.playerController.lastExitPlayerId = data.exitId;
    gameModel.ports.common->RandomExitPlayer(data.exitId, data.equalVotes, Finisher());
}

template <> void WaitForLastMoveSelectCommand_Photon::Execute() {
    Finish();
    gameModel.playerController.ResetSpecialData();
    gameModel.myRole->WaitForLastMoveCommand(data.utc, data.exitPlayerId, data.lastMoves);
}

template <> void AnnounceLastMoveCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    const LastMove card = data.selectorLastMove.Item2;
    if (card == LastMove::Insomnia || card == LastMove::Default) {
        gameModel.dayCounter = data.dayNumber;
        players.inDefensePlayerIds.clear();
    }
    players.lastMoveModel.selectedLastMove = card;
    players.lastMoveModel.RemoveLastMove(card);
    gameModel.ports.common->AnnounceLastMove(data.selectorLastMove, data.dayNumber, Finisher());
}

template <> void WaitForVertigoSelectCommand_Photon::Execute() {
    Finish();
    gameModel.myRole->WaitForCardTarget(LastMove::Vertigo, data.utcNow, data.exitPlayerId);
}

template <> void WaitForGreenPathSelectCommand_Photon::Execute() {
    Finish();
    gameModel.myRole->WaitForCardTarget(LastMove::GreenPath, data.utcNow, data.exitPlayerId);
}

template <> void WaitForRedCarpetSelectCommand_Photon::Execute() {
    Finish();
    gameModel.myRole->WaitForCardTarget(LastMove::RedCarpet, data.spentTime, data.exitPlayerId);
}

template <> void WaitForBeautifulMindSelectCommand_Photon::Execute() {
    Finish();
    gameModel.myRole->WaitForCardTarget(LastMove::BeautifulMind, data.utcNow, data.exitPlayerId);
}

template <> void SetVertigoOnPlayerCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    players.lastMoveModel.vertigoPlayerId = data.vertigoPlayerId;
    players.lastMoveModel.isInVertigo = true;
    players.AddSpectator(kNobody);
    gameModel.ports.common->SetVertigoOnPlayer(data.vertigoPlayerId, Finisher());
}

template <> void AnnounceGreenPathCommand_Photon::Execute() {
    gameModel.playerController.lastMoveModel.greenPathPlayerId = data.greenPathPlayerId;
    gameModel.playerController.lastMoveModel.isInGreenPath = true;
    gameModel.ports.common->AnnounceGreenPath(data.exitPlayerId, data.greenPathPlayerId, Finisher());
}

template <> void AnnounceRedCarpetCommand_Photon::Execute() {
    gameModel.playerController.lastMoveModel.redCarpetPlayerId = data.redCarpetPlayerId;
    gameModel.playerController.lastMoveModel.isInRedCarpet = true;
    gameModel.ports.common->AnnounceRedCarpet(data.exitPlayerId, data.redCarpetPlayerId, Finisher());
}

template <> void AnnounceBeautifulMindCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    if (data.success) {
        players.RemoveFromSpectatorsList(data.exitPlayerId);
        players.lastExitPlayerId = kNobody;
        players.AddToExposedRolePlayers(data.beautifulMindData.Item1);
    }
    gameModel.ports.common->AnnounceBeautifulMind(data.beautifulMindData, data.exitPlayerId, data.success, Finisher());
}

template <> void SetFinalShotCommand_Photon::Execute() {
    gameModel.playerController.lastMoveModel.isInFinalShot = true;
    gameModel.playerController.tempVavuzId = data.exitPlayerId;
    gameModel.ports.common->AnnounceFinalShot(data.exitPlayerId, Finisher());
}

template <> void HandleNightCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    const auto me = std::size_t(players.myId);
    gameModel.isNight = true;
    if (data.resetSpecialData) players.ResetSpecialData();
    Nightfall night{.data = {.inGamePlayerIds = data.inGamePlayerIds,
                             .resetSpecialData = data.resetSpecialData,
                             .exitedPlayer = data.exitedPlayer},
                    .silencedId = players.silencedId,
                    .roleType = me < data.shuffeledCardIds.size() ? data.shuffeledCardIds[me] : RoleList::Default,
                    .amIAlive = Contains(data.inGamePlayerIds, players.myId),
                    .activeVavuzVoice = {&gameModel.Flow(), &CommandFlow::ActivateNightVoice}};
    night.data.dayNumber = data.dayNumber;
    gameModel.ports.common->HandleNight(night, Finisher());
}

/// A seat without an entry only waits.
template <> void WaitForNightActionsCommand_Photon::Execute() {
    auto& players = gameModel.playerController;
    RoleInfo mine;
    for (auto& entry : data.customClass)
        if (entry.MyId == players.myId) mine = entry;
    gameModel.Flow().waitForStartTime = GetDateTimeUtc();
    if (mine.CustomProperty2 == RoleList::TempVavuz) {
        players.tempVavuzId = players.myId;
        players.ConvertPlayerRole(players.myId, RoleList::TempVavuz);
    }
    Finish();
    gameModel.myRole->WaitForNightAction(GetDateTimeUtc(), mine.CanAction,
                                         {mine.CustomProperty1, mine.CustomProperty3});
}

template <> void UpdateNightActionSelectionCommand_Photon::Execute() {
    foundation::LogInfo("Update night action done");
    Finish();
}

template <> void EndOfTheNightCommand_Photon::Execute() {
    gameModel.Flow().ResetVoiceSystemToNormal();
    gameModel.dayAnnouncementData = data.dayAnnouncementData;
    gameModel.gameLogicController.UpdateNightMatchStats(data.nightResults);
    gameModel.playerController.DisableTempVavuz();
    AbilityUse inquiry;
    for (auto& [use, seat] : data.nightResults.abilitySuccess)
        if (use.abilityEffect.abilityType == AbilityType::Inquiry) inquiry = use;
    const bool show = data.shouldShowDetectiveInquiry && gameModel.playerController.GetMyRole() == RoleList::Detective;
    gameModel.ports.common->EndOfTheNight(inquiry, show, Finisher());
}

template <> void DayAnnouncementCommand_Photon::Execute() {
    gameModel.isNight = false;
    gameModel.dayCounter = data.dayNumber;
    gameModel.playerController.silencedId = data.dayAnnouncementData.silencedId;
    gameModel.Flow().MakeEveryoneHear();
    Finish();
}

template <> void ActivateSimVoiceCommand_Photon::Execute() {
    auto& flow = gameModel.Flow();
    const int me = gameModel.playerController.myId;
    flow.MakeEveryoneHear();
    if (data.lastExitedId >= 0) gameModel.ports.common->SetDead(data.lastExitedId, false);
    SpeakingTurn turn{.currentSpeakerId = me,
                      .nextSpeakerId = kSecondAnswer,
                      .time = TimeOfPhase(data.utcNow, data.commandTimer),
                      .isHandshake = true,
                      .isEqualHandshake = data.equalHandshake,
                      .remainSpeakers = data.remainingSpeakers};
    if (Contains(data.remainingSpeakers, me)) turn.activateTalkAbility = {&flow, &CommandFlow::SetTalkAbilityActive};
    gameModel.ports.common->ActivateVoice(turn, {this, [this](bool) {
                                                     gameModel.Flow().SetTalkAbilityActive(false);
                                                     Finish();
                                                 }});
}

template <> void WaitForHandshakeCommand_Photon::Execute() {
    Finish();
    gameModel.Flow().MakeEveryoneDeaf();
    gameModel.myRole->WaitForHandshake(data.utcNow, data.inGames, data.voterId);
}

template <> void AnnounceHandshakeSelectCommand_Photon::Execute() {
    gameModel.ports.common->AnnounceHandshakeSelect(data.selectorSelected, Finisher());
}

template <> void AnnounceHandshakeResultCommand_Photon::Execute() {
    gameModel.Flow().MakeEveryoneDeaf();
    gameModel.ports.common->AnnounceHandshakeResult(data.alonePlayer, data.isLoopResult,
                                                    gameModel.playerController.GetRole(data.alonePlayer), Finisher());
}

template <> void FinishGameCommand_Photon::Execute() {
    MatchEnd end{.isVavuzWon = data.isVavuzWon};
    for (auto& player : gameModel.playerController.players)
        end.roles.push_back(player.playerRoleModel.DealtRole());
    gameModel.matchStatsData = data.matchStatsData;
    gameModel.ports.common->FinishGame(end, Finisher());
}

}  // namespace hosted

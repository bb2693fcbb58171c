// Speeches, votes and last moves.
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/match_settings.h"
#include "hosted/timers_config.h"

namespace hosted {

namespace {

/// The game master's client follows the speaker.
void FollowTurnAsGod(GameModel& model, int speaker) {
    model.playerController.SetGodTargetId(speaker);
    model.Screen().RefreshGodTargets();
    model.Screen().BeginGodTurn(speaker);
}

void ShowChallengeRequest(GameModel& model, IntPair getterGiver) {
    auto* flow = &model.Flow();
    model.ports.common->AnnounceChallenge(getterGiver.Item1, getterGiver.Item2 == model.playerController.myId,
                                          {flow, [flow] { return flow->canCurrentSpeakerGiveChallenge; }});
}

void WaitForCardTarget(BasicCommand& command, GameModel& model, DateTime since) {
    command.Finish();
    model.Flow().OpenWait(OpCode(command.GetOpCode()), since);
    command.AskSeat();
}

/// Who has raised a hand against the candidate.
SeatIds HandsAgainst(const GameModel& model, int candidate) {
    SeatIds hands;
    const auto row = model.initialVotes.find(candidate);
    for (int seat = 0; row != model.initialVotes.end() && seat < int(row->second.size()); ++seat)
        if (row->second[std::size_t(seat)] == 1) hands.push_back(seat);
    return hands;
}

}  // namespace

// Speaking

template <> void ActivateVoiceCommand::Execute() {
    auto& players = gameModel.playerController;
    auto& flow = gameModel.Flow();
    const int speaker = data.currentSpeakerId;
    gameModel.isNight = false;
    gameModel.initialVotes.clear();
    gameModel.gamePlayStrategy->alreadyChallenged = false;
    if (data.isChallenge) players.GetPlayerById(speaker)->canChallenge = false;
    if (speaker == players.godId) ++players.godRole.challengeLimit;
    players.InQueuePlayerList = data.remianSpeakers;

    flow.MakeEveryoneHear();
    flow.currentSpeakerId = speaker;
    flow.hasFirstSpoken = true;
    flow.onCompleteVoiceId = data.onCompleteVoiceId;
    if (speaker != players.godId || speaker == kNobody) flow.SetChallengeSpeakerId(kNobody);  // he may speak before it
    flow.challengeRequests.clear();
    flow.canCurrentSpeakerGiveChallenge = !data.isChallenge;
    if (!data.isDefence) flow.firstSpeakerId = data.firstSpeakerId;
    flow.OpenWait(OpCode::ActivateVoice, data.utcNow);
    const bool isLast = players.QueueWithoutLeadingOfflines(data.remianSpeakers).empty();
    gameModel.SetState(!data.isDefence ? GameStates::DaySpeaking
                       : isLast        ? GameStates::FinalVote
                                       : GameStates::DefenseSpeaking);
    Finish();
    if (speaker != players.myId) flow.SetTalkAbilityActive(false);
    AskSeat();
    if (players.AmIGod())
        FollowTurnAsGod(gameModel, speaker);
    else
        gameModel.Screen().RefreshGodTargets();
}

void Ask(GameModel& model, const ActivateVoiceCommandData& data) {
    const auto& players = model.playerController;
    auto& flow = model.Flow();
    const bool canEmotion = players.GetMe() && !players.GetMe()->isSpectator && !data.isDefence;
    SpeakingTurn turn{.currentSpeakerId = data.currentSpeakerId,
                      .nextSpeakerId = FirstOf(data.remianSpeakers),
                      .time = TimeOfPhase(
                          data.utcNow, TimersConfig::Get().Turn(model.speakingTimes, data.isChallenge, data.isDefence)),
                      .canEmotion = canEmotion,
                      .canChallenge = canEmotion && !data.isChallenge && players.CanGetChallenge(players.myId),
                      .isChallenge = data.isChallenge,
                      .isDefence = data.isDefence};
    if (data.currentSpeakerId == players.myId) turn.activateTalkAbility = {&flow, &CommandFlow::SetTalkAbilityActive};
    model.myRole->ActivateVoice(turn);
    for (int seat : flow.challengeRequests)
        ShowChallengeRequest(model, {seat, data.currentSpeakerId});
    if (flow.challengeSpeakerId != kNobody) model.ports.common->SetAcceptChallenge(flow.challengeSpeakerId);
}

template <> void AnnounceChallengeCommand::Execute() {
    Finish();
    auto& requests = gameModel.Flow().challengeRequests;
    if (!Contains(requests, data.getterGiverIds.Item1)) requests.push_back(data.getterGiverIds.Item1);
    ShowChallengeRequest(gameModel, data.getterGiverIds);
}

template <> void SetChallengeSpeakerCommand::Execute() {
    Finish();
    gameModel.Flow().SetChallengeSpeakerId(data.getterGiverIds.Item1);
    gameModel.Flow().challengeRequests.clear();
    gameModel.Flow().canCurrentSpeakerGiveChallenge = false;
    gameModel.ports.common->SetAcceptChallenge(data.getterGiverIds.Item1);
}

template <> void SendReactCommand::Execute() {
    Finish();
    if (data.ids.Item1 == gameModel.Flow().currentSpeakerId || IsSticker(data.react))
        gameModel.ports.common->UpdateReacts(data.react, data.ids.Item2);
}

template <> void AnnounceSendEmoteCommand::Execute() {
    gameModel.playerController.SetLastEmoteForPlayer(data.emote.GetterId, data.emote.EmoteName);
    gameModel.ports.common->AnnounceSendEmote(data.emote);
    Finish();
}

// Votes

template <> void AnnounceStartVoteCommand::Execute() {
    auto& players = gameModel.playerController;
    const int first = FirstOf(data.whoCanBeVoted);
    gameModel.Screen().SetGodPanel("GodPanel");
    gameModel.SetState(GameStates::InitialVote);
    gameModel.initialVotes.clear();
    gameModel.Flow().firstSpeakerId = first;
    gameModel.Flow().SetTalkAbilityActive(false);
    players.inDefensePlayerIds.clear();
    players.InQueuePlayerList = data.whoCanBeVoted;
    gameModel.ports.common->AnnounceStartVote(players.IsAlive(players.myId) && players.myId != first, Finisher());
}

template <> void WaitForInitialVoteCommand::Execute() {
    Finish();
    auto& players = gameModel.playerController;
    auto& flow = gameModel.Flow();
    gameModel.Screen().SetGodPanel("GodPanel");
    flow.MakeEveryoneDeaf();
    flow.currentSpeakerId = data.toBeVoted;
    players.InQueuePlayerList = data.remianToBeVoted;
    flow.OpenWait(OpCode::WaitForInitialVote, data.utcNow);
    AskSeat();
}

void Ask(GameModel& model, const WaitForInitialVoteCommandData& data) {
    const auto& players = model.playerController;
    const int me = players.myId;
    const SeatIds hands = HandsAgainst(model, data.toBeVoted);
    const SeatIds defendants = model.gameLogicController.CalculateInitialVotes();
    model.myRole->WaitForInitialVote({.toBeVoted = data.toBeVoted,
                                      .nextToBeVoted = FirstOf(data.remianToBeVoted),
                                      .canIVote = players.HasVote(me) && me != data.toBeVoted && !Contains(hands, me),
                                      .time = TimeOfPhase(data.utcNow, TimersConfig::Get().InitialVote()),
                                      .inDefencePlayers = defendants});
    for (int voter : hands)
        model.ports.common->UpdateInitialVote(voter, defendants);
}

template <> void UpdateInitialVotesCommand::Execute() {
    Finish();
    const IntTriple& vote = data.voteOfPlayerToPlayer;
    gameModel.AddVote(vote);
    if (vote.Item1 == 1)
        gameModel.ports.common->UpdateInitialVote(vote.Item2, gameModel.gameLogicController.CalculateInitialVotes());
}

template <> void AnnounceInitialVoteResultsCommand::Execute() {
    auto& flow = gameModel.Flow();
    gameModel.SetState(data.canDefense.empty() ? GameStates::FinalVote : GameStates::DefenseSpeaking);
    gameModel.InitializeFinalVotes(data.inDefencePlayerIds);
    gameModel.playerController.inDefensePlayerIds = data.inDefencePlayerIds;
    gameModel.playerController.InQueuePlayerList = data.canDefense;
    flow.firstSpeakerId = FirstOf(data.canDefense);
    flow.hasFirstSpoken = false;
    flow.MakeEveryoneHear();
    gameModel.ports.common->AnnounceInitialVoteResults(data.inDefencePlayerIds, Finisher());
}

template <> void WaitForFinalVoteCommand::Execute() {
    Finish();
    gameModel.Screen().SetGodPanel("GodPanel");
    gameModel.SetState(GameStates::FinalVote);
    gameModel.Flow().MakeEveryoneDeaf();
    gameModel.Flow().SetTalkAbilityActive(false);
    gameModel.Flow().OpenWait(OpCode::WaitForFinalVote, data.utcNow);
    AskSeat();
}

/// With one defendant the hands are seen.
void Ask(GameModel& model, const WaitForFinalVoteCommandData& data) {
    const auto& players = model.playerController;
    SeatIds hands;
    if (data.inDefensePlayers.size() == 1)
        if (const auto votes = model.finalVotes.find(data.inDefensePlayers[0]); votes != model.finalVotes.end())
            hands = votes->second;
    const bool canIVote = players.CanIVote() && players.HasVote(players.myId) && !Contains(hands, players.myId);
    model.myRole->WaitForFinalVote(data.inDefensePlayers, canIVote, data.utcNow);
    for (int voter : hands)
        model.ports.common->UpdateInitialVote(voter, {});
}

template <> void UpdateFinalVotesCommand::Execute() {
    gameModel.AddVote(data.voteData);
    Finish();
    if (gameModel.playerController.inDefensePlayerIds.size() == 1 && data.voteData.Item2 != kNobody)
        gameModel.ports.common->UpdateInitialVote(data.voteData.Item1, {});
}

template <> void WaitForMayorActionCommand::Execute() {
    gameModel.SetState(GameStates::MayorAction);
    gameModel.playerController.mayorRole = {};
    gameModel.Flow().OpenWait(OpCode::WaitForMayorAction, data.utcNow);
    Ask(gameModel, data, Finisher());
}

void Ask(GameModel& model, const WaitForMayorActionCommandData& data, engine::Callback<void()> finish) {
    model.myRole->WaitForMayorAction(data.utcNow, model.gameLogicController.CanMayorAct(), std::move(finish));
}

template <> void AnnounceMayorActionCommand::Execute() {
    auto& players = gameModel.playerController;
    players.mayorRole.mayorAction = data.mayorAction;
    if (auto* mayor = players.GetPlayerById(players.GetRoleId(RoleList::Mayor));
        mayor && data.mayorAction.abilityUsed) {
        gameModel.gameLogicController.UpdateMayorStats(data.mayorAction, data.inDefensePlayerIds);
        mayor->playerRoleModel.abilityUsed = true;
        players.lastExitPlayerId = data.mayorAction.selectedId;
    }
    gameModel.ports.common->AnnounceMayorAction(data.finalVotes, data.mayorAction, Finisher());
}

template <> void AnnounceFinalVoteResultsCommand::Execute() {
    gameModel.Screen().SetGodPanel("GodPanel");
    gameModel.playerController.playersWithEqualVotes = data.exitPlayers;
    if (data.exitPlayers.size() == 1) gameModel.playerController.lastExitPlayerId = data.exitPlayers[0];
    gameModel.ports.common->AnnounceFinalVoteResults(data, Finisher());
}

template <> void RandomPlayerExitCommand::Execute() {
    gameModel.playerController.lastExitPlayerId = data.exitId;
    gameModel.ports.common->RandomExitPlayer(data.exitId, data.equalVotes, Finisher());
}

// Last moves

template <> void WaitForLastMoveSelectCommand::Execute() {
    Finish();
    auto& players = gameModel.playerController;
    gameModel.SetState(GameStates::LastMoveSelection);
    players.ResetSpecialData();
    gameModel.Flow().OpenWait(OpCode::WaitForLastMoveSelect, data.utc);
    if (players.lastMoveModel.availableLastMoves.empty()) players.AddSpectator(kNobody);
    AskSeat();
}

void Ask(GameModel& model, const WaitForLastMoveSelectCommandData& data) {
    model.myRole->WaitForLastMoveCommand(data.utc, data.exitPlayerId,
                                         model.playerController.lastMoveModel.availableLastMoves);
}

template <> void AnnounceLastMoveCommand::Execute() {
    auto& players = gameModel.playerController;
    const auto [leaver, card] = data.selectorLastMove;
    const bool skipsNight = card == LastMove::Insomnia || card == LastMove::Default;
    if (skipsNight) {
        players.AddSpectator(leaver);
        gameModel.GoToNextDay();
    }
    players.lastMoveModel.selectedLastMove = card;
    players.lastMoveModel.isInInsomnia = skipsNight;
    players.lastMoveModel.RemoveLastMove(card);
    gameModel.ports.common->AnnounceLastMove(data.selectorLastMove, gameModel.dayCounter, Finisher());
}

template <> void WaitForVertigoSelectCommand::Execute() { WaitForCardTarget(*this, gameModel, data.utcNow); }

void Ask(GameModel& model, const WaitForVertigoSelectCommandData& data) {
    model.myRole->WaitForCardTarget(LastMove::Vertigo, data.utcNow, data.exitPlayerId);
}

template <> void WaitForGreenPathSelectCommand::Execute() { WaitForCardTarget(*this, gameModel, data.utcNow); }

void Ask(GameModel& model, const WaitForGreenPathSelectCommandData& data) {
    model.myRole->WaitForCardTarget(LastMove::GreenPath, data.utcNow, data.exitPlayerId);
}

template <> void WaitForRedCarpetSelectCommand::Execute() { WaitForCardTarget(*this, gameModel, data.spentTime); }

void Ask(GameModel& model, const WaitForRedCarpetSelectCommandData& data) {
    model.myRole->WaitForCardTarget(LastMove::RedCarpet, data.spentTime, data.exitPlayerId);
}

template <> void WaitForBeautifulMindSelectCommand::Execute() { WaitForCardTarget(*this, gameModel, data.utcNow); }

void Ask(GameModel& model, const WaitForBeautifulMindSelectCommandData& data) {
    model.myRole->WaitForCardTarget(LastMove::BeautifulMind, data.utcNow, data.exitPlayerId);
}

template <> void SetVertigoOnPlayerCommand::Execute() {
    auto& players = gameModel.playerController;
    players.lastMoveModel.vertigoPlayerId = data.vertigoPlayerId;
    players.lastMoveModel.isInVertigo = true;
    players.AddSpectator(kNobody);
    gameModel.ports.common->SetVertigoOnPlayer(data.vertigoPlayerId, Finisher());
}

template <> void AnnounceGreenPathCommand::Execute() {
    auto& players = gameModel.playerController;
    players.lastMoveModel.greenPathPlayerId = data.greenPathPlayerId;
    players.lastMoveModel.isInGreenPath = true;
    players.AddSpectator(kNobody);
    gameModel.ports.common->AnnounceGreenPath(data.exitPlayerId, data.greenPathPlayerId, Finisher());
}

template <> void AnnounceRedCarpetCommand::Execute() {
    auto& players = gameModel.playerController;
    players.lastMoveModel.redCarpetPlayerId = data.redCarpetPlayerId;
    players.lastMoveModel.isInRedCarpet = true;
    players.AddSpectator(kNobody);
    gameModel.ports.common->AnnounceRedCarpet(data.exitPlayerId, data.redCarpetPlayerId, Finisher());
}

template <> void AnnounceBeautifulMindCommand::Execute() {
    auto& players = gameModel.playerController;
    if (data.success) {
        gameModel.gameLogicController.UpdateBeautifulMindState(data.exitPlayerId);
        players.RemoveFromSpectatorsList(data.exitPlayerId);
        players.lastExitPlayerId = kNobody;
        players.AddToExposedRolePlayers(data.beautifulMindData.Item1);
        if (gameModel.isLocalPlayer) UpdateUnreportableRoles(players.exposedRolePlayers);
    } else {
        players.AddSpectator(kNobody);
    }
    gameModel.ports.common->AnnounceBeautifulMind(data.beautifulMindData, data.exitPlayerId, data.success, Finisher());
}

template <> void SetFinalShotCommand::Execute() {
    gameModel.playerController.lastMoveModel.isInFinalShot = true;
    gameModel.playerController.tempVavuzId = data.exitPlayerId;
    gameModel.ports.common->AnnounceFinalShot(data.exitPlayerId, Finisher());
}

}  // namespace hosted

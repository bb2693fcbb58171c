#include "hosted/rules/command_flow.h"

#include "foundation/util/utility.h"
#include "hosted/commands/core/command_table.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/match_settings.h"

namespace hosted {

using foundation::Utility::GetDateTimeUtc;
using foundation::Utility::SelectRandomFromList;
using foundation::Utility::Shuffle;

namespace {

constexpr std::size_t kPlayersWhoShakeHands = 3;
constexpr int kHandshakeCycles = 3;

SeatIds Rest(const SeatIds& queue) { return {queue.begin() + 1, queue.end()}; }

}  // namespace

template <class Data> void CommandFlow::Broadcast(Data data) {
    auto& strategy = *model_.gamePlayStrategy;
    if (!strategy.AmIHost()) return;
    if (IsPhaseCommand(Data::kOpCode)) {
        if (finishSent_ || model_.isFinished) return;
        ++progress;
        waitClosed_ = true;
        strategy.SetOnTimeoutAction(OpCode::Default);
    }
    const auto command = model_.Build(std::move(data));
    ++sent_;
    onTheirWay.push_back({int(Data::kOpCode), command->ToString()});
    dealer_.SendCommandToAllUsers(*command);
}

void CommandFlow::OpenWait(OpCode wait, DateTime since) {
    openWait = wait;
    waitForStartTime = since;
    mutedIds.clear();
    waitClosed_ = false;
    acceptedChallenger_ = kNobody;
    model_.gamePlayStrategy->SetOnTimeoutAction(wait);
}

/// What was sent before it has been lost.
void CommandFlow::NoteEcho(const std::string& text) {
    const auto sent = std::ranges::find(onTheirWay, text, &Sent::text);
    if (sent != onTheirWay.end()) onTheirWay.erase(onTheirWay.begin(), sent + 1);
}

void CommandFlow::ForgetUnsent() {
    onTheirWay.clear();
    waitClosed_ = finishSent_ = false;
    acceptedChallenger_ = kNobody;
}

// The start and the end

void CommandFlow::SetupGame() {
    const MatchSetup& setup = model_.setup;
    if (model_.joinedInProgress || !Players().players.empty() || waitClosed_) return;
    Broadcast(SetupGameCommandData{.users = setup.users,
                                   .playersData = setup.players,
                                   .roomId = setup.roomId,
                                   .godId = setup.godUuid,
                                   .scenario = setup.scenario,
                                   .speakingTimes = setup.speakingTimes});
}

void CommandFlow::StartGame() {
    using enum LastMove;
    auto roles = Shuffle(GameConfig::GetSuitableRoles(model_.playerCount, model_.setup.scenario));
    Broadcast(StartGameCommandData{
        .playerRoles = std::move(roles),
        .whoCanSpeak = Logic().Round(),
        .shuffledLastMoves = Shuffle(std::vector{Vertigo, GreenPath, RedCarpet, BeautifulMind, FinalShot, Insomnia})});
}

void CommandFlow::SendGameDataToRejoinedUser(int rejoinedUserId) {
    SendGameDataCommandData data{
        .gameData = model_.GetGameData(), .voiceChatRoomId = model_.setup.roomId, .rejoinedUserId = rejoinedUserId};
    dealer_.SendCommandToUser(*model_.Build(std::move(data)), {rejoinedUserId});
}

void CommandFlow::CheckEndGame(bool isNight) {
    if (FinishIfDecided()) return;
    SeatIds living = Logic().Round();
    if (living.size() == kPlayersWhoShakeHands) return ActivateSimVoice(false);
    if (!isNight) return CheckDayVoiceChat();
    std::ranges::sort(living);
    Broadcast(HandleNightCommandData{.inGamePlayerIds = living,
                                     .maxNightActionCount = Logic().GetNightActivePlayerCount(),
                                     .resetSpecialData = Players().lastMoveModel.selectedLastMove == LastMove::Default,
                                     .exitedPlayer = Players().lastExitPlayerId});
}

bool CommandFlow::FinishIfDecided() {
    if (finishSent_ || model_.isFinished) return true;
    if (!model_.gamePlayStrategy->AmIHost() || !Logic().CheckGameFinished()) return false;
    FinishMatch();
    return true;
}

void CommandFlow::FinishMatch() {
    if (Players().godId == kNobody)
        Broadcast(
            FinishGameCommandData{.isVavuzWon = model_.IsVavuzWon, .matchStatsData = Logic().GenerateMatchStats()});
    else
        Broadcast(FinishGodModeGameCommandData{.isVavuzWon = model_.IsVavuzWon,
                                               .matchStatsData = Logic().GenerateMatchStats()});
    finishSent_ = true;
}

void CommandFlow::CheckCancelMatch() {
    const int threshold = CancelVotesNeeded();
    if (threshold > 0 && int(Players().cancelMatchReportsData.size()) >= threshold) FinishMatch();
}

// Speaking

void CommandFlow::CheckDayVoiceChat() {
    if (FinishIfDecided()) return;  // the game master may have removed a player
    SeatIds queue = hasFirstSpoken ? Players().InQueuePlayerList : Without(Logic().Round(), Players().silencedId);
    int challenger = hasFirstSpoken ? challengeSpeakerId : kNobody;
    if (challenger == kNobody && acceptedChallenger_ != kNobody) {
        challenger = acceptedChallenger_;
        queue.insert(queue.begin(), challenger);
    }
    acceptedChallenger_ = kNobody;
    queue = Players().QueueWithoutLeadingOfflines(queue);
    if (!queue.empty())
        ActivateVoice(queue, false, challenger);
    else if (Logic().Round().size() == kPlayersWhoShakeHands)
        ActivateSimVoice(false);
    else
        Broadcast(AnnounceStartVoteCommandData{.whoCanBeVoted = Logic().WhoCanBeVoted()});
}

void CommandFlow::ActivateVoice(SeatIds queue, bool isDefence, int challenger) {
    Broadcast(ActivateVoiceCommandData{.currentSpeakerId = queue[0],
                                       .remianSpeakers = Rest(queue),
                                       .isDefence = isDefence,
                                       .utcNow = GetDateTimeUtc(),
                                       .onCompleteVoiceId = isDefence,
                                       .isChallenge = queue[0] == challenger,
                                       .firstSpeakerId = hasFirstSpoken ? firstSpeakerId : queue[0]});
}

void CommandFlow::OnCompleteVoice() {
    if (onCompleteVoiceId == 0)
        CheckDayVoiceChat();
    else
        DefenseVoiceChat();
}

void CommandFlow::EndTurn(EndOfTurn turn) {
    if (Takes(OpCode::ActivateVoice) && turn.Item2 == currentSpeakerId) OnCompleteVoice();
}

bool CommandFlow::MayChallenge(IntPair getterGiver) const {
    const auto [getter, giver] = getterGiver;
    return Takes(OpCode::ActivateVoice) && onCompleteVoiceId == 0 && giver == currentSpeakerId && getter != giver &&
           Players().IsAlive(giver) && canCurrentSpeakerGiveChallenge && acceptedChallenger_ == kNobody &&
           Players().CanGetChallenge(getter);
}

void CommandFlow::AnnounceChallenge(IntPair getterGiver) {
    if (MayChallenge(getterGiver)) Broadcast(AnnounceChallengeCommandData{.getterGiverIds = getterGiver});
}

void CommandFlow::SetupChallengeVoice(IntPair getterGiver) {
    if (!MayChallenge(getterGiver)) return;
    acceptedChallenger_ = getterGiver.Item1;
    Broadcast(SetChallengeSpeakerCommandData{.getterGiverIds = getterGiver});
}

void CommandFlow::SetChallengeSpeakerId(int id) {
    challengeSpeakerId = id;
    acceptedChallenger_ = kNobody;
    if (id != kNobody) Players().InQueuePlayerList.insert(Players().InQueuePlayerList.begin(), id);
}

bool CommandFlow::IsSpeaking(int seat) const {
    if (openWait == OpCode::ActivateSimVoice) return Contains(Players().InQueuePlayerList, seat);
    return openWait == OpCode::ActivateVoice && seat == currentSpeakerId;
}

void CommandFlow::AnnounceSendEmote(const SendEmoteMessageData& emote) {
    const AnnounceSendEmoteCommandData data{.emote = emote};
    if (Takes(OpCode::ActivateVoice) && model_.State() == GameStates::DaySpeaking && data.Fits(Players().Shape()) &&
        emotes_.Take(emote.SenderId, engine::Loop::Get().real.now))
        Broadcast(data);
}

// Votes

void CommandFlow::WaitForInitialVote() {
    const SeatIds& queue = Players().InQueuePlayerList;
    if (!queue.empty())
        return Broadcast(WaitForInitialVoteCommandData{
            .toBeVoted = queue[0], .remianToBeVoted = Rest(queue), .utcNow = GetDateTimeUtc()});
    AfterEchoes([](CommandFlow& flow) {
        const SeatIds defendants = flow.Logic().CalculateInitialVotes();
        flow.Broadcast(AnnounceInitialVoteResultsCommandData{
            .playersAndVotes = flow.model_.initialVotes, .inDefencePlayerIds = defendants, .canDefense = defendants});
    });
}

void CommandFlow::UpdateInitialVotes(IntTriple vote) {
    const auto [value, voter, candidate] = vote;
    if (Takes(OpCode::WaitForInitialVote) && candidate == currentSpeakerId && voter != candidate &&
        Players().HasVote(voter))
        Broadcast(UpdateInitialVotesCommandData{.voteOfPlayerToPlayer = {value == 1, voter, candidate},
                                                .inDefencePlayers = Logic().CalculateInitialVotes()});
}

void CommandFlow::DefenseVoiceChat() {
    if (FinishIfDecided()) return;
    if (Players().inDefensePlayerIds.empty()) return CheckEndGame(true);
    const SeatIds queue = Players().QueueWithoutLeadingOfflines(Players().InQueuePlayerList);
    if (!queue.empty()) return ActivateVoice(queue, true, kNobody);
    if (!Players().InQueuePlayerList.empty() || model_.State() != GameStates::FinalVote)
        Broadcast(ChangeGameStateCommandData{.nextGameState = GameStates::FinalVote});
    Broadcast(
        WaitForFinalVoteCommandData{.inDefensePlayers = Players().inDefensePlayerIds, .utcNow = GetDateTimeUtc()});
}

void CommandFlow::UpdateFinalVotes(IntPair vote) {
    const auto [voter, target] = vote;
    const SeatIds& defendants = Players().inDefensePlayerIds;
    if (Takes(OpCode::WaitForFinalVote) && Players().HasVote(voter) && !Contains(defendants, voter) &&
        (target == kNobody || Contains(defendants, target)))
        Broadcast(UpdateFinalVotesCommandData{.voteData = vote});
}

/// A mayor who is out is waited for all the same, or everybody would know.
void CommandFlow::FindAfterFinishVotingState() {
    const PlayerModel* mayor = Players().GetPlayerById(Players().GetRoleId(RoleList::Mayor));
    if (mayor && !mayor->playerRoleModel.abilityUsed)
        return Broadcast(WaitForMayorActionCommandData{.mayorId = mayor->GetId(), .utcNow = GetDateTimeUtc()});
    AfterEchoes([](CommandFlow& flow) { flow.AnnounceFinalVoteResults(false); });
}

void CommandFlow::AnnounceMayorAction(MayorAction action) {
    const SeatIds& defendants = Players().inDefensePlayerIds;
    if (Takes(OpCode::WaitForMayorAction) && Logic().CanMayorAct() &&
        (action.selectedId == kNobody || Contains(defendants, action.selectedId)))
        Broadcast(AnnounceMayorActionCommandData{
            .finalVotes = model_.finalVotes, .inDefensePlayerIds = defendants, .mayorAction = action});
}

void CommandFlow::CheckMayorDecision() {
    const auto decision = Players().mayorRole.mayorAction;
    if (!decision)
        Broadcast(AnnounceMayorActionCommandData{.finalVotes = model_.finalVotes,
                                                 .inDefensePlayerIds = Players().inDefensePlayerIds});
    else if (!decision->abilityUsed)
        AnnounceFinalVoteResults(true);
    else if (decision->selectedId == kNobody)
        CheckEndGame(true);
    else
        WaitForLastMoveSelect();
}

void CommandFlow::AnnounceFinalVoteResults(bool isAfterMayor) {
    Broadcast(AnnounceFinalVoteResultsCommandData{
        .finalVotes = model_.finalVotes, .exitPlayers = Logic().CalculateFinalVotes(), .isAfterMayor = isAfterMayor});
}

void CommandFlow::CheckEqualVoting() {
    const SeatIds& first = Players().playersWithEqualVotes;
    if (first.empty())
        CheckEndGame(true);
    else if (first.size() == 1)
        WaitForLastMoveSelect();
    else
        Broadcast(RandomPlayerExitCommandData{.exitId = SelectRandomFromList(first), .equalVotes = first});
}

// Last moves

void CommandFlow::WaitForLastMoveSelect() {
    Broadcast(WaitForLastMoveSelectCommandData{.exitPlayerId = Players().lastExitPlayerId, .utc = GetDateTimeUtc()});
}

void CommandFlow::AnnounceLastMove(Pair<int, LastMove> pick) {
    if (Takes(OpCode::WaitForLastMoveSelect) && pick.Item1 == Players().lastExitPlayerId &&
        Contains(Players().lastMoveModel.availableLastMoves, pick.Item2))
        Broadcast(AnnounceLastMoveCommandData{.selectorLastMove = pick});
}

void CommandFlow::CheckSelectedLastMove() {
    const int leaver = Players().lastExitPlayerId;
    const DateTime now = GetDateTimeUtc();
    switch (Players().lastMoveModel.selectedLastMove) {
    case LastMove::Vertigo: return Broadcast(WaitForVertigoSelectCommandData{.exitPlayerId = leaver, .utcNow = now});
    case LastMove::GreenPath:
        return Broadcast(WaitForGreenPathSelectCommandData{.exitPlayerId = leaver, .utcNow = now});
    case LastMove::RedCarpet:
        return Broadcast(WaitForRedCarpetSelectCommandData{.exitPlayerId = leaver, .spentTime = now});
    case LastMove::FinalShot: return Broadcast(SetFinalShotCommandData{.exitPlayerId = leaver});
    case LastMove::Insomnia: return CheckEndGame(false);
    case LastMove::BeautifulMind:
        if (leaver == Players().silencedId) return CheckEndGame(true);
        return Broadcast(WaitForBeautifulMindSelectCommandData{.exitPlayerId = leaver, .utcNow = now});
    default: return CheckEndGame(true);
    }
}

bool CommandFlow::TakesCardTarget(OpCode wait, int seat) const {
    return Takes(wait) && (seat == kNobody || Contains(Logic().Round(), seat));
}

void CommandFlow::SetVertigoOnPlayer(int seat) {
    if (TakesCardTarget(OpCode::WaitForVertigoSelect, seat))
        Broadcast(SetVertigoOnPlayerCommandData{.vertigoPlayerId = seat, .exitPlayerId = Players().lastExitPlayerId});
}

void CommandFlow::AnnounceGreenPath(int seat) {
    if (TakesCardTarget(OpCode::WaitForGreenPathSelect, seat))
        Broadcast(AnnounceGreenPathCommandData{.greenPathPlayerId = seat, .exitPlayerId = Players().lastExitPlayerId});
}

void CommandFlow::AnnounceRedCarpet(int seat) {
    if (TakesCardTarget(OpCode::WaitForRedCarpetSelect, seat))
        Broadcast(AnnounceRedCarpetCommandData{.redCarpetPlayerId = seat, .exitPlayerId = Players().lastExitPlayerId});
}

void CommandFlow::AnnounceBeautifulMind(Pair<int, RoleList> guess) {
    if (TakesCardTarget(OpCode::WaitForBeautifulMindSelect, guess.Item1))
        Broadcast(AnnounceBeautifulMindCommandData{.beautifulMindData = guess,
                                                   .success = Logic().AssertBeautifulMind(guess),
                                                   .exitPlayerId = Players().lastExitPlayerId});
}

// The night

void CommandFlow::WaitForNightActions() {
    Broadcast(
        WaitForNightActionsCommandData{.inGamePlayerIds = Players().GetInGamePlayerIds(), .utcNow = GetDateTimeUtc()});
}

void CommandFlow::UpdateNightActionSelection(MessageOpcodes kind, RoleActionsData action) {
    auto allows = [&](auto& choice) { return choice.kind == kind && Contains(choice.targets, action.selectedId); };
    if (!Takes(OpCode::WaitForNightActions) || !std::ranges::any_of(Logic().NightChoices(action.selectorId), allows))
        return;
    action.role = Players().GetRole(action.selectorId);
    if (action.role != RoleList::Godfather) action.selectedRole = RoleList::Default;
    Broadcast(UpdateNightActionSelectionCommandData{.roleActionsData = action, .startTime = waitForStartTime});
}

void CommandFlow::CheckEndOfTheNight() {
    AfterEchoes([](CommandFlow& flow) { flow.Broadcast(flow.Logic().HandleNightCalculations()); });
}

void CommandFlow::HandleDayAnnouncement() {
    Broadcast(
        DayAnnouncementCommandData{.dayAnnouncementData = model_.dayAnnouncementData,
                                   .deadOfflines = Players().GetOfflineDead(),
                                   .remianSpeakers = match::rules::Round(Logic().Seats(), model_.dayCounter + 1)});
}

void CommandFlow::AfterEchoes(void (*step)(CommandFlow&)) {
    waitClosed_ = true;
    const Done take{this, [this, step, then = ++progress] {
                        if (progress == then) step(*this);
                    }};
    // Whatever is sent from now on, such as emotes, changes no answer.
    const engine::Callback<bool()> areBack{this,
                                           [this, last = sent_] { return sent_ - std::ssize(onTheirWay) >= last; }};
    model_.commandInvoker->AddToPendingCommandList(take, areBack);
}

// The last three

void CommandFlow::ActivateSimVoice(bool equalHandshake) {
    Broadcast(ActivateSimVoiceCommandData{
        .remianSpeakers = Logic().Round(), .utcNow = GetDateTimeUtc(), .equalHandshake = equalHandshake});
}

void CommandFlow::StartHandleHandshakeVote() {
    if (FinishIfDecided()) return;
    std::map<int, int> tally;
    for (int seat : Logic().Round())
        tally[seat] = 0;
    WaitForHandshake(Logic().Round(), tally, startedHandshakes + 1);
}

void CommandFlow::WaitForHandshake(SeatIds voters, std::map<int, int> tally, int cycle) {
    Broadcast(WaitForHandshakeCommandData{.voterId = voters[0],
                                          .remainPlayers = Rest(voters),
                                          .inGames = Without(Logic().Round(), voters[0]),
                                          .playerVotes = std::move(tally),
                                          .startedHandshakes = cycle,
                                          .utcNow = GetDateTimeUtc()});
}

void CommandFlow::AnnounceHandshakeSelect(IntPair choice) {
    if (Takes(OpCode::WaitForHandshake) && choice.Item1 == handshakeSelectState.Item1 &&
        Contains(handshakeSelectState.Item2, choice.Item2))
        Broadcast(
            AnnounceHandshakeSelectCommandData{.selectorSelected = choice, .startedHandshakes = startedHandshakes});
}

void CommandFlow::SelectHandshakeRandom() {
    AnnounceHandshakeSelect({handshakeSelectState.Item1, SelectRandomFromList(handshakeSelectState.Item2)});
}

void CommandFlow::CheckHandshakeState() {
    const auto& tally = Players().handshakePlayerVotes;
    if (!Players().InQueuePlayerList.empty())
        return WaitForHandshake(Players().InQueuePlayerList, tally, startedHandshakes);
    for (auto [seat, hands] : tally)
        if (hands == 0) return Broadcast(AnnounceHandshakeResultCommandData{.alonePlayer = seat});
    if (startedHandshakes < kHandshakeCycles) return ActivateSimVoice(true);
    Broadcast(AnnounceHandshakeResultCommandData{.alonePlayer = match::rules::Shooter(Logic().Seats()),
                                                 .isLoopResult = true});
}

// The game master, and the players' word on the match

bool CommandFlow::AllowsGodAction(GodAction action, int target) const {
    const GodRole& god = Players().godRole;
    if (!Takes(OpCode::ActivateVoice) && !Takes(OpCode::ActivateSimVoice)) return false;
    if (action == GodAction::SpeakPermission)
        return Takes(OpCode::ActivateVoice) &&
               (god.CanGodChallenge() || Contains(Players().InQueuePlayerList, kGodSeat));
    if (!Players().IsAlive(target)) return false;
    switch (action) {
    case GodAction::InstantKick: return god.CanGodUseKickAbility() || Contains(Players().godKickPlayerIds, target);
    case GodAction::EndOfNightKick: return god.CanGodUseKickAbility();
    case GodAction::VotePermission: return god.CanGodTakeVotePermission();
    case GodAction::MutePlayer: return IsSpeaking(target);
    case GodAction::SkipSpeakTurn: return Takes(OpCode::ActivateVoice) && IsSpeaking(target);
    default: return true;
    }
}

void CommandFlow::UpdateGodAction(IntTriple action) {
    if (action.Item3 == Players().godId && AllowsGodAction(GodAction(action.Item1), action.Item2))
        Broadcast(UpdateGodActionCommandData{.action = action});
}

void CommandFlow::UpdateGodScore(IntPair scoreAndSeat) {
    if (Players().Shape().Player(scoreAndSeat.Item2))
        Broadcast(UpdateGodScoreCommandData{.score = scoreAndSeat.Item1, .playerId = scoreAndSeat.Item2});
}

void CommandFlow::UpdateReportGod(const Pair<std::string, int>& report) {
    Broadcast(UpdateReportGodCommandData{.uuid = report.Item1, .reasonIndex = report.Item2});
}

void CommandFlow::UpdateCancelMatchData(const CancelMatchReportData& vote) {
    if (!model_.isFinished && Players().Shape().CancelVote(vote) &&
        cancelVotes_.Take(vote.reporter, engine::Loop::Get().real.now))
        Broadcast(UpdateCancelMatchReportCommandData{.cancelMatchReportData = vote});
}

void CommandFlow::ShowGroupMessage(const ChatMessage& message) { Broadcast(GroupChatCommandData{.msg = message}); }

void CommandFlow::SendChatHistory() {
    GetChatHistoryCommandData data;
    for (auto* command : model_.commandManager->GetTodaysCommandHistory(model_.dayCounter))
        if (auto* chat = dynamic_cast<const ShowMessageGroupCommand_Photon*>(command); chat && chat->IsFinished())
            data.chatHistory.push_back(chat->data.msg);
    Broadcast(std::move(data));
}

}  // namespace hosted

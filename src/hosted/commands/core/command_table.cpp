#include "hosted/commands/core/command_table.h"

#include "foundation/util/utility.h"
#include "hosted/commands/vavuz/commands.h"

namespace hosted {

namespace {

using Flow = CommandFlow;
using Kind = MessageOpcodes;

template <class C> CommandKind Row(Flow::Step next = nullptr) {
    using Data = decltype(C::data);
    auto decode = [](GameModel& model, const engine::Json& text, const TableShape* table) -> engine::Own<BasicCommand> {
        auto data = engine::FromJson<Data>(text);
        if (table && !data.Fits(*table)) return nullptr;
        return engine::Make<C>(model, std::move(data));
    };
    return {Data::kOpCode, decode, next};
}

template <class C> CommandKind WaitRow(float (TimersConfig::*length)() const, Flow::Step afterWait) {
    CommandKind kind = Row<C>();
    kind.afterWait = afterWait;
    kind.length = length;
    return kind;
}

template <class T> T Deserialize(const MessageCommandData& data) {
    return engine::FromJson<T>(engine::Json::Parse(data.message));
}

bool IsNightChoice(Kind kind) { return kind <= Kind::DrLecterHeal || kind == Kind::FinalShot; }

}  // namespace

const CommandKind* FindCommandKind(OpCode opCode) {
    static const CommandKind kinds[] = {
        Row<SetupGameCommand>(&Flow::StartGame),
        Row<StartGameCommand>(&Flow::CallCheckEndGameFalse),
        WaitRow<ActivateVoiceCommand>(&TimersConfig::Speech, &Flow::OnCompleteVoice),
        Row<AnnounceStartVoteCommand>(&Flow::WaitForInitialVote),
        WaitRow<WaitForInitialVoteCommand>(&TimersConfig::InitialVote, &Flow::WaitForInitialVote),
        Row<AnnounceInitialVoteResultsCommand>(&Flow::GoToDefense),
        WaitRow<WaitForFinalVoteCommand>(&TimersConfig::FinalVote, &Flow::FindAfterFinishVotingState),
        WaitRow<WaitForMayorActionCommand>(&TimersConfig::Mayor, &Flow::CheckMayorDecision),
        Row<AnnounceMayorActionCommand>(&Flow::CheckMayorDecision),
        Row<AnnounceFinalVoteResultsCommand>(&Flow::CheckEqualVoting),
        Row<RandomPlayerExitCommand>(&Flow::WaitForLastMoveSelect),
        WaitRow<WaitForLastMoveSelectCommand>(&TimersConfig::LastMove, &Flow::CheckSelectedLastMove),
        Row<AnnounceLastMoveCommand>(&Flow::CheckSelectedLastMove),
        WaitRow<WaitForVertigoSelectCommand>(&TimersConfig::LastMoveTarget, &Flow::CallCheckEndGame),
        WaitRow<WaitForGreenPathSelectCommand>(&TimersConfig::LastMoveTarget, &Flow::CallCheckEndGame),
        WaitRow<WaitForRedCarpetSelectCommand>(&TimersConfig::LastMoveTarget, &Flow::CallCheckEndGame),
        WaitRow<WaitForBeautifulMindSelectCommand>(&TimersConfig::LastMoveTarget, &Flow::CallCheckEndGame),
        Row<SetVertigoOnPlayerCommand>(&Flow::CallCheckEndGame),
        Row<AnnounceGreenPathCommand>(&Flow::CallCheckEndGame),
        Row<AnnounceRedCarpetCommand>(&Flow::CallCheckEndGame),
        Row<AnnounceBeautifulMindCommand>(&Flow::CallCheckEndGame),
        Row<SetFinalShotCommand>(&Flow::CallCheckEndGame),
        Row<HandleNightCommand>(&Flow::WaitForNightActions),
        WaitRow<WaitForNightActionsCommand>(&TimersConfig::Night, &Flow::CheckEndOfTheNight),
        Row<EndOfTheNightCommand>(&Flow::HandleDayAnnouncement),
        Row<DayAnnouncementCommand>(&Flow::CallCheckEndGameFalse),
        WaitRow<ActivateSimVoiceCommand>(&TimersConfig::JointSpeech, &Flow::StartHandleHandshakeVote),
        WaitRow<WaitForHandshakeCommand>(&TimersConfig::Handshake, &Flow::SelectHandshakeRandom),
        Row<AnnounceHandshakeSelectCommand>(&Flow::CheckHandshakeState),
        Row<AnnounceHandshakeResultCommand>(&Flow::CallCheckEndGameFalse),
        Row<FinishGameCommand>(&Flow::ReportResult),
        Row<FinishGodModeGameCommand>(&Flow::ReportResult),
        Row<UpdateCancelMatchReportCommand>(&Flow::CheckCancelMatch),
        Row<UpdateInitialVotesCommand>(),
        Row<UpdateFinalVotesCommand>(),
        Row<UpdateNightActionSelectionCommand>(),
        Row<AnnounceChallengeCommand>(),
        Row<SetChallengeSpeakerCommand>(),
        Row<SendReactCommand>(),
        Row<AnnounceSendEmoteCommand>(),
        Row<ChangeGameStateCommand>(),
        Row<UpdateGodActionCommand>(),
        Row<UpdateReportGodCommand>(),
        Row<UpdateGodScoreCommand>(),
        Row<ShowMessageGroupCommand_Photon>(),
        Row<GetChatHistoryCommand_Photon>(),
        Row<SendGameDataCommand>(),
        Row<MessageCommand>(),
    };
    const auto found = std::ranges::find(kinds, opCode, &CommandKind::opCode);
    return found == std::end(kinds) ? nullptr : found;
}

bool StrategyActionsManager::IsFromActingSeat(const GameModel& model, const MessageCommandData& data, int senderId) {
    const auto& players = model.playerController;
    if (!players.Shape().Seat(senderId)) return false;
    if (IsNightChoice(data.messageOpcode)) return Deserialize<RoleActionsData>(data).selectorId == senderId;
    switch (data.messageOpcode) {
    case Kind::MayorAction: Deserialize<MayorAction>(data); return players.GetRole(senderId) == RoleList::Mayor;
    case Kind::VertigoSelect:
    case Kind::GreenPath:
    case Kind::RedPath: Deserialize<int>(data); return senderId == players.lastExitPlayerId;
    case Kind::BeautifulMind: Deserialize<IntPair>(data); return senderId == players.lastExitPlayerId;
    case Kind::FinalVote:
    case Kind::LastMove:
    case Kind::RequestChallenge:
    case Kind::Handshake: return Deserialize<IntPair>(data).Item1 == senderId;
    case Kind::AcceptChallenge:
    case Kind::SendGodScore: return Deserialize<IntPair>(data).Item2 == senderId;
    case Kind::InitialVote: return Deserialize<IntTriple>(data).Item2 == senderId;
    case Kind::ActivateVoiceChat: return Deserialize<EndOfTurn>(data).Item2 == senderId;
    case Kind::SendGodAbilityAction: return Deserialize<IntTriple>(data).Item3 == senderId;
    case Kind::SendGodReport:
        return Deserialize<Pair<std::string, int>>(data).Item1 == players.GetPlayerById(senderId)->playerData.uuid;
    case Kind::UpdateCancelMatchData: return Deserialize<CancelMatchReportData>(data).reporter == senderId;
    case Kind::GroupChat: return Deserialize<ChatMessage>(data).sender.logicalId == senderId;
    case Kind::RequestChatHistory: return true;
    case Kind::SendEmote: return Deserialize<SendEmoteMessageData>(data).SenderId == senderId;
    default: return false;
    }
}

void StrategyActionsManager::ManageMessageCommandFromClient(CommandFlow& flow, const MessageCommandData& data) {
    auto call = [&]<class T>(void (Flow::*step)(T)) { (flow.*step)(Deserialize<std::remove_cvref_t<T>>(data)); };
    if (IsNightChoice(data.messageOpcode))
        return flow.UpdateNightActionSelection(data.messageOpcode, Deserialize<RoleActionsData>(data));
    switch (data.messageOpcode) {
    case Kind::MayorAction: return call(&Flow::AnnounceMayorAction);
    case Kind::InitialVote: return call(&Flow::UpdateInitialVotes);
    case Kind::FinalVote: return call(&Flow::UpdateFinalVotes);
    case Kind::LastMove: return call(&Flow::AnnounceLastMove);
    case Kind::VertigoSelect: return call(&Flow::SetVertigoOnPlayer);
    case Kind::GreenPath: return call(&Flow::AnnounceGreenPath);
    case Kind::RedPath: return call(&Flow::AnnounceRedCarpet);
    case Kind::BeautifulMind: return call(&Flow::AnnounceBeautifulMind);
    case Kind::RequestChallenge: return call(&Flow::AnnounceChallenge);
    case Kind::AcceptChallenge: return call(&Flow::SetupChallengeVoice);
    case Kind::Handshake: return call(&Flow::AnnounceHandshakeSelect);
    case Kind::ActivateVoiceChat: return call(&Flow::EndTurn);
    case Kind::SendGodAbilityAction: return call(&Flow::UpdateGodAction);
    case Kind::SendGodReport: return call(&Flow::UpdateReportGod);
    case Kind::SendGodScore: return call(&Flow::UpdateGodScore);
    case Kind::UpdateCancelMatchData: return call(&Flow::UpdateCancelMatchData);
    case Kind::GroupChat: return call(&Flow::ShowGroupMessage);
    case Kind::RequestChatHistory: return flow.SendChatHistory();
    case Kind::SendEmote: return call(&Flow::AnnounceSendEmote);
    default: return;
    }
}

StrategyActionsManager::Resumption StrategyActionsManager::ManageNextActionBasedOnLastAction(
    const CommandFlow& flow, const std::string& lastCommand) {
    constexpr float kTakeOverSeconds = 6;
    const auto text = engine::Json::TryParse(lastCommand).value_or(engine::Json());
    const CommandKind* kind = FindCommandKind(OpCode(text.Get("opCode", int(OpCode::Default))));
    if (!kind) return {0, &Flow::SetupGame};
    if (kind->opCode == OpCode::SetupGame || kind->opCode == OpCode::StartGame) return {0, kind->next};
    if (!kind->afterWait) return {kTakeOverSeconds, kind->next};

    const auto& timers = TimersConfig::Get();
    const bool isChallenge = kind->opCode == OpCode::ActivateVoice && text.Get("c", false);
    const float length = isChallenge ? timers.Challenge() : (timers.*kind->length)();
    const float left = length - foundation::Utility::GetSecondDiff(flow.waitForStartTime);
    return {std::clamp(left, 0.f, length) + kTakeOverSeconds, kind->afterWait};
}

}  // namespace hosted

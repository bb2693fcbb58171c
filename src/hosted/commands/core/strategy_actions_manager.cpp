#include "hosted/commands/core/strategy_actions_manager.h"

#include "foundation/util/utility.h"
#include "hosted/wire/chat_message.h"

namespace hosted {

namespace {

using Flow = CommandFlow;
using Kind = MessageOpcodes;
using State = GameStates;

/// A payload of form `T`. `isActor` tells whether it speaks for that seat, `take` is what the host does with it.
template <class T, class IsActor, class Take> MessageKind Row(MessageNature nature, IsActor isActor, Take take) {
    using Manager = StrategyActionsManager;
    return {
        std::move(nature),
        [isActor](const GameModel& game, const MessageCommandData& data, int seat) {
            return isActor(game.playerController, Manager::Deserialize<T>(data), seat);
        },
        [take](Flow& flow, const MessageCommandData& data) { std::invoke(take, flow, Manager::Deserialize<T>(data)); }};
}

using Players = PlayerController;
constexpr auto Anybody = [](const Players&, const auto&, int) { return true; };
constexpr auto First = [](const Players&, const auto& payload, int seat) { return payload.Item1 == seat; };
constexpr auto Second = [](const Players&, const auto& payload, int seat) { return payload.Item2 == seat; };
constexpr auto Third = [](const Players&, const auto& payload, int seat) { return payload.Item3 == seat; };
constexpr auto Leaver = [](const Players& players, const auto&, int seat) { return players.lastExitPlayerId == seat; };
constexpr auto Mayor = [](const Players& players, const auto&, int seat) {
    return players.GetRole(seat) == RoleList::Mayor;
};

MessageKind NightRow(Kind kind, bool mayRepeat = false) {
    return Row<RoleActionsData>(
        {.kind = kind, .in = {State::NightActions}, .mayRepeat = mayRepeat},
        [](const Players&, const RoleActionsData& choice, int seat) { return choice.selectorId == seat; },
        [kind](Flow& flow, const RoleActionsData& choice) { flow.UpdateNightActionSelection(kind, choice); });
}

/// Every message that a seat sends. One without `in` fits all phases.
const MessageKind kMessageKinds[] = {
    NightRow(Kind::DoctorHeal),
    NightRow(Kind::SniperShot),
    NightRow(Kind::DetectiveInquiry),
    NightRow(Kind::DieHardInquiry),
    NightRow(Kind::PsychiatristSilence),
    NightRow(Kind::VavuzTarget, /*mayRepeat=*/true),
    NightRow(Kind::DrLecterHeal),
    NightRow(Kind::FinalShot),

    Row<EndOfTurn>({.kind = Kind::ActivateVoiceChat}, Second, &Flow::EndTurn),
    Row<IntPair>({.kind = Kind::RequestChallenge, .in = {State::DaySpeaking}, .mayRepeat = true}, First,
                 &Flow::AnnounceChallenge),
    Row<IntPair>({.kind = Kind::AcceptChallenge, .in = {State::DaySpeaking}}, Second, &Flow::SetupChallengeVoice),
    Row<SendEmoteMessageData>(
        {.kind = Kind::SendEmote, .mayRepeat = true},
        [](const Players&, const SendEmoteMessageData& emote, int seat) { return emote.SenderId == seat; },
        &Flow::AnnounceSendEmote),

    Row<IntTriple>({.kind = Kind::InitialVote, .in = {State::InitialVote, State::FinalVote}, .mayRepeat = true}, Second,
                   &Flow::UpdateInitialVotes),
    Row<IntPair>({.kind = Kind::FinalVote, .in = {State::FinalVote}, .mayRepeat = true}, First,
                 &Flow::UpdateFinalVotes),
    Row<MayorAction>({.kind = Kind::MayorAction, .in = {State::MayorAction}}, Mayor, &Flow::AnnounceMayorAction),

    Row<Pair<int, LastMove>>({.kind = Kind::LastMove, .in = {State::LastMoveSelection}}, First,
                             &Flow::AnnounceLastMove),
    Row<int>({.kind = Kind::VertigoSelect, .in = {State::LastMoveSelection}}, Leaver, &Flow::SetVertigoOnPlayer),
    Row<int>({.kind = Kind::GreenPath, .in = {State::LastMoveSelection}}, Leaver, &Flow::AnnounceGreenPath),
    Row<int>({.kind = Kind::RedPath, .in = {State::LastMoveSelection}}, Leaver, &Flow::AnnounceRedCarpet),
    Row<Pair<int, RoleList>>({.kind = Kind::BeautifulMind, .in = {State::LastMoveSelection}}, Leaver,
                             &Flow::AnnounceBeautifulMind),
    Row<IntPair>({.kind = Kind::Handshake, .mayRepeat = true}, First, &Flow::AnnounceHandshakeSelect),

    Row<IntTriple>({.kind = Kind::SendGodAbilityAction, .mayRepeat = true}, Third, &Flow::UpdateGodAction),
    Row<Pair<std::string, int>>(
        {.kind = Kind::SendGodReport, .mayRepeat = true},
        [](const Players& players, const auto& report, int seat) {
            return players.GetPlayerById(seat)->playerData.uuid == report.Item1;
        },
        &Flow::UpdateReportGod),
    Row<IntPair>({.kind = Kind::SendGodScore, .mayRepeat = true}, Second, &Flow::UpdateGodScore),
    Row<CancelMatchReportData>(
        {.kind = Kind::UpdateCancelMatchData, .mayRepeat = true},
        [](const Players&, const CancelMatchReportData& vote, int seat) { return vote.reporter == seat; },
        &Flow::UpdateCancelMatchData),

    Row<ChatMessage>(
        {.kind = Kind::GroupChat, .in = {State::Finish}, .mayRepeat = true},
        [](const Players&, const ChatMessage& message, int seat) { return message.sender.logicalId == seat; },
        &Flow::ShowGroupMessage),
    Row<engine::Json>({.kind = Kind::RequestChatHistory, .in = {State::Finish}, .mayRepeat = true}, Anybody,
                      [](Flow& flow, const engine::Json&) { flow.SendChatHistory(); }),
};

}  // namespace

const MessageKind* FindMessageKind(MessageOpcodes kind) {
    const auto found = std::ranges::find(kMessageKinds, kind, &MessageKind::kind);
    return found == std::end(kMessageKinds) ? nullptr : found;
}

bool StrategyActionsManager::IsFromActingSeat(const GameModel& model, const MessageCommandData& data, int senderId) {
    const MessageKind* kind = FindMessageKind(data.messageOpcode);
    return kind && model.playerController.Shape().Seat(senderId) && kind->isFromActingSeat(model, data, senderId);
}

void StrategyActionsManager::ManageMessageCommandFromClient(CommandFlow& flow, const MessageCommandData& data) {
    if (const MessageKind* kind = FindMessageKind(data.messageOpcode)) kind->take(flow, data);
}

StrategyActionsManager::Resumption StrategyActionsManager::ManageNextActionBasedOnLastAction(
    const GameModel& model, const std::string& lastCommand) {
    constexpr float kTakeOverSeconds = 6;
    const auto text = engine::Json::TryParse(lastCommand).value_or(engine::Json());
    const CommandKind* kind = FindCommandKind(OpCode(text.Get("opCode", int(OpCode::Default))));
    if (!kind) return {0, &Flow::SetupGame};
    if (kind->opCode == OpCode::SetupGame || kind->opCode == OpCode::StartGame) return {0, kind->next};
    if (!kind->afterWait) return {kTakeOverSeconds, kind->next};

    const auto& timers = TimersConfig::Get();
    const bool isTurn = kind->opCode == OpCode::ActivateVoice;
    const float length = isTurn ? timers.Turn(model.speakingTimes, text.Get("c", false), text.Get("d", false))
                                : (timers.*kind->length)();
    const float left = length - foundation::Utility::GetSecondDiff(model.Flow().waitForStartTime);
    return {std::clamp(left, 0.f, length) + kTakeOverSeconds, kind->afterWait};
}

}  // namespace hosted

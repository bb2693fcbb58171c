/*
 * Tells why a received text is refused, or returns an empty string. Ordinary commands are judged
 * by their opCode, and a MessageCommand by the messageOpcode inside it, each against its own
 * table. Both are tested for the phase first and then for repetition among the day's waiting and
 * started commands. The phase is read from currentGameState, which has to be set from outside.
 */
#include "hosted/commands/core/command_checker.h"

#include "hosted/commands/core/strategy_actions_manager.h"
#include "hosted/commands/vavuz/commands.h"
#include "hosted/rules/game_model.h"

namespace hosted {

std::string CommandChecker::WhyRefused(const engine::Json& message) const {
    const auto opCode = engine::FromJson<OpCode>(message["opCode"]);
    if (opCode == OpCode::EmptyCommand) return "";
    if (opCode != OpCode::MessageCommand) {
        // This also refuses opcodes without a row, so it must come before IsGameCommandNew, which
        // uses the row without a null check. The same holds for messages below.
        if (!IsCommandValidInCurrentState(opCode))
            return "Command Not Valid In Current State, CS = " + engine::EnumName(currentGameState);
        return IsGameCommandNew(opCode, message) ? "" : "Command Not Valid Redundant";
    }
    const auto kind = engine::FromJson<MessageOpcodes>(message["messageOpcode"]);
    if (!IsMessageValidInCurrentState(kind))
        return "Message Not Valid In Current State, CS = " + engine::EnumName(currentGameState);
    return IsMessageCommandNew(kind, message.Get("message", ""))
               ? ""
               : "REDUNDANT MESSAGE COMMAND: " + engine::EnumName(kind);
}

bool CommandChecker::IsCommandValidInCurrentState(OpCode opCode) const {
    const CommandKind* kind = FindCommandKind(opCode);
    return kind && FitsPhase(kind->in, currentGameState);
}

bool CommandChecker::IsMessageValidInCurrentState(MessageOpcodes kind) const {
    const MessageKind* known = FindMessageKind(kind);
    return known && FitsPhase(known->in, currentGameState);
}

bool CommandChecker::IsGameCommandNew(OpCode opCode, const engine::Json& message) const {
    const CommandKind* kind = FindCommandKind(opCode);
    // With mayRepeat set, the history is not searched at all.
    return kind->mayRepeat || std::ranges::none_of(model_.commandManager->GetTodaysCommandHistory(model_.dayCounter),
                                                   [&](auto* command) { return kind->repeats(message, *command); });
}

bool CommandChecker::IsMessageCommandNew(MessageOpcodes kind, const std::string& payload) const {
    if (FindMessageKind(kind)->mayRepeat) return true;
    if (kind == MessageOpcodes::ActivateVoiceChat && IsGodTalking(payload)) return true;
    return std::ranges::none_of(model_.commandManager->GetTodaysCommandHistory(model_.dayCounter), [&](auto* command) {
        auto* earlier = dynamic_cast<const MessageCommand*>(command);
        // Payloads are compared as text, so the same values written with other spacing count as
        // new. A payload sent yesterday is new again today, as only commands of dayCounter's day
        // are searched.
        return earlier && earlier->data.messageOpcode == kind && earlier->data.message == payload;
    });
}

bool CommandChecker::IsGodTalking(const std::string& payload) const {
    const int god = model_.playerController.GetGodId();
    // A missing Item2 reads as kNobody, so without the first test a match that has no god would
    // seem to have one talking.
    return god != kNobody && engine::Json::Parse(payload).Get("Item2", kNobody) == god;
}

}  // namespace hosted

#pragma once
#include "hosted/rules/command_flow.h"
#include "hosted/timers_config.h"

namespace hosted {

/// All that the strategy knows about one opcode.
struct CommandKind {
    OpCode opCode;
    /// Throws JsonError. Null when `table` is given and the text names a seat that is not at it.
    engine::Own<BasicCommand> (*decode)(GameModel&, const engine::Json&, const TableShape* table);
    /// What the host does when the command has finished.
    CommandFlow::Step next = nullptr;
    /// For a command that asks for answers: what the host does when its time is up, and that time.
    CommandFlow::Step afterWait = nullptr;
    float (TimersConfig::*length)() const = nullptr;
};
/// Null for an opcode that is never received.
const CommandKind* FindCommandKind(OpCode opCode);

/// The host's side of the seats' messages.
class StrategyActionsManager {
public:
    /// Whether the message is the sender's to send: the seat that acts in it must be the sender's. Throws JsonError for
    /// a payload of the wrong form.
    static bool IsFromActingSeat(const GameModel& model, const MessageCommandData& data, int senderId);
    static void ManageMessageCommandFromClient(CommandFlow& flow, const MessageCommandData& data);

    struct Resumption {
        float wait = 0;  // seconds
        CommandFlow::Step step = nullptr;
    };
    /// Where a new host goes on after that command, and when.
    static Resumption ManageNextActionBasedOnLastAction(const CommandFlow& flow, const std::string& lastCommand);
};

}  // namespace hosted

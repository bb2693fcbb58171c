#pragma once
#include "hosted/rules/command_flow.h"
#include "hosted/timers_config.h"

namespace hosted {

/// Some of the match's phases; empty for all.
using Phases = std::vector<GameStates>;
inline bool FitsPhase(const Phases& phases, GameStates now) { return phases.empty() || Contains(phases, now); }

/// How the seats treat a command.
struct CommandNature {
    Phases in;
    /// It may come more often than once a day.
    bool mayRepeat = false;
    /// It doesn't move the match on: votes, night choices, reacts and the like. Any other command closes the open wait.
    bool withinPhase = false;
    /// It isn't the host's alone to send.
    bool fromAnySeat = false;
    /// What the host does when the command has finished.
    CommandFlow::Step next = nullptr;
    /// For a command that asks for answers: what the host does when its time is up, and that time.
    CommandFlow::Step afterWait = nullptr;
    float (TimersConfig::*length)() const = nullptr;
};

/// All that a seat knows about an opcode.
struct CommandKind : CommandNature {
    OpCode opCode;
    /// Throws JsonError. Null when `table` is given and the text names a seat that is not at it.
    engine::Own<BasicCommand> (*decode)(GameModel&, const engine::Json&, const TableShape* table);
    /// Whether the text is that earlier command of the day once more.
    bool (*repeats)(const engine::Json& text, const BasicCommand& earlier);
};

/// Null for an opcode that is never received.
const CommandKind* FindCommandKind(OpCode opCode);
/// Whether the command moves the match on.
bool IsPhaseCommand(OpCode opCode);

}  // namespace hosted

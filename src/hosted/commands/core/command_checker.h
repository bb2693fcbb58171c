#pragma once
#include "engine/kernel/json.h"
#include "hosted/wire/opcodes.h"

namespace hosted {

class GameModel;

/// Refuses texts that don't fit the seat's phase, and those that repeat a command of the same day.
class CommandChecker {
public:
    explicit CommandChecker(GameModel& gameModel) : model_(gameModel) {}

    bool IsCommandValid(const engine::Json& message) const { return WhyRefused(message).empty(); }
    /// Empty for a valid text. Throws JsonError for one without an opcode.
    std::string WhyRefused(const engine::Json& message) const;
    bool IsCommandValidInCurrentState(OpCode opCode) const;
    bool IsMessageValidInCurrentState(MessageOpcodes kind) const;

    GameStates currentGameState = GameStates::StartGame;

private:
    bool IsGameCommandNew(OpCode opCode, const engine::Json& message) const;
    bool IsMessageCommandNew(MessageOpcodes kind, const std::string& payload) const;
    bool IsGodTalking(const std::string& payload) const;

    GameModel& model_;
};

}  // namespace hosted

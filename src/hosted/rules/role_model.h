#pragma once
#include "engine/kernel/task.h"
#include "hosted/ports/seat_ports.h"

namespace hosted {

class GameModel;

/// What the local seat does when it is asked: it offers its role's choices through the ports and sends the answers to
/// the host. `since` is when the host began the phase.
class RoleModel final : public engine::Object {
public:
    explicit RoleModel(GameModel& gameModel) : model_(gameModel) {}

    /// A message that expects a command in answer is sent again if the host changes before the phase is over. The word
    /// on the game master is kept until its command is back.
    template <class T>
    void CreateMessageCommand(const T& values, MessageOpcodes opCode, OpCode expectedResponseOpcode = OpCode::Default) {
        SendToHost(engine::ToJson(values).Text(), opCode, expectedResponseOpcode);
    }

    void ActivateVoice(const SpeakingTurn& turn);
    void WaitForInitialVote(const CandidateVote& vote);
    void WaitForFinalVote(const SeatIds& inDefensePlayers, bool canIVote, DateTime since);
    void WaitForMayorAction(DateTime since, bool canMayorAction, Done finish);
    void WaitForHandshake(DateTime since, const SeatIds& availablePlayers, int voterId);
    /// `givenTargets` replace the rules' targets of the role's choices, in their order.
    void WaitForNightAction(DateTime since, bool canAction, const std::vector<SeatIds>& givenTargets = {});
    void WaitForLastMoveCommand(DateTime since, int exitPlayerId, const std::vector<LastMove>& cards);
    /// For the vertigo, the green path, the red carpet and the beautiful mind.
    void WaitForCardTarget(LastMove card, DateTime since, int exitPlayerId);

private:
    void SendToHost(std::string message, MessageOpcodes kind, OpCode expected);
    void SendNightAction(MessageOpcodes kind, int selectedId, RoleList selectedRole = RoleList::Default);
    Answer<int> NightAnswer(MessageOpcodes kind);
    int MyId() const;
    engine::Task<> CallLater(float seconds, Done done);

    GameModel& model_;
};

/// The time of a phase that the host began at `since`.
PhaseTime TimeOfPhase(DateTime since, float length);

}  // namespace hosted

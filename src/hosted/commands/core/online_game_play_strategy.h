#pragma once
#include <unordered_set>

#include "hosted/commands/core/async_abilities.h"
#include "hosted/commands/core/command_checker.h"
#include "hosted/commands/core/command_dealer.h"
#include "hosted/rules/command_flow.h"

namespace hosted {

enum class AgentStatus { Nil, NonHost, Host, Offline, Empty, Spectator, God };

/// One seat's controller: it turns received texts into queued commands, takes over when the seat becomes the host, and
/// sends what the seat does of its own accord.
class OnlineGamePlayStrategy final : public engine::Object {
public:
    OnlineGamePlayStrategy(GameModel& model, BaseMessageTransferer& transferer, AgentStatus status);

    bool AmIHost() const { return gameModel.playerController.myId == transferer_.hostId; }
    CommandFlow& GetCommandFlow() const { return *commandFlow_; }
    /// For a late joiner: the relay's stored texts go into the history without being run.
    void DecodeCommandAndAddToHistory(const std::vector<std::string>& messages);
    /// In place of that, for a late joiner who gets no snapshot, being the host or too late for one: works the state
    /// out from the stored texts, and goes on with the match or plays its end. The history doesn't tell who sent a
    /// text, so all count as the host's.
    void RestoreFromHistory(const std::vector<std::string>& messages);

    // The seat's requests.
    void SendReact(const std::string& react) {
        asyncAbilities_.SendReact(react, commandFlow_->currentSpeakerId, MyId());
    }
    void RequestChallenge(int getterId, int giverId) { asyncAbilities_.RequestChallenge(getterId, giverId); }
    /// Once in a turn.
    void AcceptChallenge(int getterId, int giverId) {
        if (!std::exchange(alreadyChallenged, true)) asyncAbilities_.AcceptChallenge(getterId, giverId);
    }
    void SendEmote(int senderId, int getterId, const std::string& matchItemName) {
        asyncAbilities_.SendEmote(senderId, getterId, matchItemName);
    }
    void SendGodScore(int score) { asyncAbilities_.SendGodScore(score, MyId()); }
    void SendReportGod(const std::string& uuid, int reasonIndex) { asyncAbilities_.SendReportGod(uuid, reasonIndex); }
    void HandleSendingGodAction(GodAction action, int targetId) {
        asyncAbilities_.SendGodActionToHost(action, targetId, MyId());
    }
    void SendCancelMatchReport(const CancelMatchReportData& vote) { asyncAbilities_.SendCancelMatchReport(vote); }
    void SendGroupMessageToSever(MessageOpcodes opcode, const engine::Json& chatMessage) {
        asyncAbilities_.SendMessageToPhoton(opcode, chatMessage);
    }
    void SendChatHistoryRequest() { SendGroupMessageToSever(MessageOpcodes::RequestChatHistory, {}); }
    /// A new host gets it again, unless `answer` is Default.
    void SendMessageToHost(MessageCommandData message, OpCode answer);
    /// Those that the seat port gets.
    SeatActions Actions();

    // False in a match without a game master.
    bool CanGodUseKickAbility() const { return HasGod() && God().CanGodUseKickAbility(); }
    bool CanGodChallenge() const { return HasGod() && God().CanGodChallenge(); }
    bool CanGodTakeVotePermission() const { return HasGod() && God().CanGodTakeVotePermission(); }

    // The host's time-outs.
    /// Connects the seat port's host timer.
    void SetTimerCallback();
    /// Chooses the step by the command that asks for answers; Default for none.
    void SetOnTimeoutAction(OpCode wait);
    void CheckHostTimeout();

    GameModel& gameModel;
    CommandChecker commandChecker;
    AgentStatus agentType;
    bool alreadyChallenged = false;
    /// The text of the last command that a new host can resume from.
    std::string lastReceivedCommand;
    int droppedTexts = 0;

private:
    struct Received {
        std::string text;
        int senderId = kNobody;
    };
    void Receive(const std::string& enciphered, int senderId);
    void DecodeReceived();
    /// Queues the text's command. Gives the reason when it is refused.
    std::string Decode(const Received& received);
    void Drop(const std::string& reason);

    void ForgetAnswered(const BasicCommand& command);
    void HandleChangeHost();
    void ResumeAsHost(int progress);
    void ExecuteEmptyCommandAsNewHost(CommandFlow::Step step, int progress);
    void HandleLeave(int playerId);
    void HandleRejoin(int playerId);
    void SendDataToRejoinedPlayer(int rejoinedId);
    void SendDataWhenSettled(int seat);
    void HandleJoinedNewSpectator(int playerId);
    int MyId() const { return gameModel.playerController.myId; }
    bool HasGod() const { return gameModel.playerController.godId != kNobody; }
    const GodRole& God() const { return gameModel.playerController.godRole; }
    void OnRetire() override;

    BaseMessageTransferer& transferer_;
    engine::Own<CommandDealer> commandDealer_;
    engine::Own<CommandFlow> commandFlow_;
    AsyncAbilities asyncAbilities_;
    std::deque<Received> received_;
    std::unordered_set<std::string> accepted_;  // sender and text
    /// Every seat runs the others' texts. As texts are made by themselves, this lies far above what anybody taps.
    engine::SenderBudgets texts_{{.most = 100, .perSecond = 10}};
    engine::SenderBudgets snapshots_{{.most = 10, .perSecond = 0.5}};
    engine::SenderBudget watchersSnapshots_{{.most = 50, .perSecond = 5}};  // of some 4 kB each
    SeatIds unhandledRejoinedPlayers_, awaitSnapshot_;
    CommandFlow::Step onTimeout_ = nullptr;
    struct Unanswered {
        MessageCommandData message;
        OpCode answer;
        /// What concerns the whole match is kept, the rest ends with its phase.
        bool OutlivesPhase() const { return answer == OpCode::UpdateGodReport || answer == OpCode::UpdateGodScore; }
    };
    std::vector<Unanswered> unanswered_;
};

}  // namespace hosted

#pragma once
#include "engine/kernel/sender_budget.h"
#include "hosted/rules/game_model.h"
#include "hosted/rules/seat_voice.h"

namespace hosted {

class CommandDealer;

/// The host's phase flow. Each step looks at the model and broadcasts the next command; only commands change the model,
/// so all seats stay alike and any of them can take over. On a seat that is not the host, no step sends anything.
class CommandFlow final : public engine::Object, public CommandFlowData, public SeatVoice {
public:
    using Step = void (CommandFlow::*)();
    CommandFlow(GameModel& gameModel, CommandDealer& commandDealer)
        : SeatVoice(gameModel), model_(gameModel), dealer_(commandDealer) {}

    // Steps: taken when a command has finished, when a phase's time is up, or by a new host.
    void SetupGame();
    void StartGame();
    void CheckEndGame(bool isNight);
    void CallCheckEndGame() { CheckEndGame(true); }
    void CallCheckEndGameFalse() { CheckEndGame(false); }
    void CheckDayVoiceChat();
    void OnCompleteVoice();
    void WaitForInitialVote();  // on the next candidate, or the results when none is left
    void GoToDefense() { DefenseVoiceChat(); }
    void DefenseVoiceChat();
    void FindAfterFinishVotingState();
    void CheckMayorDecision();
    void CheckEqualVoting();
    void WaitForLastMoveSelect();
    void CheckSelectedLastMove();
    void WaitForNightActions();
    void CheckEndOfTheNight();
    void HandleDayAnnouncement();
    void StartHandleHandshakeVote();
    void SelectHandshakeRandom();
    void CheckHandshakeState();
    void CheckCancelMatch();
    void ReportResult() { model_.SetGameFinish(); }

    // The seats' messages. What the rules don't allow at this moment is ignored.
    void EndTurn(EndOfTurn turn);
    void AnnounceChallenge(IntPair getterGiver);
    void SetupChallengeVoice(IntPair getterGiver);
    void UpdateInitialVotes(IntTriple vote);
    void UpdateFinalVotes(IntPair vote);
    void AnnounceMayorAction(MayorAction action);
    void AnnounceLastMove(Pair<int, LastMove> pick);
    void SetVertigoOnPlayer(int seat);
    void AnnounceGreenPath(int seat);
    void AnnounceRedCarpet(int seat);
    void AnnounceBeautifulMind(Pair<int, RoleList> guess);
    void UpdateNightActionSelection(MessageOpcodes kind, RoleActionsData action);
    void AnnounceHandshakeSelect(IntPair selectorSelected);
    void UpdateGodAction(IntTriple action);
    void UpdateGodScore(IntPair scoreAndSeat);
    void UpdateReportGod(const Pair<std::string, int>& report);
    void ShowGroupMessage(const ChatMessage& message);
    /// Today's messages, which all seats hold among their commands.
    void SendChatHistory();
    void UpdateCancelMatchData(const CancelMatchReportData& vote);
    void AnnounceSendEmote(const SendEmoteMessageData& emote);

    void SendGameDataToRejoinedUser(int rejoinedUserId);
    /// The relay keeps the order of what this seat has broadcast.
    void NoteEcho(const std::string& text);
    /// After a change of host: what this seat broadcast and did not get back has reached nobody.
    void ForgetUnsent();

    // For the commands, on every seat.
    /// Answers to that command are taken from now on, until its time is up.
    void OpenWait(OpCode wait, DateTime since);
    void SetChallengeSpeakerId(int id);
    /// In a turn of their own, or with the last three.
    bool IsSpeaking(int seat) const;
    bool AllowsGodAction(GodAction action, int target) const;

    /// Grows whenever this seat sends or receives a command that moves the match to another phase.
    int progress = 0;
    /// What this seat has broadcast as the host and has not yet got back, oldest first.
    struct Sent {
        int opCode;
        std::string text;
    };
    std::deque<Sent> onTheirWay;

private:
    template <class Data> void Broadcast(Data data);
    bool Takes(OpCode wait) const { return openWait == wait && !waitClosed_; }
    bool TakesCardTarget(OpCode wait, int seat) const;
    bool MayChallenge(IntPair getterGiver) const;
    /// Takes no more answers, and takes the step when those that were accepted have come back and are in the model.
    void AfterEchoes(void (*step)(CommandFlow&));
    bool FinishIfDecided();
    void FinishMatch();
    void ActivateVoice(SeatIds queue, bool isDefence, int challenger);
    void ActivateSimVoice(bool equalHandshake);
    void WaitForHandshake(SeatIds voters, std::map<int, int> tally, int cycle);
    void AnnounceFinalVoteResults(bool isAfterMayor);
    PlayerController& Players() const { return model_.playerController; }
    GameLogicController& Logic() const { return model_.gameLogicController; }

    GameModel& model_;
    CommandDealer& dealer_;
    // What the host has sent, but may not have run yet.
    bool waitClosed_ = false, finishSent_ = false;
    int acceptedChallenger_ = kNobody;
    std::int64_t sent_ = 0;
    // What lies over everybody's table for seconds, by seat.
    engine::SenderBudgets emotes_{{.most = 10, .perSecond = 1}}, cancelVotes_{{.most = 1, .perSecond = 0.05}};
};

}  // namespace hosted

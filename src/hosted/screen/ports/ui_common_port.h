#pragma once
#include "hosted/screen/ports/ui_port_controller.h"
#include "ui/toasts/toasts_parent.h"

namespace hosted {

/// Shows a person what the commands announce. An announcement takes about as long on every seat. The votes, the last
/// moves, the night and the end have files of their own.
class UICommonPort final : public UIPortController, public ICommonPort {
public:
    void InitializeGame(const std::vector<PlayerModel>& players, int myId, SeatActions actions, Done done) override;
    void HandleIntroNight(const StartGameCommandData& data, int myId, const std::vector<PlayerModel>& visiblePlayers,
                          Done done) override;
    void UpdateUI(int myId, const GameData& gameData, SeatActions actions, Done done) override;
    void ShowPublicRoleToGod(const std::vector<RoleList>& roles) override { Seats().ShowPublicRoleForGod(roles); }

    void ActivateVoice(const SpeakingTurn& turn, Answer<bool> done) override;
    void AnnounceChallenge(int getterId, bool amIGiver, engine::Callback<bool()> canGiveChallenge) override;
    void SetAcceptChallenge(int getterId) override;
    void UpdateReacts(const std::string& react, int giverId) override { Seats().ShowReact(react, giverId); }
    void AnnounceSendEmote(const AnnounceSendEmoteCommandUIData& emote) override { Manager().ShowEmote(emote); }

    void AnnounceStartVote(bool canIVote, Done done) override;
    void WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) override;
    void UpdateInitialVote(int voterId, const SeatIds& inDefencePlayers) override;
    void AnnounceInitialVoteResults(const SeatIds& inDefencePlayerIds, Done done) override;
    void AnnounceFinalVoteResults(const AnnounceFinalVoteResultsCommandData& data, Done done) override;
    void AnnounceMayorAction(const VoteTable& finalVotes, MayorAction mayorAction, Done done) override;
    void RandomExitPlayer(int exitId, const SeatIds& equalVotes, Done done) override;

    void WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect, PhaseTime time,
                                Answer<LastMove> answer) override;
    void AnnounceLastMove(Pair<int, LastMove> selectorLastMove, int dayCounter, Done done) override;
    void AnnounceGreenPath(int exitPlayerId, int greenPathPlayerId, Done done) override;
    void AnnounceRedCarpet(int exitPlayerId, int redCarpetPlayerId, Done done) override;
    void AnnounceBeautifulMind(Pair<int, RoleList> guess, int exitPlayerId, bool success, Done done) override;
    void AnnounceFinalShot(int exitPlayerId, Done done) override;
    void SetVertigoOnPlayer(int vertigoPlayerId, Done done) override;

    void HandleNight(const Nightfall& night, Done done) override;
    void EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) override;
    void DayAnnouncement(const Morning& morning, Done done) override;
    void SetDead(int seat, bool isGodAct) override;

    void AnnounceHandshakeSelect(IntPair selectorSelected, Done done) override;
    void AnnounceHandshakeResult(int alonePlayer, bool isLoopResult, RoleList role, Done done) override;
    void FinishGame(const MatchEnd& end, Done done) override;
    void FinishGameForGod(const MatchEnd& end, Done done) override;
    void UpdateCancelMatchReports(const std::string& message, Done onButton) override;

    void SetTimeoutCallback(Done onTimeout, engine::Callback<bool()>) override {
        Manager().SetTimeoutCallbackFunction(onTimeout);
    }
    void StopHostTimer() override { Manager().timer->StopHostTimer(); }
    bool IsHostTimerActive() const override { return Manager().timer->IsHostTimerActive(); }
    void StartRetryWait(float seconds, Done done) override { Manager().timer->StartRetryTimer(seconds, done); }
    void SetPlayerLeaveActive(int leftPlayerId, bool isActive) override;

private:
    static constexpr double kSecondsOfDayChange = 3;
    static constexpr double kSecondsToRead = 3;

    /// Calls `done` when the announcement is over, also if it fails.
    void Announce(engine::Task<> announcement, Done done);
    engine::Task<> CompleteAfter(engine::Task<> announcement, Done done);
    engine::Task<> Pause(double seconds);
    /// Ends a speech that is still running with its answer, and then the phase.
    void EndSpeechAndPhase();
    /// Also changes the music between day and night.
    void ShowTime(bool isNight, int dayNumber);
    bool AmIAwakeAtNight() const;  // as the vavuz are, who talk then
    static Title TitleOfDay(GameStates state);
    void ShowMiddleOfDay(GameStates state);
    void ShowTurn(const SpeakingTurn& turn);
    std::string NextLine(int speaker);
    void ShowHands(bool isInitialVote);  // that are up, and how many are enough
    void ClearTrial();
    void Finish(const MatchEnd& end, engine::Node& continueButton, Done done);

    engine::Task<> PlayIntroNight(std::vector<RoleList> roles);
    engine::Task<> PlayDefendants(SeatIds defendants);
    engine::Task<> PlayFinalVotes(VoteTable finalVotes);
    engine::Task<> PlayMayorAction(VoteTable finalVotes, MayorAction mayorAction);
    engine::Task<> PlayVerdict(AnnounceFinalVoteResultsCommandData data);
    engine::Task<> PlayRandomExit(int exitId, SeatIds equalVotes);
    engine::Task<> PlayLastMove(Pair<int, LastMove> pick, int dayCounter);
    engine::Task<> PlayCardEffect(LastMove card, int target, OpCode mark);
    engine::Task<> PlayBeautifulMind(Pair<int, RoleList> guess, bool success);
    engine::Task<> PlayDeparture();
    engine::Task<> PlayNightfall(Nightfall night);
    engine::Task<> PlayMorning(Morning morning);
    engine::Task<> ShowNightLog(Morning morning);
    engine::Task<> PlayHandshakeResult(int alonePlayer, bool isLoopResult);
    engine::Task<> PlayEnd(MatchEnd end, engine::Node& continueButton);

    void OnDestroy() override { CloseCancelRequest(); }
    void CloseCancelRequest();

    bool isSpeechRunning_ = false;
    engine::Ref<ui::ToastItem> cancelRequest_;  // the latest player's who wants to cancel the match
    int candidate_ = kNobody;                   // of the open vote
    SeatIds voters_;
};

}  // namespace hosted

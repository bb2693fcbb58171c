#pragma once
#include "engine/kernel/task.h"
#include "hosted/ports/seat_ports.h"
#include "match/rules/choices.h"

namespace hosted {

class GameModel;

/// A bot's three ports. Announcements finish at once; choices come from a Mind, after a moment's thought. Of the model
/// it reads only what its seat may know. On the game master's or a spectator's seat it only keeps the timers.
class AICommonPort : public engine::Object, public ICommonPort, public IPlayerSelectionPort, public IAbilityUsePort {
public:
    AICommonPort(GameModel& gameModel, std::uint64_t seed) : model_(gameModel), random_(seed) {}

    void InitializeGame(const std::vector<PlayerModel>&, int, SeatActions actions, Done done) override;
    void HandleIntroNight(const StartGameCommandData&, int, const std::vector<PlayerModel>&, Done done) override;
    void UpdateUI(int, const GameData&, SeatActions actions, Done done) override;
    void ShowPublicRoleToGod(const std::vector<RoleList>&) override {}

    void ActivateVoice(const SpeakingTurn& turn, Answer<bool> done) override;
    void AnnounceChallenge(int getterId, bool amIGiver, engine::Callback<bool()> canGiveChallenge) override;
    void SetAcceptChallenge(int) override {}
    void UpdateReacts(const std::string& react, int giverId) override;
    void AnnounceSendEmote(const AnnounceSendEmoteCommandUIData&) override {}

    void AnnounceStartVote(bool, Done done) override;
    void WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) override;
    void UpdateInitialVote(int voterId, const SeatIds&) override;
    void AnnounceInitialVoteResults(const SeatIds&, Done done) override { Announce(done); }
    void AnnounceFinalVoteResults(const AnnounceFinalVoteResultsCommandData&, Done done) override { Announce(done); }
    void AnnounceMayorAction(const VoteTable&, hosted::MayorAction, Done done) override { Announce(done); }
    void RandomExitPlayer(int, const SeatIds&, Done done) override { Announce(done); }

    void WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect, PhaseTime time,
                                Answer<LastMove> answer) override;
    void AnnounceLastMove(Pair<int, LastMove>, int dayCounter, Done done) override;
    void AnnounceGreenPath(int, int, Done done) override { Announce(done); }
    void AnnounceRedCarpet(int, int, Done done) override { Announce(done); }
    void AnnounceBeautifulMind(Pair<int, RoleList> guess, int, bool success, Done done) override;
    void AnnounceFinalShot(int, Done done) override { Announce(done); }
    void SetVertigoOnPlayer(int, Done done) override { Announce(done); }

    void HandleNight(const Nightfall&, Done done) override { Announce(done); }
    void EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) override;
    void DayAnnouncement(const Morning& morning, Done done) override;
    void SetDead(int, bool) override {}

    void AnnounceHandshakeSelect(IntPair selectorSelected, Done done) override;
    void AnnounceHandshakeResult(int, bool, RoleList, Done done) override { Announce(done); }
    void FinishGame(const MatchEnd&, Done done) override { Announce(done); }
    void FinishGameForGod(const MatchEnd&, Done done) override { Announce(done); }
    void UpdateCancelMatchReports(const std::string&, Done) override {}

    void SetTimeoutCallback(Done onTimeout, engine::Callback<bool()>) override { onTimeout_ = std::move(onTimeout); }
    void StopHostTimer() override;
    bool IsHostTimerActive() const override { return isHostTimerActive_; }
    void StartRetryWait(float seconds, Done done) override { CallAfter(*this, seconds, done).Forget(); }
    void SetPlayerLeaveActive(int, bool) override {}

    void WaitForSelectPlayer(const Selection& selection, Answer<int> answer) override;
    void WaitForSelectAbility(const Selection& selection, const std::vector<RoleList>& roles,
                              Answer<int, RoleList> answer) override;
    void WaitForHealAndShot(const Selection& heal, const Selection& shot, Answer<int> onHeal,
                            Answer<int> onShot) override;
    void WaitForGuessRole(const Selection& selection, const std::vector<RoleList>&,
                          Answer<int, RoleList> answer) override;

    void StartTimer(PhaseTime time, NightActionState, int, Done onEnd) override;
    void WaitForMayorAction(const SeatIds& defendants, PhaseTime time, Answer<int> answer) override;
    void WaitForDieHardInquiry(PhaseTime time, Answer<bool> answer) override;

protected:
    /// Ends an announcement.
    virtual void Announce(Done done) { done(); }
    static engine::Task<> CallAfter(engine::Object& owner, double seconds, Done done);

private:
    void MakeMind();
    /// Forgets the plans of the last phase and restarts the host timer. False when the phase is over already.
    bool BeginPhase(PhaseTime time);
    /// Runs the action after a random part of the phase, between those two.
    void Plan(PhaseTime time, double earliest, double latest, std::function<void()> action);
    void Listen(const SpeakingTurn& turn);
    int Choose(const Selection& selection);

    GameModel& model_;
    std::mt19937_64 random_;
    std::optional<match::rules::Mind> mind_;
    std::optional<match::rules::Choices> choices_;
    SeatActions actions_;
    Done onTimeout_;
    engine::Lifetime phase_{this}, hostTimer_{this};
    bool isHostTimerActive_ = false;
};

}  // namespace hosted

#pragma once
#include "hosted/ports/seat_ports.h"
#include "match/rules/night.h"

namespace hosted {

class GameModel;

/// The rules' calculations on a model. All that the referee has too is in src/match/rules.
class GameLogicController {
public:
    explicit GameLogicController(GameModel& gameModel) : model_(gameModel) {}

    void GiveRolesToPlayers(const std::vector<RoleList>& shuffledRoles);
    /// The table as it is once the player who was voted out has left.
    std::vector<match::rules::Seat> Seats() const;
    /// The living of Seats(), in today's order.
    SeatIds Round() const;
    /// True when a side has won; sets the model's `IsVavuzWon` then.
    bool CheckGameFinished();

    SeatIds WhoCanBeVoted() const;
    SeatIds CalculateInitialVotes() const;
    SeatIds CalculateFinalVotes() const;
    bool CanMayorAct() const;
    bool AssertBeautifulMind(Pair<int, RoleList> guess) const;

    struct NightChoice {
        MessageOpcodes kind;
        NightActionState state;
        PlayerSelectorType selector;
        SeatIds targets;  // the die-hard's are his answers, 0 and 1
    };
    /// What a seat may do tonight: one choice or none, and two for a Doctor Lecter who also shoots.
    std::vector<NightChoice> NightChoices(int seat) const;
    int GetNightActivePlayerCount() const;
    match::rules::NightOrders Orders() const;
    EndOfTheNightCommandData HandleNightCalculations() const;

    void UpdateBeautifulMindState(int seat) { CountSuccess(seat); }
    void UpdateMayorStats(MayorAction action, const SeatIds& inDefensePlayerIds);
    void UpdateNightMatchStats(const NightResultsData& results);
    MatchStatsData GenerateMatchStats() const;

    int firstRecieverIndex = 0;

private:
    void CountSuccess(int seat);
    GameModel& model_;
};

}  // namespace hosted

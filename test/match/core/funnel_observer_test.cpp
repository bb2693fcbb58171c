/*
 * Feeds the observer a match's messages and compares the funnel steps it reports, in order, with
 * the expected ones. The fixture signs up a guest and finds a match before it starts listening, so
 * steps holds only what the match itself brings.
 */
#include "foundation/analytics/micro_events.h"
#include "match/core/entry/ftue_funnel_match_observer.h"
#include "test/support/match_test.h"

namespace match {
namespace {

using analytics::FtueFunnel;
using Steps = std::vector<std::string>;

/// A new player's first match, on seat 4. The scene has no feature but the observer.
struct FunnelObserver : test::MatchTest {
    FunnelObserver() : MatchTest(FeatureInitializerRepository()) {
        foundation::SetData<foundation::UUID>("u1");
        // The creation time is in seconds: 5,000 milliseconds give 5.
        FtueFunnel::OnGuestSignupSucceeded({{"created_time", engine::UnixMillis() / 1000}});
        FtueFunnel::OnMatchFound(id.Text());
        foundation::Listen<analytics::FtueFunnelEvent>(&Root(), [this](auto& step) { steps.push_back(step.CustomId); });
    }
    Steps steps;
};

TEST_F(FunnelObserver, CountsTheStepsOfAMatchAndHowThePlayerWentOut) {
    StartGame(4);
    Tell(RoleDistributionResponse());
    Tell(DayAnnouncementResponse{.Day = 1});
    Tell(NightAnnouncementResponse());
    // exchange also empties the list, so the next check sees only later steps.
    EXPECT_EQ(std::exchange(steps, {}), (Steps{"11_MatchStarted", "12_FirstDayDone"}));

    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 2});
    // Seat 4 is in both lists, yet one exit is expected, by inactivity. Seat 2's elimination
    // before it adds no step.
    Tell(NightActionResultResponse{.PlayersEliminatedByInactivity = {4}, .PlayersEliminatedByNightActions = {4}});
    Tell(FinishGameResponse());
    EXPECT_EQ(steps,
              (Steps{"Info:Eliminated:Match1_Inactivity_D1", "Exit:InactivityEliminated:Match1", "13_MatchCompleted"}));
}

TEST_F(FunnelObserver, AReplayedEliminationIsNotCountedAgain) {
    StartGame(4);
    TellAgain(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 4});
    Tell(FinishGameResponse());
    EXPECT_EQ(steps, Steps{"13_MatchCompleted"});
}

TEST_F(FunnelObserver, TheGameMastersMatchStartsWithoutARole) {
    GameMasterModeStartGameSuccessResponseModel start;
    start.gameMasterLogicalId = 10;
    Tell(start);
    EXPECT_EQ(steps, Steps());
    start.playerLogicalId = 10;
    // The match counts as started only now that the player's own seat, 10, is the game master's.
    Tell(start);
    EXPECT_EQ(steps, Steps{"11_MatchStarted"});
}

}  // namespace
}  // namespace match

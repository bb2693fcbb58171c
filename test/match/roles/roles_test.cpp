#include "match/core/link/server_clock.h"
#include "match/roles/abilities/mayor.h"
#include "match/roles/abilities/night_abilities.h"
#include "match/roles/votes/voting_turn.h"
#include "match/seats/widgets/seat_marks.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Votes : test::FlowTest {};
struct Abilities : test::FlowTest {
    /// Taps on the player at the seat.
    void TapSeat(int seat) {
        Settle();
        engine::Pointer::Tap(The<PlayerInfoVornViewFactory>().SeatOf(seat));
        Settle();
    }
};

TEST_F(Votes, AreOfferedOncePerTurnToWhoMayVote) {
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(2), .IsVoteAvailable = true}});
    Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = 4});
    loop.Run(1);
    Picture("vote");
    Tap("رأی");
    ASSERT_EQ(Sent<DefenseVoteDemandRequest>().size(), 1u);
    EXPECT_EQ(Sent<DefenseVoteDemandRequest>()[0].Candidate, 2);
    EXPECT_FALSE(Has("رأی"));
}

TEST_F(Abilities, TheDoctorHealsWhoeverIsChosen) {
    model.NightStart = Now(), model.NightEnd = In(30);
    Tell(UseHealAbilityResponse{{.AvailablePlayers = {0, 1, 2, 3}}});
    Picture("doctor_asked");
    Tap("نجاتش بده");
    EXPECT_TRUE(Sent<DoctorHealAbilityRequest>().empty());  // nobody is chosen yet
    TapSeat(3);
    Picture("doctor_chose");
    Tap("نجاتش بده");
    ASSERT_EQ(Sent<DoctorHealAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<DoctorHealAbilityRequest>()[0].TargetId, 3);
    EXPECT_FALSE(At<PlayerSelectionView>(3)->IsSelected());
}

}  // namespace
}  // namespace match

#include "match/core/link/server_clock.h"
#include "match/roles/abilities/mayor.h"
#include "match/roles/abilities/night_abilities.h"
#include "match/roles/popups/toast.h"
#include "match/roles/votes/inquiry.h"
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

TEST_F(Votes, AreForNobodyWhoMayNot) {
    struct { const char* who; std::function<void()> become; bool available; int candidate; } rows[] = {
        {"not allowed", [] {}, false, 2},
        {"the candidate", [] {}, true, 0},
        {"eliminated", [&] { model.EliminatedPlayers = {0}; }, true, 2},
        {"game master", [&] { model.EliminatedPlayers = {}; model.GameMasterId = 0; }, true, 2},
        {"spectator", [&] { model.GameMasterId = GameModel::kNobody; model.IsSpectator = true; }, true, 2}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.who);
        row.become();
        Tell(NormalEliminationVotePlayerTurnResponse{{.TurnDto = Turn(row.candidate), .IsVoteAvailable = row.available}});
        Settle();
        EXPECT_FALSE(Has("رأی"));
    }
}

TEST_F(Votes, OfATurnEndWithIt) {
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(2, 6), .IsVoteAvailable = true}});
    Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = 4});
    loop.Run(3);
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(3, 8), .IsVoteAvailable = true}});
    loop.Run(4);  // the time of the first would be over
    EXPECT_TRUE(Has("رأی"));
    EXPECT_FALSE(At<PlayerTimerView>(2));
    EXPECT_TRUE(At<PlayerTimerView>(3));
    Tell(VoteDemandResponse{.PreviousVoters = {0}, .LastVoterId = 5});  // this player's is counted
    EXPECT_FALSE(Has("رأی"));
    TellAgain(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(6, -1), .IsVoteAvailable = true}});
    EXPECT_TRUE(At<PlayerTimerView>(3));
    loop.Run(5);
    EXPECT_FALSE(At<PlayerTimerView>(3));
}

TEST_F(Abilities, AreOverWithTheNight) {
    model.NightStart = Now(), model.NightEnd = In(10);
    Tell(UseInspectionAbilityResponse{{.AvailablePlayers = {1, 2}}});
    loop.Run(11);
    EXPECT_FALSE(Has("استعلام بگیر"));
    EXPECT_TRUE(Sent<DetectiveInspectionAbilityRequest>().empty());  // nobody was chosen
    Tell(UseInspectionAbilityResponse{{.AvailablePlayers = {1, 2}}});  // too late
    Settle();
    EXPECT_FALSE(Has("استعلام بگیر"));

    model.NightEnd = In(60);
    Tell(UseDoctorLecterVavuzPendingHealResponse{{.AvailableTargets = {1, 2}}});
    TapSeat(2);
    Tell(UseDoctorLecterPendingShotResponse{{.AvailableTargets = {4, 5}}});  // takes its place
    Settle();
    EXPECT_FALSE(Has("تأیید"));
    EXPECT_FALSE(At<PlayerSelectionView>(2)->IsSelected());
    TapSeat(2);  // not offered any more
    TapSeat(4);
    TellAgain(NightToDayTransitionResponse());  // closes it unanswered
    Tell(NightToDayTransitionResponse());
    loop.Run(10);
    EXPECT_FALSE(Has("شلیک کن"));
    EXPECT_TRUE(Sent<DoctorLecterHealAbilityRequest>().empty());
    EXPECT_TRUE(Sent<DoctorLecterShotAbilityRequest>().empty());
    TellAgain(UseHealAbilityResponse{{.AvailablePlayers = {1}}});
    Settle();
    EXPECT_FALSE(Has("نجاتش بده"));
}

TEST_F(Abilities, OfThePsychiatristLeaveASignUntilTheNextNight) {
    model.NightStart = Now(), model.NightEnd = In(20);
    Tell(UsePsychiatristMuteAbilityResponse{{.AvailablePlayers = {1, 2}}});
    TapSeat(1);
    loop.Run(21);  // chosen, but not confirmed
    ASSERT_EQ(Sent<PsychiatristMuteRequest>().size(), 1u);
    EXPECT_EQ(Sent<PsychiatristMuteRequest>()[0].TargetId, 1);
    EXPECT_TRUE(At<PlayerSilenceView>(1));
    Tell(DayToNightTransitionResponse());
    EXPECT_FALSE(At<PlayerSilenceView>(1));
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

TEST_F(Abilities, TheGodfatherShootsOrGuesses) {
    model.NightStart = Now(), model.NightEnd = In(60);
    Tell(UseGodFatherAbilityResponse{{.AvailablePlayers = {1, 2, 3}}});
    Picture("godfather");
    Tap("حس ششم");
    TapSeat(2);
    Tap("ادامه");
    Picture("guess_role");
    Tap("کارآگاه");
    ASSERT_EQ(Sent<SixthSenseAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<SixthSenseAbilityRequest>()[0].TargetId, 2);
    EXPECT_EQ(Sent<SixthSenseAbilityRequest>()[0].PlayerRole, RoleType::DetectiveRoleType);

    Tell(UseGodFatherAbilityResponse{{.AvailablePlayers = {1, 2, 3}}});
    Tap("شلیک");
    TapSeat(3);
    Tap("شلیک کن");
    ASSERT_EQ(Sent<GodFatherShotAbilityRequest>().size(), 1u);
    EXPECT_EQ(Sent<GodFatherShotAbilityRequest>()[0].TargetId, 3);
}

TEST_F(Abilities, TheMayorCancelsTheVoteOrThrowsSomebodyOut) {
    MidDayMayorDecisionMakingPendingResponse decision{.StartTime = Now(), .EndTime = In(30), .AvailableTargets = {4, 5}};
    Tell(decision);
    Picture("mayor");
    Tap("لغو رأی‌گیری");
    EXPECT_EQ(Sent<MayorCancelVotingRequest>().size(), 1u);

    Tell(decision);
    Tap("بیرون کردن");
    TapSeat(5);
    loop.Run(31);  // whoever is chosen when the time is over is out, too
    ASSERT_EQ(Sent<MayorDirectEliminationRequest>().size(), 1u);
    EXPECT_EQ(Sent<MayorDirectEliminationRequest>()[0].TargetId, 5);
    EXPECT_FALSE(Has("بیرونش کن"));
}

TEST_F(Votes, AreWatchedBySpectatorsAlone) {
    const SpectatorNormalEliminationVotePlayerTurnResponse turn{{.TurnDto = Turn(3, 10), .IsVoteAvailable = true}};
    Tell(turn);
    EXPECT_FALSE(At<PlayerTimerView>(3));
    model.IsSpectator = true;
    Tell(turn);
    EXPECT_TRUE(At<PlayerTimerView>(3));
    TellAgain(VoteDemandResponse{.PreviousVoters = {1, 4}, .LastVoterId = 5});
    for (int voter : {1, 4, 5}) EXPECT_TRUE(At<OtherVoteView>(voter)) << voter;
    Settle();
    EXPECT_FALSE(Has("رأی"));
}

TEST_F(Votes, WaitForTheMayorWhoEndsTheDefence) {
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});
    loop.Run(8);
    ASSERT_TRUE(Has("پایان صحبت"));
    Tell(MidDayMayorDecisionMakingAnnouncementResponse{.StartTime = Now(), .EndTime = In(10)});
    loop.Run(2);
    EXPECT_FALSE(Has("پایان صحبت"));
    EXPECT_TRUE(Shows("در انتظار شهردار"));
    Tell(MayorDirectlyEliminatedResponse{.Target = 4});
    loop.Run(2);
    Picture("mayor_used");
    EXPECT_FALSE(Shows("در انتظار شهردار"));
    EXPECT_TRUE(RunUntil([&] { return Shows("۵") && Shows("بیرون"); }));
    Picture("mayor_kicked");
}

TEST_F(Votes, InTheMiddleOfTheDayAreOnAllDefendantsTogether) {
    Tell(VoteDefendantIndicatorResponse{.PreviousDefendants = {}, .LastDefendantId = 2});
    TellAgain(VoteDefendantIndicatorResponse{.PreviousDefendants = {2}, .LastDefendantId = 6});
    Tell(MidDayEliminationVotingResponse{.StartTime = Now(), .EndTime = In(20), .Defendants = {2, 6}});
    Picture("midday_vote");
    Settle();
    engine::Pointer::Tap(The<PlayerInfoVornViewFactory>().SeatOf(6));
    Tap("رأی می‌دهم");
    ASSERT_EQ(Sent<MidDayEliminationVoteDemandRequest>().size(), 1u);
    EXPECT_EQ(Sent<MidDayEliminationVoteDemandRequest>()[0].Candidate, 6);

    Tell(MidDayEliminationVoteResultResponse{.PlayerVoteDtoCollection = {{.PlayerId = 2, .VoteCount = 3}, {.PlayerId = 6, .VoteCount = 5}}});
    loop.Run(14);
    Picture("midday_result");
}

TEST_F(Votes, AndAllElseMayBeCommentedByToastsFiveAtATime) {
    for (int i = 1; i <= 6; ++i) The<ToastViewManager>().Show("پیام " + std::to_string(i), 2);
    loop.Run(1);
    Picture("toasts");
    EXPECT_TRUE(Shows("پیام 5"));
    EXPECT_FALSE(Shows("پیام 6"));
    loop.Run(1.5);
    EXPECT_FALSE(Shows("پیام 5"));
    EXPECT_TRUE(Shows("پیام 6"));
    loop.Run(3);
    EXPECT_FALSE(Shows("پیام 6"));
}

TEST_F(Votes, AnInquiryShowsWhichRolesAreOut) {
    LastInquiryData data{.RevealedRoles = {RoleType::DoctorRoleType, RoleType::NormalVavuzRoleType, RoleType::CitizenRoleType}, .LastInquiryDayNumber = 3};
    auto& inquiry = The<InquiryViewManager>();
    inquiry.PresentInquiry(data);
    inquiry.PresentInquiryButton(data);
    inquiry.ShowInquiryPopup(data);
    loop.Run(3);
    Picture("inquiry");
    EXPECT_TRUE(Shows("دکتر"));
    Tap("Close");
    EXPECT_FALSE(Shows("دکتر"));
    Picture("inquiry_button");
}

}  // namespace
}  // namespace match

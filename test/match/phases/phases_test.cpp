#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/night_report.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/seats/widgets/state_views.h"
#include "match/transport/contract/votes.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Phases : test::FlowTest {};

TEST_F(Phases, NightClearsTheDayAndShowsTheVavuz) {
    auto& speaking = The<PlayerInfoVornViewFactory>().GetOrCreateView<PlayerSilenceView>(3);
    The<UIStateCleaner>().RegisterViewToGetClean<DaySpeakingState>(speaking);
    speaking.Show();
    model.MyRole = RoleType::NormalVavuzRoleType;
    model.MyTeammates = {{.PlayerId = 4, .Role = RoleType::GodFatherRoleType},
                         {.PlayerId = 5, .Role = RoleType::DoctorRoleType}};
    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(60), .NightNumber = 2});
    EXPECT_FALSE(speaking.GetNode().Active());
    speaking.Show();  // comes up while it gets dark
    loop.Run(6);
    EXPECT_FALSE(speaking.GetNode().Active());
    EXPECT_TRUE(Shows("شب دوم"));
    EXPECT_TRUE(At<PlayerRoleCosmeticView>(0) && At<PlayerRoleCosmeticView>(4));
    EXPECT_FALSE(At<PlayerRoleCosmeticView>(5));
    EXPECT_EQ(model.ProgressionRank(), 5);
    Picture("night");

    TellAgain(NightAnnouncementResponse{.NightNumber = 1});
    EXPECT_EQ(model.ProgressionRank(), 5);
}

TEST_F(Phases, DayThatBreaksMeanwhileIsNotTurnedToNight) {
    Tell(IntroNightAnnouncementResponse());
    Tell(DayAnnouncementResponse{.Day = 1});
    loop.Run(12);
    EXPECT_EQ(model.ProgressionRank(), 2);
    EXPECT_TRUE(Shows("روز اول"));
    TellAgain(IntroNightAnnouncementResponse());
    EXPECT_TRUE(Shows("روز اول"));
}

TEST_F(Phases, WhoIsOutIsNamedAndLeavesAGrave) {
    Tell(LeftGameResponseModel{.InactivePlayerId = 6});
    EXPECT_TRUE(At<PlayerConnectionView>(6));
    Tell(NightEliminationResponse{.AlreadyDeadPlayers = {2}, .NewEliminatedPlayers = {1, 6}});
    EXPECT_EQ(model.EliminatedPlayers, (std::set{1, 6}));
    EXPECT_FALSE(At<PlayerEliminatedView>(6));  // after the banner
    loop.Run(1.5);
    Picture("night_elimination");
    loop.Run(6);
    EXPECT_TRUE(At<PlayerEliminatedView>(1) && At<PlayerEliminatedView>(6));
    EXPECT_FALSE(At<PlayerConnectionView>(6));
    Picture("graves");

    TellAgain(EliminatedPlayerAnnouncementResponse{.DeadPlayers = {0}, .EliminatedPlayerId = 44});
    loop.Run(0.2);
    EXPECT_TRUE(At<PlayerEliminatedView>(0));
    EXPECT_FALSE(model.IsAlive(44));  // counted, though nobody sits there
}

TEST_F(Phases, WhoLosesTheLinkIsMarkedUntilTheReturn) {
    model.EliminatedPlayers = {5};
    Tell(LeftGameResponseModel{.InactivePlayerId = 5});
    EXPECT_FALSE(At<PlayerConnectionView>(5));
    TellAgain(LeftGameResponseModel{.InactivePlayerId = 4});
    EXPECT_FALSE(At<PlayerConnectionView>(4));
    Tell(LeftGameResponseModel{.InactivePlayerId = 4});
    Tell(RejoinNotificationResponse{.RejoinedPlayer = 4, .OnlinePlayers = {0, 1, 4, 6, 7, 8, 9}});
    std::set<int> lost;
    for (int seat = 0; seat < 10; ++seat)
        if (At<PlayerConnectionView>(seat)) lost.insert(seat);
    EXPECT_EQ(lost, (std::set{2, 3}));
}

TEST_F(Phases, NightReportTellsWhatHappened) {
    NightActionResultResponse quiet{.PsychiatristMutedPlayer = -1, .PlayersEliminatedByNightActions = {2}};
    EXPECT_EQ(
        The<AnnounceNightEventsPresenter>().BuildNightAnnouncement(quiet),
        "شب گذشته در شهر:\n\nبازیکن ۳ (کاوه) کشته شد.\n\nروان‌پزشک کسی را ساکت نکرد.\n\nجان‌سخت استعلام نخواست.");
    NightActionResultResponse loud{.HasDieHardRequestedInquiry = true,
                                   .PsychiatristMutedPlayer = 5,
                                   .PlayersEliminatedByInactivity = {7},
                                   .PlayersEliminatedByNightActions = {0, 4}};
    EXPECT_EQ(
        The<AnnounceNightEventsPresenter>().BuildNightAnnouncement(loud),
        "شب گذشته در شهر:\n\nبازیکنان ۱ (یعنی تو) و ۵ (Sam_77) کشته شدند.\n\nروان‌پزشک بازیکن ۶ (ساناز) را ساکت کرد.\n\nجان‌سخت استعلام خواست.\n\nبازیکن ۸ (گلناز) به‌خاطر غیبت از بازی بیرون رفت.");

    Tell(loud);
    EXPECT_TRUE(At<PlayerSilenceView>(5));
    loop.Run(0.5);
    EXPECT_TRUE(Shows("بازیکنان ۱ (یعنی تو) و ۵"));
    Picture("night_report");
    loop.Run(7);
    EXPECT_FALSE(Shows("بازیکنان ۱ (یعنی تو) و ۵"));

    loud.PlayersEliminatedByNightActions = {5};
    TellAgain(loud);
    EXPECT_FALSE(At<PlayerSilenceView>(5));  // the dead are silent anyway
    EXPECT_FALSE(Shows("شب گذشته"));
}

TEST_F(Phases, WhoDiedAtNightIsToldAfterTheReportHasBeenRead) {
    Tell(NightActionResultResponse{.PsychiatristMutedPlayer = -1, .PlayersEliminatedByNightActions = {2}});
    loop.Run(1);
    Tell(NightEliminationResponse{.NewEliminatedPlayers = {2}});
    EXPECT_FALSE(model.IsAlive(2)) << "the table counts them out at once";
    loop.Run(5);
    EXPECT_TRUE(Shows("شب گذشته"));
    EXPECT_FALSE(Shows("دیشب شهر کشته داد"));
    loop.Run(2.5);
    EXPECT_FALSE(Shows("شب گذشته"));
    EXPECT_TRUE(Shows("دیشب شهر کشته داد"));
    loop.Run(6);
    EXPECT_TRUE(At<PlayerEliminatedView>(2));
}

}  // namespace
}  // namespace match

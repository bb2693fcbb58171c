/*
 * Tells the table a later phase while an earlier one is still on the screen, then moves the loop's
 * clock on and checks what is shown and what the model holds. One fixture feeds single messages by
 * hand with Tell and TellAgain, so the gap between two messages is just the time that the test
 * runs the loop. The other deals whole matches and plays them until a text or a view turns up.
 * Both judge darkness by the alpha with which a node is drawn, not by whether the node exists.
 */
#include "match/flow/phases/current_phase.h"

#include "match/flow/header/header.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/seats/widgets/state_views.h"
#include "test/match/flow/flow_test.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

// Each step is dereferenced at once, so a match screen must exist and the node must bear this
// exact name and carry a graphic.
double Shade(engine::World& world, const char* node) {
    return world.Find<MatchScreen>()->GetNode().Named(node)->Find<engine::Graphic>()->render_alpha;
}

/// The server goes on while an earlier phase is still being shown.
struct LaterPhase : test::FlowTest {
    double Dark() { return Shade(world, "Dark"); }
    bool IsNight() { return Shade(world, "Sky at night") > 0.5; }
    // The timer's view may not exist yet, hence the first look. Once it exists it can stay with
    // its content switched off, which counts as no countdown.
    bool Counts() {
        return world.Find<HeaderTimerView>() && world.Find<HeaderTimerView>()->GetNode().Named("Content")->Active();
    }
    // The window begins now, so a test that runs the loop for less than these seconds is still
    // inside the night.
    void NightFalls(double seconds) {
        Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(seconds), .NightNumber = 1});
    }
};

TEST_F(LaterPhase, LiftsTheDarkAndKeepsItsOwnTitle) {
    TellAgain(IntroNightAnnouncementResponse());
    loop.Run(2);
    Tell(DayAnnouncementResponse{.Day = 1});
    // After 0.8 s the screen is still almost black. The turn therefore arrives in the middle of
    // the sunrise, and 0.3 s later the dark must be gone entirely, not merely fading.
    loop.Run(0.8);
    EXPECT_GT(Dark(), 0.9);
    Picture("sunrise");
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    // The first day ranks 2, as the second ranks 4 in the tests of the phases. The rank is right
    // before the loop is run again, although the screen is still catching up.
    EXPECT_EQ(model.ProgressionRank(), 2);
    loop.Run(0.3);
    EXPECT_EQ(Dark(), 0);
    EXPECT_FALSE(IsNight());
    loop.Run(6);
    EXPECT_TRUE(Shows("روز اول") && Shows("نوبت: "));
}

TEST_F(LaterPhase, IsNotUndoneByWhatTheNightHadLeftToDo) {
    // Nothing runs the loop between these four messages, so the night's work is still pending when
    // the turn is told. The 8 s that follow end long before the 60 s window, so a countdown that
    // nobody stopped would still be seen.
    NightFalls(60);
    Tell(NightToDayTransitionResponse());
    Tell(DayAnnouncementResponse{.Day = 2});
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    loop.Run(8);
    EXPECT_FALSE(IsNight() || Counts());
    EXPECT_TRUE(Shows("روز دوم") && Shows("نوبت: ") && At<PlayerSpeakView>(3));
}

TEST_F(LaterPhase, HasTheTableWhileANightIsShort) {
    // With 3 s in all, the dark must have lifted by 0.7 s, which leaves 2.3 s of the night with
    // the table in view.
    NightFalls(3);
    loop.Run(0.7);
    EXPECT_EQ(Dark(), 0);
    EXPECT_TRUE(IsNight() && Counts());
}

TEST_F(LaterPhase, LetsResultsFinishInTheirOrder) {
    Tell(MayorDirectlyEliminatedResponse{.Target = 0});
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 0});
    Tell(PlayerDeathResponse());
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    using enum PhaseAnnouncerCustomTextKey;
    // Each wait goes on from the moment at which the last title was found. A title that came and
    // went before its predecessor is missed, so the loop checks the order as well as the presence.
    for (auto& title :
         {GetText(MayorUsedHisAbility), GetText(AndKickOutPlayer, {SeatNumber(0)}),
          GetText(PhaseAnnouncerAssetUniqueIdentifiers::DayEliminatedPlayers), GetText(YouHaveBeenEliminatedFromGame)})
        EXPECT_TRUE(RunUntil([&] { return Shows(title); }, 6)) << title;
    EXPECT_TRUE(At<PlayerSpeakView>(3) && At<PlayerEliminatedView>(0));
}

TEST_F(LaterPhase, SendsAwayABannerWithoutAResult) {
    Tell(DefenseVotingAnnouncementResponse());
    // The banner is cut off in the middle, unlike the results of the test above, which are let
    // through to their end. Half a second after the turn is told its content must be off.
    loop.Run(0.3);
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    loop.Run(0.5);
    EXPECT_FALSE(world.Find<PhaseAnnouncerView>()->GetNode().Named("Content")->Active());
}

TEST_F(LaterPhase, GetsTheWholeCountEvenIfTheOwnVoteCameTooLate) {
    Tell(MidDayEliminationVotingResponse{.StartTime = Now(), .EndTime = In(2), .Defendants = {2, 6}});
    // The tap falls inside the window of 2 s, yet the result arrives before any demand has gone
    // out. Nothing may be sent afterwards, and both counts, 3 and 5, must still reach their seats.
    TapSeat(2);
    Tell(MidDayEliminationVoteResultResponse{
        .PlayerVoteDtoCollection = {{.PlayerId = 2, .VoteCount = 3}, {.PlayerId = 6, .VoteCount = 5}}});
    loop.Run(10);
    EXPECT_TRUE(Sent<MidDayEliminationVoteDemandRequest>().empty());
    EXPECT_TRUE(At<PlayerVotesCountView>(2) && At<PlayerVotesCountView>(6));
    EXPECT_FALSE(Shows("شهر پنهانی رأی می‌دهد"));
}

TEST_F(LaterPhase, DropsATurnThatWasSkippedDuringItsBanner) {
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(0)});
    // The turn's banner is still up after 1.2 s. What would have followed it, the speaker's mark,
    // the countdown and the button to stop talking, must not appear in the 6 s after the next
    // phase was told.
    loop.Run(1.2);
    TellAgain(DefenseVotingAnnouncementResponse());
    loop.Run(6);
    EXPECT_FALSE(At<PlayerSpeakView>(0) || Counts() || Has("پایان صحبت"));
}

TEST_F(LaterPhase, ClosesTheNightReportAndKeepsItsInquiry) {
    Tell(NightActionResultResponse{
        .HasDieHardRequestedInquiry = true,
        .PsychiatristMutedPlayer = GameModel::kNobody,
        .LastInquiryData = {.RevealedRoles = {RoleType::DoctorRoleType}, .LastInquiryDayNumber = 1}});
    loop.Run(0.5);
    ASSERT_TRUE(Shows("شب گذشته در شهر"));
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    // The report has then been open for 0.5 + 2 = 2.5 s and must stay. After another 1.5 s, at 4
    // s, it must be gone, so the turn waits for the reading time but no longer.
    loop.Run(2);
    EXPECT_TRUE(Shows("شب گذشته در شهر")) << "until it has been read";
    loop.Run(1.5);
    EXPECT_FALSE(Shows("شب گذشته در شهر"));
    // The inquiry's roles belong to the model, not to the panel, and must outlive its closing.
    EXPECT_EQ(model.EliminatedCitizenRoles, std::vector{RoleType::DoctorRoleType});
}

// Night 1 comes before day 2, so hearing of it again must leave the day's text where it is.
TEST_F(LaterPhase, StaysOnTheTableWhenAnOlderOneIsToldAgain) {
    TellAgain(DayAnnouncementResponse{.Day = 2});
    TellAgain(NightAnnouncementResponse{.NightNumber = 1});
    EXPECT_TRUE(Shows("شهر بیدار شد"));
}

struct PlayedFlow : test::PlayedMatchTest {};

TEST_F(PlayedFlow, TableTellsEachPhase) {
    Deal(4, RoleType::DoctorRoleType);
    // The order matters: the match is played on from one text to the next and never back, so an
    // entry in the wrong place would wait for a moment that has passed.
    const std::pair<const char*, const char*> moments[] = {{"blind_day", "با هم آشنا شویم"},
                                                           {"intro_night", "واووزها بیدارند"},
                                                           {"speaking", "صحبت می‌کند"},
                                                           {"voting", "وقت رأی‌گیری است"},
                                                           {"defence", "از خودش دفاع می‌کند"},
                                                           {"last_vote", "چه کسی از شهر بیرون برود؟"},
                                                           {"farewell", "یک صندلی خالی شد"},
                                                           {"dusk", "غروب شد"},
                                                           {"night", "اما همه نخوابیده‌اند"},
                                                           {"dawn", "سپیده زد"}};
    for (auto& [name, text] : moments) {
        ASSERT_TRUE(PlayUntil([&] { return Shows(text); })) << name;
        loop.Run(2.5);
        Picture(std::string("flow_") + name);
    }
}

TEST_F(PlayedFlow, FastMatchHidesNoSpeaker) {
    changeRules = [](auto& rules) { rules.cards.clear(); };  // they show for as long as it takes to read them
    Deal(4, RoleType::DoctorRoleType, 8);
    // The condition doubles as a probe: whenever it is asked while a speaker's title exists, it
    // counts that moment and whether the dark covered it. The lower bound on the first count keeps
    // the test from passing because hardly any speaker was seen.
    int speaking = 0, hidden = 0;
    ASSERT_TRUE(PlayUntil([&] {
        if (world.Find<SpeakerTitleView>()) {
            ++speaking;
            hidden += Shade(world, "Dark") > 0.5;
        }
        return Shows("روز دوم") && world.Find<SpeakerTitleView>();
    }));
    EXPECT_GT(speaking, 20);
    EXPECT_LE(hidden, 1) << "no longer than the frame in which the second day's first turn begins";
}

}  // namespace
}  // namespace match

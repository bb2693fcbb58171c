/*
 * Plays whole days of an open game against the practice server and checks that boards and events
 * follow. A test changes the server or the clock, then either asks for a fresh look through the
 * signal or waits until the game notices by itself, and at last reads the labels on the screen.
 * The signal leaves a pause between looks, so each helper that expects one waits longer than that
 * pause.
 */
#include <gmock/gmock.h>

#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "practice/finished_match.h"
#include "seasons/liveops/live_ops_popups.h"
#include "test/support/home_test.h"
#include "test/support/shipped_data.h"
#include "ui/home/home_board.h"

using namespace foundation;
using namespace seasons;

namespace {

/// Boards and events in a game that stays open while days go by.
struct OpenBoards : test::HomeTest {
    void SetUp() override {
        test::UseShippedData(server, "boards.json");
        ComeHome();
    }
    // Tells the server's listeners about a finished match, as if it had been played there. The
    // game itself hears nothing of it, so a new score can reach the screen only through a request.
    void Win(int cups) {
        for (auto& listener : server.matchListeners)
            listener({.player = me, .type = "server_authoritative", .won = true, .cups = cups});
    }
    void LookAgain() {
        LookAgainSignal::Get().Request();
        Settle(LookAgainSignal::kPauseSeconds + 1);
    }
    // Unlike LookAgain this sends no request: the game has to notice the new time by itself within
    // the pause and 6 seconds.
    void PassHours(int hours) {
        epoch += std::int64_t(hours) * 3'600'000;
        Settle(LookAgainSignal::kPauseSeconds + 6);
    }
    // Takes the first active label whose path ends this way, and gives an empty text if there is
    // none, so it can be polled before the page exists.
    std::string TextOf(const std::string& path) {
        for (auto* label : world.FindAll<engine::Label>())
            if (label->GetNode().Path().ends_with(path) && label->GetNode().Active()) return label->Text();
        return "";
    }
    std::string OwnScore() { return TextOf("Own/Score/CupAmount"); }
    std::vector<std::string> EventsAtHome() {
        std::vector<std::string> names;
        for (auto& icon : ServiceLocator::Find<ui::HomeBoard>().Icons(ui::HomeIcon::Side::Left))
            if (icon.name.starts_with("Event")) names.push_back(icon.text);
        return names;
    }
};

// The own score adds up over the wins: 25, then 25 + 30 = 55, then 65. The middle part checks that
// a look from the home page costs no leaderboard request, and that the score is brought up to date
// on the next visit instead.
TEST_F(OpenBoards, ShowWhatIsTrueAtEachVisitAndEachLook) {
    Win(25);
    Tap("برترین‌ها");
    ASSERT_TRUE(RunUntil([&] { return OwnScore() == "۲۵"; })) << OwnScore();
    Tap("هفتگی");
    Settle(1);

    Win(30);
    LookAgain();
    EXPECT_EQ(OwnScore(), "۵۵");
    Tap("خانه");
    Settle(1);
    Win(10);
    const auto requests = server.Calls("GET /api/leaderboard/{id}/").size();
    LookAgain();
    EXPECT_EQ(server.Calls("GET /api/leaderboard/{id}/").size(), requests) << "nobody looks at it";
    Tap("برترین‌ها");
    EXPECT_TRUE(RunUntil([&] { return OwnScore() == "۶۵"; })) << OwnScore();
    EXPECT_TRUE(Shows("این هفته")) << "the chosen board stays";
}

TEST_F(OpenBoards, StayOnTheScreenWhileTheirScoresChange) {
    Tap("برترین‌ها");
    ASSERT_TRUE(RunUntil([&] { return Has("Leaderboard_Row"); }));
    Settle(2);
    const auto clearestRow = [&] {
        double opacity = 0;
        for (auto* group : world.FindAll<engine::CanvasGroup>())
            if (group->GetNode().name == "Leaderboard_Row") opacity = std::max(opacity, group->alpha);
        return opacity;
    };
    Win(25);
    LookAgainSignal::Get().Request();
    // Stops at the first sign of the new data, be it the score or a fading row. A longer wait
    // could miss a short flicker, which the 30 single frames after it would reveal.
    ASSERT_TRUE(RunUntil([&] { return OwnScore() == "۲۵" || clearestRow() < 1; }));
    for (int frame = 0; frame < 30; ++frame) {
        loop.Frame();
        ASSERT_EQ(clearestRow(), 1) << frame;
    }
    EXPECT_EQ(OwnScore(), "۲۵");
}

// After 24 hours a new round has begun, so yesterday's 25 must go without the player doing
// anything and without an error message.
TEST_F(OpenBoards, BeginAnewAtMidnight) {
    Win(25);
    Tap("برترین‌ها");
    ASSERT_TRUE(RunUntil([&] { return OwnScore() == "۲۵"; })) << OwnScore();
    PassHours(24);
    EXPECT_NE(OwnScore(), "۲۵") << "of yesterday";
    EXPECT_FALSE(Has("Popup_Message"));
}

// The second event is opened before it begins. The same open page must gain its play button after
// two days and lose it after two more.
TEST_F(OpenBoards, TheEventsOfTheDayAreInReach) {
    const auto first = EventsAtHome();
    ASSERT_EQ(first.size(), 2u);
    Tap("Event 2");
    Tap("بستن");
    ASSERT_TRUE(Says("تا شروع رویداد"));
    PassHours(48);  // now it runs
    EXPECT_FALSE(Shows("تا شروع رویداد"));
    EXPECT_TRUE(Has("Play"));
    PassHours(48);
    EXPECT_FALSE(Has("Play"));

    const auto idOfFirst = [] { return Data<LiveOpsShownPopupIds>(); };
    const std::string shown = idOfFirst();
    Popups().CloseAllPopups();
    // A week later the event runs again under another id, so the stored ids of shown introductions
    // change.
    PassHours(24 * 7);
    Popups().CloseAllPopups();
    EXPECT_NE(idOfFirst(), shown) << "this week's run has introduced itself";
}

TEST_F(OpenBoards, AServerWithoutEventsIsNotAskedForThemWithoutEnd) {
    // The fault has no repeat count, so it lasts for the whole test. In 300 seconds after a look
    // at most two more requests may follow.
    server.Fail("GET /api/event/", practice::Fault::Parse("404 not_found"));
    const auto before = server.Calls("GET /api/event/").size();
    LookAgain();
    Settle(300);
    EXPECT_LT(server.Calls("GET /api/event/").size(), before + 3);
}

}  // namespace

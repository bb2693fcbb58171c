/*
 * Checks how the game learns the server's time: in the background, with repeated attempts, and
 * without troubling the player. One test feeds scripted answers to the startup handler and reads
 * the clock that results. The others launch the game and count the calls, watching that no retry
 * button appears.
 */
#include "app/startup/game_startup_flow_handler.h"
#include "foundation/application/scene_controller.h"
#include "foundation/services/game_events.h"
#include "foundation/util/utility.h"
#include "test/support/account_test.h"
#include "test/support/start_test.h"
#include "ui/popups/base_popup.h"

namespace app {
namespace {

namespace Utility = foundation::Utility;
using practice::Fault;

// The practice server takes method and path in one string, while the scripted one below takes them
// apart.
constexpr const char* kTime = "GET /api/common/configuration/time";
constexpr const char* kRetryButton = "تلاش دوباره";

struct ServerTime : test::StartTest {};

struct OddServerTime : test::AccountTest {};

TEST_F(OddServerTime, AResponseWithoutATimeIsNotBelieved) {
    constexpr const char* kPath = "/api/common/configuration/time";
    const std::int64_t serverSeconds = epoch / 1000 + 3600;
    // Rounded to whole hours, so the few seconds that the loop runs don't count, but an offset of
    // 3600 seconds reads as 1.
    auto hoursAhead = [] {
        return std::chrono::round<std::chrono::hours>(Utility::GetDateTimeUtc().time_since_epoch() -
                                                      foundation::TimeSpan(engine::UnixMillis()))
            .count();
    };
    // Starts without an offset. An answer wrongly taken as a time would then show up as a
    // difference.
    Utility::SetServerTime(epoch / 1000);
    http.others = test::FakeHttp::Script{.delay = 100};
    // The two single answers are used up first, one without the field and one with null. Only the
    // third request gets a time, one hour ahead.
    http.Once("GET", kPath, engine::Json::Object());
    http.Once("GET", kPath, engine::Json{{"time", nullptr}});
    http.On("GET", kPath, engine::Json{{"time", serverSeconds}});
    Service<GameStartupFlowHandler>();
    foundation::Raise(foundation::GameOpened_GameStartupEvent());
    loop.Run(3);
    // After three seconds both useless answers have come and the clock is unchanged. The next
    // attempt falls into the four seconds after that.
    EXPECT_EQ(http.Count("GET", kPath), 2u);
    EXPECT_EQ(hoursAhead(), 0);
    loop.Run(4);
    EXPECT_EQ(hoursAhead(), 1);
}

TEST_F(ServerTime, IsAskedForInTheBackgroundUntilItComes) {
    server.Fail(kTime, Fault::Parse("500 broken x3"));
    Launch();
    ASSERT_TRUE(ComesHome());
    // Stops at the button too, so a button that appears before the fourth call isn't missed. Three
    // failures and one success make four calls, and no fifth may follow.
    ASSERT_TRUE(RunUntil([&] { return Shows(kRetryButton) || server.Calls(kTime).size() == 4; }));
    EXPECT_FALSE(Shows(kRetryButton));
    EXPECT_FALSE(RunUntil([&] { return server.Calls(kTime).size() > 4; }, 20));
}

TEST_F(ServerTime, ALateFailureDisturbsNoMatch) {
    world.Define("Match", [](engine::Node& root) { root.AddChild("Popups").Add<ui::PopupsCanvasHolderObject>(); });
    // Only the first call is late, so its failure comes when the match is already active. The
    // second call shows that it was noticed.
    server.Fail(kTime, Fault::Parse("late 100 x1"));
    Launch();
    ASSERT_TRUE(ComesHome());
    world.Load("Match");
    ASSERT_TRUE(RunUntil([&] { return Shows(kRetryButton) || server.Calls(kTime).size() == 2; }));
    EXPECT_FALSE(Shows(kRetryButton));

    // At the start this event leads on to the home scene. Raised during a match, it must not pull
    // the player out.
    foundation::Raise(foundation::AuthenticatedSuccessfully_GameStartupEvent());
    EXPECT_FALSE(RunUntil([&] { return world.ActiveScene() != "Match"; }, 5)) << "home is entered only from the start";
}

}  // namespace
}  // namespace app

/*
 * Checks when the LookAgain event is raised after requests, returns of the network or the app, and
 * at set times. The fixture counts the events while the test loop moves time forward. Reasons that
 * come within the pause after an event are put off and merged, so the tests compare counts before
 * and after that pause.
 */
#include "foundation/application/look_again.h"

#include "engine/app/app.h"
#include "foundation/util/utility.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

using namespace std::chrono_literals;

struct LookingAgain : test::GameTest {
    LookingAgain() {
        ServiceLocator::Init();
        ServiceLocator::Register(engine::Make<BasicEventManager>());
        LookAgainSignal::Get();
        Listen<LookAgain>(listener.get(), [this] { ++count; });
        // Lets a whole pause pass first, so that a test's first reason isn't held back by an
        // earlier one.
        loop.Run(LookAgainSignal::kPauseSeconds);
    }
    LookAgainSignal& Signal() { return LookAgainSignal::Get(); }
    engine::Own<engine::Object> listener = engine::Make<engine::Object>();
    int count = 0;
};

TEST_F(LookingAgain, ReasonsThatComeTogetherAreOneEvent) {
    engine::App::paused.Raise(true);
    Signal().Request();
    loop.Run(60);
    EXPECT_EQ(count, 0) << "in the background";
    Signal().NoteReachable(false);
    engine::App::paused.Raise(false);
    Signal().NoteReachable(true);
    loop.Run(2);
    EXPECT_EQ(count, 1);
    Signal().NoteReachable(false);
    Signal().NoteReachable(true);
    loop.Run(2);
    EXPECT_EQ(count, 1) << "too soon after the last";
    loop.Run(LookAgainSignal::kPauseSeconds);
    EXPECT_EQ(count, 2) << "but not forgotten";
}

TEST_F(LookingAgain, ANetworkThatFailsNowAndThenMakesFewEvents) {
    for (int second = 0; second < 600; ++second) {
        // The network is lost on even seconds and back on odd ones: 300 returns in ten minutes,
        // yet only 4 to 8 events.
        Signal().NoteReachable(second % 2);
        loop.Run(1);
    }
    EXPECT_GT(count, 3);
    EXPECT_LT(count, 9);
    loop.Run(600);
    // Drops what the calm time itself may have added, so that only the next return is counted.
    count = 0;
    Signal().NoteReachable(false);
    Signal().NoteReachable(true);
    loop.Run(2);
    EXPECT_EQ(count, 1) << "at once after a calm time";
}

TEST_F(LookingAgain, ACountdownsEndIsAReason) {
    const DateTime now = Utility::GetDateTimeUtc();
    Signal().RequestAt(now + 2h);
    Signal().RequestAt(now + 1h);
    // A time already past raises nothing and doesn't displace the two ahead. Those come due at
    // 3600 and 7200 seconds: none by 3500, one by 3700, two by 7300.
    Signal().RequestAt(now - 1h);
    loop.Run(3500);
    EXPECT_EQ(count, 0);
    loop.Run(200);
    EXPECT_EQ(count, 1);
    loop.Run(3600);
    EXPECT_EQ(count, 2);
}

}  // namespace
}  // namespace foundation

/*
 * Checks when startup loads are run, repeated and given up, on a loop whose time the tests move
 * themselves. The fake loads write their name and start time to a static list, and the tests count
 * the entries. A test first fills the task list, then calls ExecuteTasks, then lets the loop run.
 * The windows passed to the loop are chosen around the attempt times, so a change to the pauses
 * between attempts shifts what the counts should be.
 */
#include "app/startup/game_startup_sequential_task_executor.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/event_manager.h"
#include "test/support/game_test.h"

namespace app {
namespace {

struct StartupData : test::GameTest {
    StartupData() {
        foundation::ServiceLocator::Init();
        // The locator must be initialised before services are added to it.
        foundation::AddServices<foundation::BasicEventManager, foundation::DataManager,
                                foundation::FeatureInitBufferService>();
        // The list is static so that loads without captures can reach it, which is why entries of
        // an earlier test must be dropped here.
        runs.clear();
    }
    // The start is noted before the first suspension, so a run counts as soon as it is begun. The
    // name is taken by value because the coroutine still holds it after the caller has returned.
    static engine::Task<foundation::LoadOutcome> Run(std::string name, foundation::LoadOutcome outcome) {
        runs.emplace_back(name, engine::Loop::Get().real.now);
        co_await engine::Seconds(1);
        co_return outcome;
    }
    static int Count(const std::string& name) {
        return int(std::count_if(runs.begin(), runs.end(), [&](auto& run) { return run.first == name; }));
    }
    static bool IsReady(const std::string& key) {
        return foundation::ServiceLocator::Find<foundation::FeatureInitBufferService>().IsReady(key);
    }
    engine::Own<GameStartupSequentialTaskExecutor> executor = engine::Make<GameStartupSequentialTaskExecutor>();
    static inline std::vector<std::pair<std::string, double>> runs;
};

TEST_F(StartupData, EachLoadHasFiveAttemptsOfItsOwn) {
    foundation::FeatureSetup::Get().startupTasks = {
        {"good", [] { return Run("good", true); }},
        {"bad", [] { return Run("bad", false); }, "badKey"},
        {"broken",
         []() -> engine::Task<foundation::LoadOutcome> {
             // Throws before it ever suspends. Its noted time is a plain 0 and can't be compared
             // with the others.
             runs.emplace_back("broken", 0);
             throw std::runtime_error("broken");
         }},
    };
    std::vector<std::string> counted;
    foundation::Listen<analytics::OnGettingDataError>(
        executor.get(), [&](const analytics::OnGettingDataError& event) { counted.push_back(event.CustomId); });
    executor->ExecuteTasks();
    EXPECT_EQ(runs.size(), 3u) << "all at once";
    EXPECT_FALSE(IsReady("badKey"));
    // A failing load takes 1 s and starts again 0.5 s later: starts at 0, 1.5, 3, 4.5 and 6, with
    // the last one ending at 7.
    loop.Run(7.6);
    EXPECT_TRUE(IsReady("badKey")) << "nobody waits for what is given up";
    EXPECT_EQ(Count("good"), 1);
    EXPECT_EQ(Count("bad"), 5);
    EXPECT_EQ(Count("broken"), 5);
    // Ten attempts fail in total, yet there are two events, so they don't go by attempt.
    EXPECT_EQ(counted, std::vector<std::string>(2, "DataCollection"));
    EXPECT_EQ(TakeErrors().size(), 5u);
    // Leaves the starts of "bad" in their order, so that the first two entries are neighbouring
    // attempts. It must come after the counts above.
    std::erase_if(runs, [](auto& run) { return run.first != "bad"; });
    EXPECT_NEAR(runs[1].second - runs[0].second, 1.5, 0.05);
}

TEST_F(StartupData, WhatABadStartCostComesLater) {
    static bool isServerUp;
    // Run gets the value at the moment an attempt starts, so a change affects later attempts and
    // not one that is under way. The assignment is separate because a static is initialised once.
    isServerUp = false;
    foundation::AddStartupTask({"emotes", [] { return Run("emotes", isServerUp); }, "emotesKey", 1});
    executor->ExecuteTasks();
    // The first attempt ends at 1 s, and a second would not start before 1.5 s.
    loop.Run(1.2);
    EXPECT_TRUE(IsReady("emotesKey")) << "nobody waits for a second attempt";
    loop.Run(60);
    const int tried = Count("emotes");
    // At the first pace of 1.5 s there would be about forty attempts by now.
    EXPECT_LE(tried, 8) << "less often, the longer it lasts";
    isServerUp = true;
    loop.Run(65);
    EXPECT_EQ(Count("emotes"), tried + 1);
    loop.Run(200);
    EXPECT_EQ(Count("emotes"), tried + 1) << "once it is there, nobody asks again";
}

TEST_F(StartupData, ARefusedLoadIsNotAskedForAgain) {
    const auto refuse = [] {
        foundation::LoadOutcome refused = false;
        refused.isRefused = true;
        return Run("levels", refused);
    };
    foundation::AddStartupTask({"levels", refuse, "levelsKey"});
    executor->ExecuteTasks();
    // Five attempts take about 7 s. The long rest shows that a refusal, unlike the plain failure
    // above, isn't followed by later attempts.
    loop.Run(300);
    EXPECT_TRUE(IsReady("levelsKey"));
    EXPECT_EQ(Count("levels"), 5);
}

TEST_F(StartupData, AnotherPlayersDataAreLoadedAnew) {
    foundation::AddStartupTask({"pass", [] { return Run("pass", true); }, "passKey"});
    foundation::AddStartupTask({"bad", [] { return Run("bad", false); }});
    executor->ExecuteTasks();
    // A second call while the first loads are under way starts nothing new.
    executor->ExecuteTasks();
    loop.Run(1.2);
    EXPECT_EQ(Count("pass"), 1);
    EXPECT_TRUE(IsReady("passKey"));

    // At 1.2 s "bad" has failed once and would be due again at 1.5 s. The end of the account has
    // to cancel that and also take back the key that was ready.
    foundation::EndAccount();
    loop.Run(10);
    EXPECT_EQ(Count("bad"), 1) << "not tried again for an account that has left";
    EXPECT_FALSE(IsReady("passKey"));
    executor->ExecuteTasks();
    EXPECT_EQ(Count("pass"), 2);

    loop.Run(20);  // by now it is tried in the background
    foundation::EndAccount();
    const int tried = Count("bad");
    loop.Run(200);
    EXPECT_EQ(Count("bad"), tried);
}

}  // namespace
}  // namespace app

#include "app/startup/game_startup_sequential_task_executor.h"
#include "foundation/data/data_manager.h"
#include "test/support/game_test.h"

namespace app {
namespace {

struct StartupData : test::GameTest {
    StartupData() {
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
        runs.clear();
    }
    static engine::Task<bool> Run(std::string name, bool succeeds) {
        runs.emplace_back(name, engine::Loop::Get().real.now);
        co_await engine::Seconds(1);
        co_return succeeds;
    }
    static int Count(const std::string& name) {
        return int(std::count_if(runs.begin(), runs.end(), [&](auto& run) { return run.first == name; }));
    }
    static inline std::vector<std::pair<std::string, double>> runs;
};

TEST_F(StartupData, EachLoadHasFiveAttemptsOfItsOwn) {
    auto executor = engine::Make<GameStartupSequentialTaskExecutor>(std::vector<StartupTask>{
        {"good", [] { return Run("good", true); }},
        {"bad", [] { return Run("bad", false); }},
        {"broken",
         []() -> engine::Task<bool> {
             runs.emplace_back("broken", 0);
             throw std::runtime_error("broken");
         }},
    });
    executor->ExecuteTasks();
    EXPECT_EQ(runs.size(), 3u) << "all at once";
    loop.Run(20);
    EXPECT_EQ(Count("good"), 1);
    EXPECT_EQ(Count("bad"), 5);
    EXPECT_EQ(Count("broken"), 5);
    EXPECT_EQ(TakeErrors().size(), 5u);
    std::erase_if(runs, [](auto& run) { return run.first != "bad"; });
    EXPECT_NEAR(runs[1].second - runs[0].second, 1.5, 0.05);
}

TEST_F(StartupData, AnotherPlayersDataAreLoadedAnew) {
    auto executor = engine::Make<GameStartupSequentialTaskExecutor>(
        std::vector<StartupTask>{{"pass", [] { return Run("pass", true); }}});
    for (auto [player, expected] : {std::pair("7", 1), {"7", 1}, {"8", 2}, {"7", 3}}) {
        foundation::SetData<foundation::ID>(std::string(player));
        executor->ExecuteTasks();
        EXPECT_EQ(Count("pass"), expected) << player;
    }
    loop.Run(2);
}

}  // namespace
}  // namespace app

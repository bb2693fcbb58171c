#include "app/startup/game_startup_sequential_task_executor.h"

#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"

namespace app {

using foundation::StartupTimeline;

void GameStartupSequentialTaskExecutor::ExecuteTasks() {
    const std::string player = foundation::Data<foundation::ID>();
    if (player_ == player) return;
    player_ = player;
    launch_.End();
    for (auto& task : tasks)
        RunTaskWithRetry(task).StopWith(launch_);
}

engine::Task<> GameStartupSequentialTaskExecutor::RunTaskWithRetry(StartupTask task) {
    const std::string label = std::string("Task.") + task.name;
    for (int attempt = 1; attempt <= MaxRetryAttempts; ++attempt) {
        if (attempt > 1) co_await engine::Seconds(0.5);
        StartupTimeline::Begin(label);
        bool succeeded = false;
        try {
            auto run = task.run();
            succeeded = co_await run;
        } catch (...) {
            engine::LogException(task.name);
        }
        StartupTimeline::Mark(label + (succeeded ? ".out" : ".fail"));
        if (succeeded) co_return;
    }
    foundation::LogWarning(std::string("[GameStartupSequentialTaskExecutor] ") + task.name + " failed after " +
                           std::to_string(MaxRetryAttempts) + " attempts.");
}

}  // namespace app

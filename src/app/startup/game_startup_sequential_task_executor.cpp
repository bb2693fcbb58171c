#include "app/startup/game_startup_sequential_task_executor.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"

namespace app {

using namespace foundation;

namespace {

const std::string kLogPrefix = "[GameStartupSequentialTaskExecutor] ";

std::string InScene(const StartupTask& task) {
    return std::string(task.name) + " in scene [" + engine::World::Get().ActiveScene() + "]";
}

}  // namespace

void GameStartupSequentialTaskExecutor::ExecuteTasks() {
    if (std::exchange(*_didStartForegroundTasks, true)) return;
    for (auto& task : FeatureSetup::Get().startupTasks)
        RunTaskWithRetry(task).StopWith(AccountLifetime());
}

engine::Task<> GameStartupSequentialTaskExecutor::RunTaskWithRetry(StartupTask task) {
    Outcome outcome = task.run ? Outcome::Failed : Outcome::Succeeded;
    for (int attempt = 1; outcome != Outcome::Succeeded && attempt <= MaxRetryAttempts; ++attempt) {
        if (attempt > 1) co_await engine::Seconds(RetryDelaySeconds);
        auto run = RunAttempt(task, attempt);
        outcome = co_await run;
    }
    if (outcome != Outcome::Succeeded) {
        LogWarning(kLogPrefix + (outcome == Outcome::Threw ? "Task threw after " : "Task failed after ") +
                   std::to_string(MaxRetryAttempts) + " attempts.");
        Raise(analytics::OnGettingDataError("DataCollection"), this);
    }
    ServiceLocator::Find<FeatureInitBufferService>().MarkReady(task.readyKey);
}

engine::Task<GameStartupSequentialTaskExecutor::Outcome> GameStartupSequentialTaskExecutor::RunAttempt(StartupTask task,
                                                                                                       int attempt) {
    const std::string label = std::string("Task.") + task.name;
    const std::string count = " (attempt " + std::to_string(attempt) + "/" + std::to_string(MaxRetryAttempts) + ")";
    const double startedAt = engine::Loop::Get().real.now;
    StartupTimeline::Begin(label);
    LogInfo(kLogPrefix + "Calling " + InScene(task) + count);

    Outcome outcome = Outcome::Threw;
    try {
        auto run = task.run();
        outcome = co_await run ? Outcome::Succeeded : Outcome::Failed;
    } catch (...) {
        engine::LogException(task.name);
    }
    const bool succeeded = outcome == Outcome::Succeeded;

    const int milliseconds = int((engine::Loop::Get().real.now - startedAt) * 1000);
    StartupTimeline::Mark(label + (succeeded ? ".out" : ".fail"));
    LogInfo(kLogPrefix + InScene(task) + (succeeded ? " succeeded" : " failed") + " after " +
            std::to_string(milliseconds) + " ms" + count);
    co_return outcome;
}

}  // namespace app

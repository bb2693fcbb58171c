/*
 * Calls each start-up task a limited number of times in quick succession, marks its ready key
 * whatever came of it, and goes on in the background with one that plainly failed. Both retry
 * loops go through RunAttempt, which turns a reply, a refusal or an exception into one Outcome,
 * and that value steers them.
 */
#include "app/startup/game_startup_sequential_task_executor.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"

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
    // A task without a function counts as done: it skips the loop, and its key is still marked
    // below.
    Outcome outcome = task.run ? Outcome::Failed : Outcome::Succeeded;
    // Refusals and exceptions are tried again here too. With 3 attempts a task is called at once,
    // then up to twice more, each time after 0.5 s.
    for (int attempt = 1; outcome != Outcome::Succeeded && attempt <= task.attempts; ++attempt) {
        if (attempt > 1) co_await engine::Seconds(RetryDelaySeconds);
        outcome = co_await RunAttempt(task, attempt);
    }
    if (outcome != Outcome::Succeeded) {
        LogWarning("{}{}{} attempts.", kLogPrefix,
                   outcome == Outcome::Threw ? "Task threw after " : "Task failed after ", task.attempts);
        Raise(analytics::OnGettingDataError("DataCollection"), this);
    }
    // Reached after success and failure alike, so a marked key does not prove that the data came.
    ServiceLocator::Find<FeatureInitBufferService>().MarkReady(task.readyKey);
    // A refusal or an exception ends the matter here.
    if (outcome == Outcome::Failed) RunUntilItSucceeds(task).StopWith(AccountLifetime());
}

/// A bad moment at the start costs no feature for the rest of the run.
engine::Task<> GameStartupSequentialTaskExecutor::RunUntilItSucceeds(StartupTask task) {
    RetryPause pause(LongestPauseSeconds);
    // The count goes on from the quick attempts: after 3 of them the first one here is logged as
    // 4/3.
    int attempt = task.attempts;
    do {
        co_await pause.Next();
    } while (co_await RunAttempt(task, ++attempt) == Outcome::Failed);
}

engine::Task<GameStartupSequentialTaskExecutor::Outcome> GameStartupSequentialTaskExecutor::RunAttempt(StartupTask task,
                                                                                                       int attempt) {
    const std::string label = std::string("Task.") + task.name;
    const std::string count = fmt::format(" (attempt {}/{})", attempt, task.attempts);
    const double startedAt = engine::Loop::Get().real.now;
    StartupTimeline::Begin(label);
    LogInfo("{}Calling {}{}", kLogPrefix, InScene(task), count);

    // Stays as it is when the task throws, since the catch block only logs.
    Outcome outcome = Outcome::Threw;
    try {
        const LoadOutcome loaded = co_await task.run();
        outcome = loaded ? Outcome::Succeeded : loaded.isRefused ? Outcome::Refused : Outcome::Failed;
    } catch (...) {
        engine::LogException(task.name);
    }
    const bool succeeded = outcome == Outcome::Succeeded;

    const int milliseconds = int((engine::Loop::Get().real.now - startedAt) * 1000);
    StartupTimeline::Mark(label + (succeeded ? ".out" : ".fail"));
    LogInfo("{}{}{} after {} ms{}", kLogPrefix, InScene(task), succeeded ? " succeeded" : " failed", milliseconds,
            count);
    co_return outcome;
}

}  // namespace app

#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_setup.h"

namespace app {

/// Runs the features' start-up tasks, all at once, right after the sign-in. Nobody waits for it: a feature learns of
/// its data through the FeatureInitBufferService.
class GameStartupSequentialTaskExecutor final : public engine::Object {
public:
    static constexpr double RetryDelaySeconds = 0.5, LongestPauseSeconds = 60;

    /// Once for each account. What is still being tried when the account ends is given up.
    void ExecuteTasks();

private:
    engine::Task<> RunTaskWithRetry(foundation::StartupTask task);
    enum class Outcome { Succeeded, Failed, Refused, Threw };
    engine::Task<Outcome> RunAttempt(foundation::StartupTask task, int attempt);
    engine::Task<> RunUntilItSucceeds(foundation::StartupTask task);

    foundation::PerAccount<bool> _didStartForegroundTasks;
};

}  // namespace app

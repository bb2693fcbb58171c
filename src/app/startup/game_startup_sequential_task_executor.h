#pragma once
#include "engine/kernel/task.h"

namespace app {

/// One load of the player's data. It says whether it went well; one that did not is tried again.
struct StartupTask {
    const char* name;
    engine::Task<bool> (*run)();
};
const std::vector<StartupTask>& StartupTasks();  // startup_tasks.cpp

/// Loads everything that the home scene and the features show, all at once, right after the sign-in. Nobody waits for
/// it: a feature learns of its data through the FeatureInitBufferService.
class GameStartupSequentialTaskExecutor final : public engine::Object {
public:
    static constexpr int MaxRetryAttempts = 5;
    explicit GameStartupSequentialTaskExecutor(std::vector<StartupTask> tasks = StartupTasks())
        : tasks(std::move(tasks)) {}

    /// Once for each player: after a change of accounts everything is loaded anew.
    void ExecuteTasks();
    /// Gives up what is still tried. The next player's data are loaded even if it is the same player.
    void Reset() {
        launch_.End();
        player_.reset();
    }

private:
    engine::Task<> RunTaskWithRetry(StartupTask task);
    const std::vector<StartupTask> tasks;
    std::optional<std::string> player_;
    engine::Lifetime launch_{this};
};

}  // namespace app

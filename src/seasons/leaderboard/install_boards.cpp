/*
 * Registers the leaderboard manager and the live events as services, and adds a startup task that
 * loads the board types.
 */
#include "seasons/leaderboard/install_boards.h"

#include "foundation/application/feature_setup.h"
#include "seasons/liveops/live_ops_controller.h"

using namespace foundation;

namespace seasons {
namespace {

/// Never retried: the page asks again.
engine::Task<bool> LoadLeaderboardTypes() {
    auto request =
        ServiceLocator::Find<LeaderboardManager>().GetLeaderboardTypesFromServer(LeaderboardManager::Source::Startup);
    // The result is dropped, so a failed load also reports true.
    co_await request;
    co_return true;
}

}  // namespace

void InstallBoards() {
    AddServices<LeaderboardManager, LiveOpsEvents>();
    AddStartupTask({.name = "GetLeaderboardTypes", .run = Run<LoadLeaderboardTypes>});
}

}  // namespace seasons

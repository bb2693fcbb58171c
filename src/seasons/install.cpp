/*
 * Sets up the seasons features, the boards first and then the season pass.
 */
#include "seasons/install.h"

#include "foundation/application/feature_setup.h"
#include "seasons/leaderboard/install_boards.h"
#include "seasons/pass/install_season_pass.h"

namespace seasons {

using namespace foundation;

void Install() {
    InstallBoards();
    InstallSeasonPass();
}

}  // namespace seasons

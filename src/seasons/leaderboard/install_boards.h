#pragma once

namespace seasons {

/// The leaderboards and the events.
void InstallBoards();

}  // namespace seasons

#pragma once

namespace seasons {

void InstallSeasonPass();

}  // namespace seasons

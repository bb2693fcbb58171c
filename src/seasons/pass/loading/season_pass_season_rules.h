#pragma once
#include <algorithm>

#include "foundation/util/date_time.h"

namespace seasons {

struct SeasonPassSeasonRules {
    static constexpr int NoStoredSeasonId = -1;

    /// Nothing when the start is no whole number of Unix seconds.
    static std::optional<foundation::DateTime> GetFinishUtc(const std::string& startDate, int durationSeconds);
    /// Older versions stored the season's finish time in place of its id.
    static bool IsNewSeason(int storedSeasonId, int seasonId, const std::string& legacyFinishUnixSeconds,
                            foundation::DateTime seasonFinishUtc);
    static int ClampLastSeenProgress(int lastSeen, int score) { return std::max(0, std::min(lastSeen, score)); }
};

struct SeasonPassSeasonStateTracker {
    /// Resets what is shown once a season, if this season is another than the last one.
    static void OnSeasonLoaded(int seasonId, foundation::DateTime seasonFinishUtc);
};

}  // namespace seasons

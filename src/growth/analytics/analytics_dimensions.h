#pragma once

namespace growth {

/// Tells GameAnalytics the two things by which the studio sorts players: the store and the cohort.
void SetAnalyticsDimensions();

}  // namespace growth

// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "matchside/tv/reduv_od_providers.h"

/// Made-up lists, for working on the popup without a server.
namespace matchside {

struct MockReduvOdCategoriesProvider {
    /// Both, whatever the configuration says.
    static std::vector<ReduvOdCategory> GetCategories();
};

struct MockReduvOdMatchesProvider {
    /// The only page: VIP matches for that filter, otherwise mixed ones.
    static std::vector<ReduvOdMatch> GetMatches(ReduvOdTagFilter filter);
};

/// Opens the live-match list with those. Its matches can't be watched.
void OpenMockLiveList();

}  // namespace matchside

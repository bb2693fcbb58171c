#pragma once
#include "matchside/tv/reduv_od_model.h"
#include "ui/lists/paged_list.h"

namespace matchside {

enum class ReduvOdTagFilter { All, Vip, Untagged };
using ReduvOdMatchesPage = ui::ListPage<ReduvOdMatch>;

struct LocalReduvOdCategoriesProvider {
    /// Those that the server's configuration leaves on.
    static std::vector<ReduvOdCategory> GetCategories();
};

struct MetaServerReduvOdMatchesProvider {
    /// The page with this key, which is empty for the first. A category pages through the VIP matches and then, unless
    /// it is the VIP tab, through the untagged ones. Empty pages are skipped.
    static engine::Task<ui::PageResult<ReduvOdMatch>> GetMatches(ReduvOdCategory category, std::string pageKey);
};

}  // namespace matchside

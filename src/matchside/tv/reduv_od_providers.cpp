#include "matchside/tv/reduv_od_providers.h"

#include "engine/device/texts.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "net/http/main_server_request.h"
#include "net/http/paged.h"

namespace matchside {
namespace {

using Config = ReduvOdVipRemoteConfigCache;

constexpr int kDefaultPageSize = 20;
constexpr int kMaxEmptyPages = 20;  // in a row, so that a faulty server isn't followed for ever

std::string TagTypeParam(ReduvOdTagFilter filter) {
    if (filter == ReduvOdTagFilter::All) return "";
    return "&tag_type=" + (filter == ReduvOdTagFilter::Vip ? std::to_string(kSpecialTagTypeId) : "none");
}

struct ReduvOdListMatchesRequest : net::Request<net::Paged<ReduvOdMatch>> {
    ReduvOdListMatchesRequest(int pageSize, ReduvOdTagFilter filter, int page)
        : Request(GET, Path("/api/match/?page_size={}&tv_available=true&page={}", pageSize, std::max(1, page)) +
                           TagTypeParam(filter)) {}
};

/// Where a tab's paging stands. The key of a page is its number, negative among the untagged matches.
struct PageCursor {
    ReduvOdTagFilter filter = ReduvOdTagFilter::Vip;
    int page = 1;

    static PageCursor FromKey(const std::string& key) {
        const int number = ui::PageNumber(key);
        return {number > 0 ? ReduvOdTagFilter::Vip : ReduvOdTagFilter::Untagged, std::abs(number)};
    }
    std::string Key() const { return std::to_string(filter == ReduvOdTagFilter::Vip ? page : -page); }

    /// Empty when nothing follows.
    std::string NextKey(const ReduvOdCategory& category, bool filterHasMore) const {
        if (filterHasMore) return PageCursor{filter, page + 1}.Key();
        if (filter == ReduvOdTagFilter::Vip && !category.IsVip) return PageCursor{ReduvOdTagFilter::Untagged}.Key();
        return "";
    }
};

}  // namespace

std::vector<ReduvOdCategory> LocalReduvOdCategoriesProvider::GetCategories() {
    std::vector<ReduvOdCategory> categories;
    if (Config::IsGeneralTabEnabled(true)) categories.push_back({"normal", engine::Texts::Get("tv.tab.normal"), false});
    if (Config::IsVipTabEnabled(true)) categories.push_back({"vip", engine::Texts::Get("tv.tab.vip"), true});
    return categories;
}

engine::Task<ui::PageResult<ReduvOdMatch>> MetaServerReduvOdMatchesProvider::GetMatches(ReduvOdCategory category,
                                                                                        std::string pageKey) {
    for (int emptyPages = 0; emptyPages < kMaxEmptyPages; ++emptyPages) {
        const PageCursor cursor = PageCursor::FromKey(pageKey);
        auto request =
            ReduvOdListMatchesRequest(Config::GetListPageSize(kDefaultPageSize), cursor.filter, cursor.page).Send();
        auto response = co_await request;
        if (!response) break;
        pageKey = cursor.NextKey(category, response->HasNext());
        if (!response->Results.empty() || pageKey.empty())
            co_return ReduvOdMatchesPage{std::move(response->Results), pageKey};
    }
    co_return std::nullopt;
}

}  // namespace matchside

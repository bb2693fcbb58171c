/*
 * Cuts one numbered page out of a list, with links to its neighbours.
 */
#include "practice/paging.h"

#include "practice/server.h"

namespace practice {

Json RequestedPage(const Call& call, const PagedList& list) {
    const auto page = std::size_t(std::max(1, call.Number("page", 1)));
    // With 45 items in pages of 20, page 3 covers indices 40 to 44 and has no next link. Page 4
    // would start at 60, past the end, so it is empty but still links back.
    const std::size_t end = std::min(list.count, page * list.pageSize);
    const auto linkTo = [&](std::size_t number) {
        const std::string query = list.query.empty() ? "" : list.query + "&";
        return Json(fmt::format("{}{}?{}page={}", call.server.Address(), call.request.path, query, number));
    };
    Json results = Json::Array();
    for (std::size_t index = (page - 1) * list.pageSize; index < end; ++index)
        results.Add(list.describe(index));
    return {{"count", list.count},
            {"next", end < list.count ? linkTo(page + 1) : Json()},
            {"previous", page > 1 ? linkTo(page - 1) : Json()},
            {"results", results}};
}

}  // namespace practice

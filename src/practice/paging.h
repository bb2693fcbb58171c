#pragma once
#include <functional>

#include "practice/call.h"

namespace practice {

/// A list that is sent in numbered pages.
struct PagedList {
    std::size_t count = 0;
    std::size_t pageSize = 0;
    std::function<Json(std::size_t index)> describe;  // called only for the items of the requested page
    std::string query = "";                           // what the links to other pages keep, such as "search=owl"
};

/// The page that the call's "page" names, counted from 1: {"count", "next", "previous", "results"}.
Json RequestedPage(const Call& call, const PagedList& list);

}  // namespace practice

#pragma once
#include "engine/kernel/record.h"

namespace net {

/// The "page" parameter of a link.
std::optional<int> PageNumberOf(const std::string& link);

/// One page of a list of the main server. Pages count from 1.
template <class T> struct Paged {
    std::vector<T> Results;
    int Count = 0;               // over all pages
    std::string Next, Previous;  // links; empty at the ends
    FIELDS(kSnakeCase, Results, kLenient, Count, Next, Previous)

    bool HasNext() const { return !Next.empty(); }
    std::optional<int> NextPage() const { return PageNumberOf(Next); }
};

}  // namespace net

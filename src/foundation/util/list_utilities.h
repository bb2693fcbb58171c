// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <algorithm>
#include <functional>
#include <vector>

namespace foundation::Utility {

template <class T, class... More> std::vector<T> AppendLists(std::vector<T> first, const More&... more) {
    (first.insert(first.end(), more.begin(), more.end()), ...);
    return first;
}

/// The same, skipping null lists.
template <class T> std::vector<T> JoinLists(std::initializer_list<const std::vector<T>*> lists) {
    std::vector<T> joined;
    for (auto* list : lists)
        if (list) joined.insert(joined.end(), list->begin(), list->end());
    return joined;
}

enum class SortOrder { Ascending, Descending };

/// Sorts in place by a key, given as a function or a member. Items with equal keys keep their order.
template <class T, class Key> void QuickSort(std::vector<T>& list, Key key, SortOrder order = SortOrder::Ascending) {
    if (order == SortOrder::Ascending)
        std::ranges::stable_sort(list, std::less(), key);
    else
        std::ranges::stable_sort(list, std::greater(), key);
}

}  // namespace foundation::Utility

#pragma once
#include "engine/kernel/strings.h"

namespace assets {

/// The entry whose `Id` is `id`, in any letter case and without the blanks around it; or null.
template <class Entry> const Entry* FindById(const std::vector<Entry>& entries, std::string_view id) {
    const std::string wanted = engine::Trimmed(id);
    for (auto& entry : entries)
        if (engine::EqualsIgnoringCase(entry.Id, wanted)) return &entry;
    return nullptr;
}

}  // namespace assets

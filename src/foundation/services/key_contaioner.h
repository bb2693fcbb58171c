// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/record.h"

namespace foundation {

enum class KeyEnums { SecKey, Default };

struct KeyConfigStruct {
    KeyEnums key = KeyEnums::SecKey;
    std::string value;
    FIELDS(key, value)
};

/// Named keys in the build's configuration. `SecKey` enciphers the messages of client-hosted matches.
struct KeyContaioner {
    std::vector<KeyConfigStruct> keys;
    FIELDS(keys)

    /// The value of the first entry with that key.
    std::optional<std::string> GetKeyDetail(KeyEnums keyEnum) const {
        const auto entry = std::ranges::find(keys, keyEnum, &KeyConfigStruct::key);
        if (entry == keys.end()) return std::nullopt;
        return entry->value;
    }
};

}  // namespace foundation

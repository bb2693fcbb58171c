#pragma once
#include <istream>
#include <iterator>

#include "engine/kernel/strings.h"

namespace foundation {

/// MD5 as 32 hex digits in lower case: for stable buckets and names, not for secrets.
struct MD5Hasher {
    static std::string GetHash(std::string_view bytes) { return engine::Md5(bytes); }
    static std::string GetHash(std::istream& stream) {
        return GetHash(std::string(std::istreambuf_iterator<char>(stream), {}));
    }
};

}  // namespace foundation

#pragma once
#include <initializer_list>

#include "engine/kernel/json.h"

namespace net {

/// A literal with one {} for each of so many values. Another count doesn't compile.
template <std::size_t Count> struct PathPattern {
    consteval PathPattern(const char* pattern) : text(pattern) {
        std::size_t found = 0;
        for (auto at = text.find("{}"); at != text.npos; at = text.find("{}", at + 2))
            ++found;
        if (found != Count) throw "the path needs one {} for each value";
    }
    std::string_view text;
};

std::string FillPath(std::string_view pattern, const engine::Json::List& values);

/// Puts strings, numbers and booleans into a path or a query, escaped: Path("/api/group/{}/?name={}", id, name).
template <class... Values> std::string Path(PathPattern<sizeof...(Values)> pattern, const Values&... values) {
    return FillPath(pattern.text, engine::Json::List{engine::Json(values)...});
}

/// Appends parameters, escaped. Those that are null or an empty string are left out.
std::string WithQuery(std::string path, const engine::Json::Map& parameters);

}  // namespace net

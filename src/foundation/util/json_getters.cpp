#include "foundation/util/json_getters.h"

#include <charconv>

#include "engine/kernel/clock.h"
#include "foundation/util/log.h"

namespace foundation::NodeJsonExtention {
namespace {

template <class N> N Number(const Json& node, std::string_view key, N missing) {
    const Json& value = node[key];
    if (value.IsNull()) return missing;
    if (value.IsNumber()) {
        if constexpr (std::is_integral_v<N>) {
            if (value.IsInt() && std::in_range<N>(value.Int())) return N(value.Int());
        } else
            return value.Number();
    }
    if (value.IsString()) {
        std::string_view text = value.String();
        while (!text.empty() && text.front() == ' ')
            text.remove_prefix(1);
        while (!text.empty() && text.back() == ' ')
            text.remove_suffix(1);
        N number{};
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error == std::errc() && end == text.data() + text.size()) return number;
    }
    throw engine::JsonError(std::string(key) + ": no number fits " + value.Text());
}

}  // namespace

Json Get(const Json& node, std::string_view key) { return node.Has(key) ? node[key] : Json("-1"); }

std::string GetString(const Json& node, std::string_view key, std::string missing) {
    if (!node.Has(key)) return missing;
    const Json& value = node[key];
    return value.IsString() ? value.String() : value.IsNull() ? "" : value.Text();
}

int GetInt(const Json& node, std::string_view key, int missing) { return Number(node, key, missing); }
std::int64_t GetLong(const Json& node, std::string_view key, std::int64_t missing) {
    return Number(node, key, missing);
}
double GetDouble(const Json& node, std::string_view key, double missing) { return Number(node, key, missing); }

bool GetBoolean(const Json& node, std::string_view key, bool missing) {
    const Json& value = node[key];
    if (value.IsNull()) return missing;
    if (value.IsBool()) return value.Bool();
    for (const char* word : {"true", "True"})
        if (value == Json(word)) return true;
    for (const char* word : {"false", "False"})
        if (value == Json(word)) return false;
    return Number(node, key, 0.0) != 0;
}

const Json& GetJsonArray(const Json& node, std::string_view key) {
    static const Json none = Json::Array();
    if (!node.Has(key)) return none;
    node[key].Items();  // throws for anything else
    return node[key];
}

const Json& GetJsonNode(const Json& node, std::string_view key) {
    static const Json none = "";
    return node.Has(key) ? node[key] : none;
}

DateTime GetDateTime(const Json& node, std::string_view key) {
    if (node.Has(key)) {
        if (auto time = ParseDateTime(GetString(node, key))) return *time;
        LogWarning(std::string(key) + " it is not date format!");
    }
    return DateTime(TimeSpan(engine::UnixMillis()));
}

}  // namespace foundation::NodeJsonExtention

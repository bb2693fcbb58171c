#include "engine/kernel/record.h"

#include <glib.h>

#include "engine/kernel/strings.h"

namespace engine::record {
namespace {

/// At "Url" in "ImageUrl", and at "Key" in "APIKey".
bool BeginsWord(std::string_view name, std::size_t at) {
    if (at == 0 || !g_ascii_isupper(name[at]) || name[at - 1] == '_') return false;
    return !g_ascii_isupper(name[at - 1]) || (at + 1 < name.size() && g_ascii_islower(name[at + 1]));
}

const Json& MemberOf(const Json& object, std::string_view key, bool ignoreCase) {
    if (ignoreCase && object.IsMap())
        for (auto& [name, value] : object.Members())
            if (EqualsIgnoringCase(name, key)) return value;
    return object[key];
}

template <class N> std::optional<N> ParseNumber(std::string_view text) {
    N number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

}  // namespace

std::string KeyOfMember(std::string_view name, bool snakeCase) {
    if (name.ends_with('_')) name.remove_suffix(1);  // a private member
    if (!snakeCase) return std::string(name);
    std::string key;
    for (std::size_t at = 0; at < name.size(); ++at) {
        if (BeginsWord(name, at)) key += '_';
        key += g_ascii_tolower(name[at]);
    }
    return key;
}

const Json& Find(const Json& object, std::string_view dottedKey, bool ignoreCase) {
    const auto dot = dottedKey.find('.');
    const Json& member = MemberOf(object, dottedKey.substr(0, dot), ignoreCase);
    return dot == dottedKey.npos ? member : Find(member, dottedKey.substr(dot + 1), ignoreCase);
}

void Put(Json& object, std::string_view dottedKey, Json value) {
    const auto dot = dottedKey.find('.');
    const auto key = dottedKey.substr(0, dot);
    if (dot == dottedKey.npos) {
        object.Set(key, std::move(value));
        return;
    }
    Json inner = object[key];
    Put(inner, dottedKey.substr(dot + 1), std::move(value));
    object.Set(key, std::move(inner));
}

Json AsNumber(const Json& value) {
    if (value.IsNumber()) return value;
    const std::string text = Trimmed(value.String());
    if (auto whole = ParseNumber<std::int64_t>(text)) return *whole;
    if (auto real = ParseNumber<double>(text); real && std::isfinite(*real)) return *real;
    throw JsonError("expected a number in place of a text");
}

bool AsBool(const Json& value) {
    if (value.IsBool()) return value.Bool();
    const std::string word = Lower(value.Or(std::string()));
    if (word == "true" || word == "false") return word == "true";
    return AsNumber(value).Number() != 0;
}

std::string AsString(const Json& value) { return value.IsNumber() || value.IsBool() ? value.Text() : value.String(); }

}  // namespace engine::record

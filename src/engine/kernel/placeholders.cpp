#include "engine/kernel/placeholders.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "engine/kernel/utf8.h"

namespace engine {
namespace {

struct Placeholder {
    std::string name;
    std::size_t end = 0;
    std::optional<std::string_view> one, other;  // of {0:coin|coins}

    std::string_view For(const std::string& argument) const {
        if (!one) return argument;
        return utf8::LatinDigits(argument) == "1" ? *one : *other;
    }
};

/// The placeholder that begins there, if one does.
std::optional<Placeholder> PlaceholderAt(std::string_view text, std::size_t at) {
    const std::size_t end = text[at] == '{' ? text.find('}', at) : text.npos;
    if (end == text.npos) return {};
    const std::string_view inner = text.substr(at + 1, end - at - 1);
    const std::size_t colon = inner.find(':');
    Placeholder found{.name = std::string(inner.substr(0, colon)), .end = end + 1};
    if (colon == inner.npos) return found;
    const std::size_t bar = inner.find('|', colon);
    if (bar == inner.npos) return {};
    found.one = inner.substr(colon + 1, bar - colon - 1);
    found.other = inner.substr(bar + 1);
    return found;
}

}  // namespace

std::string Filled(const std::string& text, const std::map<std::string, std::string>& arguments) {
    // One pass: a player's name that reads "{1}" stays as it is.
    std::string filled;
    for (std::size_t at = 0; at < text.size();) {
        const auto placeholder = PlaceholderAt(text, at);
        const auto argument = placeholder ? arguments.find(placeholder->name) : arguments.end();
        if (argument != arguments.end()) {
            filled += placeholder->For(argument->second);
            at = placeholder->end;
        } else {
            filled += text[at++];
        }
    }
    return filled;
}

std::string Filled(const std::string& text, const std::vector<std::string>& arguments) {
    std::map<std::string, std::string> named;
    for (auto& argument : arguments)
        named.emplace(std::to_string(named.size()), argument);
    return Filled(text, named);
}

}  // namespace engine

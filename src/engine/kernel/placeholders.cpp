#include "engine/kernel/placeholders.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "engine/kernel/utf8.h"

namespace engine {
namespace {

struct Placeholder {
    std::size_t index = 0, end = 0;
    std::optional<std::string_view> one, other;  // of {0:coin|coins}

    std::string_view For(const std::string& argument) const {
        if (!one) return argument;
        return utf8::LatinDigits(argument) == "1" ? *one : *other;
    }
};

/// The placeholder that begins there, if one does.
std::optional<Placeholder> PlaceholderAt(std::string_view text, std::size_t at) {
    constexpr std::size_t kMostDigits = 2;
    const std::size_t end = text[at] == '{' ? text.find('}', at) : text.npos;
    if (end == text.npos) return {};
    const std::string_view inner = text.substr(at + 1, end - at - 1);
    const std::size_t digits = std::min(inner.find_first_not_of("0123456789"), inner.size());
    if (digits == 0 || digits > kMostDigits) return {};
    Placeholder found{.index = std::stoul(std::string(inner.substr(0, digits))), .end = end + 1};
    if (digits == inner.size()) return found;
    const std::size_t bar = inner.find('|');
    if (inner[digits] != ':' || bar == inner.npos) return {};
    found.one = inner.substr(digits + 1, bar - digits - 1);
    found.other = inner.substr(bar + 1);
    return found;
}

}  // namespace

std::string Filled(const std::string& text, const std::vector<std::string>& arguments) {
    // One pass: a player's name that reads "{1}" stays as it is.
    std::string filled;
    for (std::size_t at = 0; at < text.size();) {
        const auto placeholder = PlaceholderAt(text, at);
        if (placeholder && placeholder->index < arguments.size()) {
            filled += placeholder->For(arguments[placeholder->index]);
            at = placeholder->end;
        } else {
            filled += text[at++];
        }
    }
    return filled;
}

}  // namespace engine

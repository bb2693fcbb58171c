/*
 * Reads unique ids from text, makes new ones at random and takes them from Json, keeping them in
 * one form: lower case with hyphens.
 */
#include "match/transport/contract/guid.h"

#include <cctype>
#include <random>

namespace match {

std::optional<Guid> Guid::Parse(std::string_view text) {
    constexpr std::size_t kDigits = 32;
    // One pair of braces or parentheses is dropped before the length is checked, so 38 characters
    // become 36.
    if ((text.starts_with('{') && text.ends_with('}')) || (text.starts_with('(') && text.ends_with(')')))
        text = text.substr(1, text.size() - 2);
    Guid id;
    const bool hyphens = text.size() == id.text_.size();
    if (!hyphens && text.size() != kDigits) return std::nullopt;
    auto next = text.begin();
    // The default text serves as the pattern. With hyphens all 36 places take a character; without
    // them the 4 hyphen places are skipped and the other 32 do, so next never runs past the end.
    for (char& place : id.text_) {
        if (place == '-' && !hyphens) continue;
        // The cast matters because isxdigit and tolower are undefined for negative values other
        // than EOF.
        const auto c = static_cast<unsigned char>(*next++);
        if (place == '-' ? c != '-' : !std::isxdigit(c)) return std::nullopt;
        place = char(std::tolower(c));
    }
    return id;
}

Guid Guid::New() {
    std::random_device random;
    Guid id;
    for (char& c : id.text_)
        if (c != '-') c = "0123456789abcdef"[random() % 16];
    // Places 14 and 19 begin the third and fourth groups, where the UUID layout keeps version and
    // variant. They are set after the loop, which would overwrite them.
    id.text_[14] = '4';  // made at random
    id.text_[19] = "89ab"[random() % 4];
    return id;
}

}  // namespace match

void engine::JsonForm<match::Guid>::Read(const Json& from, match::Guid& to) {
    auto id = match::Guid::Parse(from.String());
    if (!id) throw JsonError("expected a unique id in place of " + from.Text());
    // Assigned only after the check, so a failed read leaves the old id in place.
    to = *id;
}

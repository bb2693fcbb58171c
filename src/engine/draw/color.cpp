/*
 * Converts colours from and to hex text with two digits for each channel.
 */
#include "engine/draw/color.h"

#include <charconv>

namespace engine {

Color Color::Parse(std::string_view text) {
    std::uint32_t value = 0;
    const char* end = text.data() + text.size();
    bool whole = (text.size() == 7 || text.size() == 9) && text[0] == '#';
    if (whole) {
        auto [read, error] = std::from_chars(text.data() + 1, end, value, 16);
        // Parsing stops at the first character that is no hex digit, so "#12G456" ends early and
        // is refused.
        whole = error == std::errc() && read == end;
    }
    if (!whole) throw std::runtime_error("'" + std::string(text) + "' is no colour: expected #RRGGBB or #RRGGBBAA");
    // "#FF000080" splits into FF0000 and an alpha of 128/255, about 0.5.
    return text.size() == 7 ? Hex(value) : Hex(value >> 8, (value & 255) / 255.);
}

std::string Color::Text() const {
    auto part = [](double share) { return unsigned(std::lround(std::clamp(share, 0., 1.) * 255)); };
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", part(r), part(g), part(b), part(a));
}

}  // namespace engine

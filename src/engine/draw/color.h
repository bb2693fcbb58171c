/*
 * A colour as four doubles, where 0 to 1 is the visible range, with ways to make, mix and tint it.
 * Channels aren't clamped here; Text does that when it writes them.
 */
#pragma once
#include <cstdint>

#include "engine/kernel/type.h"

namespace engine {

struct Color {
    double r = 1, g = 1, b = 1, a = 1;
    // Bits above the lowest 24 are dropped.
    static constexpr Color Hex(std::uint32_t rgb, double alpha = 1) {
        return {((rgb >> 16) & 255) / 255., ((rgb >> 8) & 255) / 255., (rgb & 255) / 255., alpha};
    }
    /// "#RRGGBB" or "#RRGGBBAA"; throws for anything else.
    static Color Parse(std::string_view text);
    std::string Text() const;  // "#RRGGBBAA"
    Color WithAlpha(double alpha) const { return {r, g, b, alpha}; }
    // A share of 0 gives `from` and 1 gives `to`; beyond that the line simply goes on.
    static Color Mix(Color from, Color to, double share) {
        return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share,
                from.a + (to.a - from.a) * share};
    }
    /// Multiplies the channels: a tint.
    friend Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    bool operator==(const Color&) const = default;
};
// Clear is white too, so a mix of both changes the alpha alone.
inline constexpr Color kWhite{1, 1, 1, 1}, kClear{1, 1, 1, 0};

inline void Read(const Json& from, Color& to, Node&) { to = Color::Parse(from.String()); }

}  // namespace engine

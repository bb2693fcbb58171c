#pragma once
#include "engine/draw/color.h"
#include "engine/kernel/record.h"

namespace engine {

/// A range; in a file [2, 5], or one number for both ends.
struct Span {
    double from = 0, to = 0;
    double At(double share) const { return from + (to - from) * share; }
};
template <> struct JsonForm<Span> {
    static void Read(const Json& from, Span& to);
    static Json Write(const Span& from);
};

/// A particle effect, as in resources/effects/NAME.json. In layout units, seconds and counterclockwise degrees.
struct Effect {
    std::vector<std::string> looks{"disc"};  // each particle picks one: "square", "disc", "glow" or a sprite
    std::vector<std::string> colors;         // each particle picks one as its tint
    int burst = 0;                           // how many come at once at the start ...
    double rate = 0;                         // ... and how many in each second
    double seconds = 0;                      // how long they come; then it is over, or begins again with `loop`
    bool loop = false;
    /// The spawn area: left, bottom, right, top as fractions of the rectangle.
    std::vector<double> place{0.5, 0.5, 0.5, 0.5};
    Span life{1, 1}, speed, direction{0, 360}, size{30, 30}, turn, spin;
    double gravity = 0;  // downwards, in units per second squared
    double drag = 0;     // the share of its speed that one loses in a second
    double sway = 0;     // how far it swings from side to side
    double flutter = 0;  // how often it turns over in a second, as paper does
    /// Curves of [fraction of life, factor] for the size and the alpha.
    std::vector<std::vector<double>> grow{{0, 1}}, fade{{0, 1}};

    FIELDS(looks, colors, burst, rate, seconds, loop, place, life, speed, direction, size, turn, spin, gravity, drag,
           sway, flutter, grow, fade)

    /// Cached; throws when it is missing or invalid.
    static std::shared_ptr<const Effect> Named(const std::string& name);
    static std::shared_ptr<const Effect> Parse(const Json& json);
    std::vector<Color> tints;  // `colors`, read
};
inline void Read(const Json& from, std::shared_ptr<const Effect>& to, Node&) {
    to = from.IsString() ? Effect::Named(from.String()) : Effect::Parse(from);
}

}  // namespace engine

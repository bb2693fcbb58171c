#include "engine/motion/tween.h"

namespace engine {
namespace {

/// Each family as it speeds up; the other two forms are made from it.
double SpeedUp(int family, double t, double overshoot) {
    switch (family) {
    case 0: return 1 - std::cos(t * M_PI / 2);
    case 1: return t * t;
    case 2: return t * t * t;
    case 3: return t * t * t * t;
    case 4: return t * t * t * t * t;
    case 5: return t <= 0 ? 0 : std::pow(2, 10 * (t - 1));
    case 6: return 1 - std::sqrt(std::max(0.0, 1 - t * t));
    case 7: return t * t * ((overshoot + 1) * t - overshoot);
    case 8: {
        if (t <= 0) return 0;
        const double period = 0.3, swing = std::max(1.0, overshoot), lag = period / (2 * M_PI) * std::asin(1 / swing);
        return -swing * std::pow(2, 10 * (t - 1)) * std::sin((t - 1 - lag) * 2 * M_PI / period);
    }
    default: {  // a ball's bounces, seen backwards
        struct Bounce {
            double end, middle, height;
        };
        for (auto& b : {Bounce{1, 0, 0}, {2, 1.5, 0.75}, {2.5, 2.25, 0.9375}, {2.75, 2.625, 0.984375}}) {
            const double from_middle = (1 - t) - b.middle / 2.75;
            if (1 - t <= b.end / 2.75) return 1 - (7.5625 * from_middle * from_middle + b.height);
        }
        return 0;
    }
    }
}

/// There and back `overshoot` times, rounded up: an odd number ends at the end, an even one where it began.
double FlashShare(int form, double t, double overshoot) {
    const int flashes = std::max(1, int(std::ceil(overshoot)));
    const double end = flashes % 2;
    if (t >= 1) return end;
    const double way = std::max(0.0, t) * flashes, part = way - std::floor(way);
    const double value = int(way) % 2 ? 1 - part : part;
    return form == 0 ? value * t : form == 1 ? end + (value - end) * (1 - t) : value;
}

}  // namespace

double Eased(Ease ease, double t, double overshoot) {
    if (ease == Ease::Linear) return t;
    const int family = (int(ease) - 1) / 3, form = (int(ease) - 1) % 3;
    if (family == 10) return FlashShare(form, t, overshoot);
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    if (form == 0) return SpeedUp(family, t, overshoot);
    if (form == 1) return 1 - SpeedUp(family, 1 - t, overshoot);
    if (ease == Ease::InOutBack) overshoot *= 1.525;  // half the way has to swing as far as the whole
    return t < 0.5 ? SpeedUp(family, 2 * t, overshoot) / 2 : 1 - SpeedUp(family, 2 - 2 * t, overshoot) / 2;
}

}  // namespace engine

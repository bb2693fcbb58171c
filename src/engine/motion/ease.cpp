#include "engine/motion/tween.h"

namespace engine {
namespace {

// In the order of `Ease`, which lists the three forms of each family.
enum class Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce, Flash };
enum class Form { In, Out, InOut };
constexpr int kForms = 3;

/// The ease-in curve of a family; the other two forms are derived from it.
double EaseIn(Family family, double t, double overshoot) {
    switch (family) {
    case Family::Sine: return 1 - std::cos(t * M_PI / 2);
    case Family::Quad: return t * t;
    case Family::Cubic: return t * t * t;
    case Family::Quart: return t * t * t * t;
    case Family::Quint: return t * t * t * t * t;
    case Family::Expo: return t <= 0 ? 0 : std::pow(2, 10 * (t - 1));
    case Family::Circ: return 1 - std::sqrt(std::max(0.0, 1 - t * t));
    case Family::Back: return t * t * ((overshoot + 1) * t - overshoot);
    case Family::Elastic: {
        if (t <= 0) return 0;
        const double period = 0.3, swing = std::max(1.0, overshoot), lag = period / (2 * M_PI) * std::asin(1 / swing);
        return -swing * std::pow(2, 10 * (t - 1)) * std::sin((t - 1 - lag) * 2 * M_PI / period);
    }
    default: {  // a ball's bounces, seen backwards
        struct Bounce {
            double end, middle, height;
        };
        for (auto& b : {Bounce{1, 0, 0}, {2, 1.5, 0.75}, {2.5, 2.25, 0.9375}, {2.75, 2.625, 0.984375}}) {
            const double fromMiddle = (1 - t) - b.middle / 2.75;
            if (1 - t <= b.end / 2.75) return 1 - (7.5625 * fromMiddle * fromMiddle + b.height);
        }
        return 0;
    }
    }
}

/// There and back `overshoot` times, rounded up: an odd number ends at the end, an even one where it began.
double FlashShare(Form form, double t, double overshoot) {
    const int flashes = std::max(1, int(std::ceil(overshoot)));
    const double end = flashes % 2;
    if (t >= 1) return end;
    const double way = std::max(0.0, t) * flashes, part = way - std::floor(way);
    const double value = int(way) % 2 ? 1 - part : part;
    return form == Form::In ? value * t : form == Form::Out ? end + (value - end) * (1 - t) : value;
}

}  // namespace

double Eased(Ease ease, double t, double overshoot) {
    if (ease == Ease::Linear) return t;
    const auto family = Family((int(ease) - 1) / kForms);
    const auto form = Form((int(ease) - 1) % kForms);
    if (family == Family::Flash) return FlashShare(form, t, overshoot);
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    if (form == Form::In) return EaseIn(family, t, overshoot);
    if (form == Form::Out) return 1 - EaseIn(family, 1 - t, overshoot);
    if (ease == Ease::InOutBack) overshoot *= 1.525;  // half the way has to swing as far as the whole
    return t < 0.5 ? EaseIn(family, 2 * t, overshoot) / 2 : 1 - EaseIn(family, 2 - 2 * t, overshoot) / 2;
}

}  // namespace engine

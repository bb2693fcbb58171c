/*
 * Builds the motions behind the Tween factories, which move, tint, fade, fill, scroll, punch and
 * shake what they are given. A factory wraps a field or a getter and setter in a Motion bound to
 * the target's Life() and passes it to Tween::Start; from then on Step turns a share of the way
 * into a value. Change and PathMotion read their starting point in Begin, and Jump reads its own
 * at the first step. Swing writes no absolute value but an offset through SwingOffset, which is
 * zero again at both ends. References to fields are held throughout, so they must point into
 * something that lives as long as the target.
 */
#include "engine/motion/motion.h"
#include "engine/motion/swing_state.h"
#include "engine/view/widgets.h"

namespace engine {
namespace {

// A share outside 0 to 1 goes on beyond the ends: from 10 to 20, a share of 1.5 gives 25.
double Blend(double from, double to, double share) { return from * (1 - share) + to * share; }
Vec2 Blend(Vec2 from, Vec2 to, double share) { return from * (1 - share) + to * share; }
Color Blend(Color from, Color to, double share) { return Color::Mix(from, to, share); }
// These two let Change work with colors, since it adds values and multiplies them by -1. Nothing
// is clamped, because a difference between colors may have negative parts.
Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
Color operator*(Color c, double k) { return {c.r * k, c.g * k, c.b * k, c.a * k}; }

/// Takes a value from what it is at the beginning to another, or that much further.
template <class T, class Get, class Set> class Change final : public Motion {
public:
    // With `further`, `to` is a distance until Begin has run; otherwise it is the target itself.
    Change(Object& target, double seconds, T to, bool further, Get get, Set set)
        : Motion(target.Life(), seconds), to_(to), further_(further), get_(std::move(get)), set_(std::move(set)) {}

    // Prepares another round that goes the same distance again. From 2 to 5 the distance is 3, so
    // a Begin that then finds 5 aims at 8. Clearing begun_ keeps a second call, with no Begin in
    // between, from subtracting from_ twice.
    void Onward() override {
        if (std::exchange(begun_, false)) {
            to_ = to_ + from_ * -1;
            further_ = true;
        }
        Reset();
    }

private:
    // The start is read here and not in the constructor, so changes made to the value before the
    // motion begins count. to_ turns from a distance into a target here, and Onward turns it back.
    void Begin() override {
        from_ = get_();
        if (further_) to_ = from_ + to_;
    }
    // At share 1 the target itself is set, without passing through Blend.
    void Step(double share) override { set_(share == 1 ? to_ : Blend(from_, to_, share)); }
    T from_{}, to_;
    bool further_;
    Get get_;
    Set set_;
};
template <class T, class Get, class Set>
Tween ChangeThrough(Object& target, T to, double seconds, Get get, Set set, bool further = false) {
    return Tween::Start(
        std::make_shared<Change<T, Get, Set>>(target, seconds, to, further, std::move(get), std::move(set)));
}
// For plain fields. The lambdas keep a reference to `value`, so it must be part of the target or
// of something that lives as long.
template <class T> Tween ChangeTo(Object& target, T& value, T to, double seconds, bool further = false) {
    return ChangeThrough(target, to, seconds, [&value] { return value; }, [&value](T now) { value = now; }, further);
}

class Stepped final : public Motion {
public:
    Stepped(Object& target, double seconds, std::function<void(double)> step)
        : Motion(target.Life(), seconds), step_(std::move(step)) {}

private:
    void Step(double share) override {
        // Wait passes no function, and calling an empty std::function would throw.
        if (step_) step_(share);
    }
    std::function<void(double)> step_;
};

/// Swings around wherever the value is, and leaves nothing behind.
template <class T> class Swing final : public Motion {
public:
    Swing(Object& target, T& value, double seconds, std::function<T(double)> course)
        : Motion(target.Life(), seconds), value_(value), course_(std::move(course)) {}

private:
    // The offset is zero at both ends whatever `course` gives there, so a finished swing leaves
    // the value where others have put it.
    void Step(double share) override { SetOffset(share <= 0 || share >= 1 ? T{} : course_(share)); }
    // A swing killed halfway takes its offset back. value_ lies within the target, so it may be
    // touched only while the target lives.
    void OnKilled() override {
        if (Lives()) SetOffset({});
    }
    void SetOffset(T now) { offset_.Set(target_, value_, now); }
    T& value_;
    SwingOffset<T> offset_;
    std::function<T(double)> course_;
};

/// First outwards, then back and forth less and less; elasticity is how far it swings beyond its rest.
template <class T> Tween Punch(Object& target, T& value, T strength, double seconds, int vibrato, double elasticity) {
    // Half waves in the whole time: a vibrato of 10 over 0.5 seconds gives 5. At least two are
    // needed to go out and come back on the other side.
    const int swings = std::max(2, int(vibrato * seconds));
    return Tween::Start(std::make_shared<Swing<T>>(target, value, seconds, [=](double share) {
        // With 5 half waves the first peak is at share 0.1 and reaches 0.99 of the strength. The
        // second, at 0.3, reaches -0.91 before elasticity; an elasticity of 0.5 makes that -0.455,
        // and 0 keeps the value from passing its rest.
        const double wave = std::sin(share * swings * M_PI) * (1 - share * share);
        return strength * (wave < 0 ? wave * elasticity : wave);
    }));
}

/// Moves between random points on alternating sides; `randomness` (degrees) varies the direction.
Tween Shake(Object& target, Vec2& value, double strength, double seconds, int vibrato, double randomness,
            bool fadeOut) {
    // One seed serves all shakes, so those of one run differ from each other while their sequence
    // repeats in the next run.
    static std::uint32_t seed = 1;
    auto random = [] {
        // A linear congruential generator, so that every run shakes alike.
        seed = seed * 1664525 + 1013904223;
        return seed / 4294967296.0;
    };
    std::vector<Vec2> points{{}};
    double angle = random() * 360;
    // The pieces of the way: a vibrato of 20 over 0.5 seconds gives 10 pieces between 11 points,
    // the first and last of which are zero.
    const int count = std::max(2, int(vibrato * seconds));
    for (int i = 1; i < count; ++i) {
        // With 10 pieces and fadeOut the reach falls from 0.9 of the strength at the first random
        // point to 0.1 at the ninth.
        const double reach = strength * (fadeOut ? 1 - double(i) / count : 1);
        points.push_back(Affine::Turn(angle) * Vec2{reach, 0});
        // Half a turn leads to the other side. A randomness of 90 makes it anything from 90 to 270
        // degrees.
        angle += 180 + (2 * random() - 1) * randomness;
    }
    points.push_back({});
    return Tween::Start(
        std::make_shared<Swing<Vec2>>(target, value, seconds, [points = std::move(points)](double share) {
            const double way = share * double(points.size() - 1);
            // The bound keeps from + 1 within the points. With 11 points, share 0.55 gives way
            // 5.5, which is halfway from point 5 to point 6.
            const auto from = std::min(std::size_t(way), points.size() - 2);
            return Blend(points[from], points[from + 1], Eased(Ease::InOutSine, way - double(from)));
        }));
}

/// A smooth curve through points, gone along at an even pace.
class PathMotion final : public Motion {
public:
    PathMotion(Node& node, std::vector<Vec2> points, double seconds)
        : Motion(node.Life(), seconds), rect_(node.rect), points_(std::move(points)) {}

private:
    static constexpr int kParts = 16;  // straight pieces between two points
    // Puts the node's present position in front of the given points and flattens the curve into
    // line_. Two given points make two segments, hence 32 pieces and 33 points of the line.
    // Without any given point the line is a single point, which Step handles apart.
    void Begin() override {
        points_.insert(points_.begin(), rect_.LocalPosition());
        for (std::size_t i = 0; i + 1 < points_.size(); ++i)
            for (int k = 0; k < kParts; ++k)
                Add(Curve(i, double(k) / kParts));
        Add(points_.back());
    }
    // Keeps line_ and lengths_ at the same indices. Points (0,0), (3,4) and (3,10) give the
    // lengths 0, 5 and 11. The length comes first, while line_.back() is still the previous point.
    void Add(Vec2 point) {
        lengths_.push_back(line_.empty() ? 0 : lengths_.back() + (point - line_.back()).Length());
        line_.push_back(point);
    }
    // The Catmull-Rom segment from point i to the next.
    Vec2 Curve(std::size_t i, double t) const {
        const Vec2 a = points_[i], b = points_[i + 1];
        // The directions in which the curve leaves a and reaches b: half the way between the
        // neighbours on either side. At the ends of the path the missing neighbour is replaced by
        // the end point itself.
        const Vec2 out = (b - (i > 0 ? points_[i - 1] : a)) * 0.5,
                   in = ((i + 2 < points_.size() ? points_[i + 2] : b) - a) * 0.5;
        const double t2 = t * t, t3 = t2 * t, there = 3 * t2 - 2 * t3;
        // At t = 0 all weights but a's vanish, at t = 1 all but b's. Halfway, a and b count 0.5
        // each, `out` 0.125 and `in` -0.125.
        return a * (1 - there) + b * there + out * (t3 - 2 * t2 + t) + in * (t3 - t2);
    }
    void Step(double share) override {
        // A line without length has no piece to search or divide by, so the node is simply put at
        // its last point.
        if (share == 1 || lengths_.back() == 0) return rect_.SetLocalPosition(line_.back());
        const double way = share * lengths_.back();  // beyond the ends it goes straight on
        // The search leaves out the first and last length, so `next` always has a point before it
        // and stays within the line, even for a `way` outside it. With lengths 0, 5 and 11, way 7
        // gives next = 2 and a third of that piece.
        const auto next = std::upper_bound(lengths_.begin() + 1, lengths_.end() - 1, way) - lengths_.begin();
        // Two equal points in a row make a piece of length 0, which must not become a divisor.
        const double piece = lengths_[next] - lengths_[next - 1];
        rect_.SetLocalPosition(Blend(line_[next - 1], line_[next], piece > 0 ? (way - lengths_[next - 1]) / piece : 0));
    }
    Rect& rect_;
    std::vector<Vec2> points_, line_;
    std::vector<double> lengths_;  // of the way to each point of the line
};

// Throws while the tween is being made, before any motion starts. Derived classes of T are
// accepted too.
template <class T> T& MovedAs(Component& component) {
    if (auto* found = dynamic_cast<T*>(&component)) return *found;
    throw std::invalid_argument(TypeName(typeid(component)) + " can't be moved as a " + TypeName(typeid(T)));
}

}  // namespace

Tween Tween::Steps(Object& target, double seconds, std::function<void(double)> step) {
    return Start(std::make_shared<Stepped>(target, seconds, std::move(step)));
}
Tween Tween::Wait(Object& target, double seconds) { return Steps(target, seconds, nullptr); }
// Both ends are given, so nothing is read from the target; it only decides how long the motion may
// live. `set` must not be empty.
Tween Tween::Number(Object& target, double from, double to, double seconds, std::function<void(double)> set) {
    return Steps(target, seconds, [from, to, set = std::move(set)](double share) { set(Blend(from, to, share)); });
}

Tween Tween::Move(Node& node, Vec2 to, double seconds) { return ChangeTo(node, node.rect.position, to, seconds); }
// Refers to x alone, so a MoveY can run on the same node at the same time.
Tween Tween::MoveX(Node& node, double to, double seconds) { return ChangeTo(node, node.rect.position.x, to, seconds); }
Tween Tween::MoveY(Node& node, double to, double seconds) { return ChangeTo(node, node.rect.position.y, to, seconds); }
Tween Tween::MoveLocal(Node& node, Vec2 to, double seconds) {
    auto& rect = node.rect;
    return ChangeThrough(
        node, to, seconds, [&rect] { return rect.LocalPosition(); }, [&rect](Vec2 now) { rect.SetLocalPosition(now); });
}
Tween Tween::MoveWorld(Node& node, Vec2 to, double seconds) {
    auto& rect = node.rect;
    return ChangeThrough(
        node, to, seconds, [&rect] { return rect.WorldPosition(); }, [&rect](Vec2 now) { rect.SetWorldPosition(now); });
}
Tween Tween::Scale(Node& node, Vec2 to, double seconds) { return ChangeTo(node, node.rect.scale, to, seconds); }
// Blends the plain numbers and seeks no shortest way: from 350 to 10 it turns back through 180.
Tween Tween::Turn(Node& node, double to, double seconds) { return ChangeTo(node, node.rect.rotation, to, seconds); }
Tween Tween::TurnBy(Node& node, double degrees, double seconds) {
    return ChangeTo(node, node.rect.rotation, degrees, seconds, true);
}
Tween Tween::Size(Node& node, Vec2 to, double seconds) {
    return ChangeThrough(
        node, to, seconds, [&r = node.rect] { return r.Size(); }, [&r = node.rect](Vec2 now) { r.SetSize(now); });
}
Tween Tween::Path(Node& node, std::vector<Vec2> points, double seconds) {
    return Start(std::make_shared<PathMotion>(node, std::move(points), seconds));
}
Tween Tween::Jump(Node& node, Vec2 to, double power, int jumps, double seconds) {
    // A std::function may be copied, so the start is kept in a shared place that all copies of the
    // lambda see.
    auto from = std::make_shared<std::optional<Vec2>>();
    return Steps(node, seconds,
                 [&place = node.rect.position, from, to, power, jumps = std::max(1, jumps)](double share) {
                     // Taken at the first step, since Stepped does nothing in Begin.
                     if (!*from) *from = place;
                     const double hop = share * jumps - std::floor(share * jumps);
                     // `hop` is the share of the present jump. With 2 jumps, share 0.25 gives hop
                     // 0.5 and 4 * 0.5 * 0.5 = 1, the full `power`. At share 1 it is 0, so the
                     // node lands on `to`.
                     place = Blend(**from, to, share) + Vec2{0, 4 * power * hop * (1 - hop)};
                 });
}

Tween Tween::Tint(Component& graphic, Color to, double seconds) {
    return ChangeTo(graphic, MovedAs<Graphic>(graphic).color, to, seconds);
}
Tween Tween::Fade(Component& component, double alpha, double seconds) {
    auto* group = dynamic_cast<CanvasGroup*>(&component);
    // Both branches name a field, so the result is still a reference that ChangeTo can write
    // through. A component that is neither a CanvasGroup nor a Graphic makes MovedAs throw.
    return ChangeTo(component, group ? group->alpha : MovedAs<Graphic>(component).color.a, alpha, seconds);
}
Tween Tween::FadeRender(Component& graphic, double alpha, double seconds) {
    return ChangeTo(graphic, MovedAs<Graphic>(graphic).render_alpha, alpha, seconds);
}
Tween Tween::FillTo(Component& image, double amount, double seconds) {
    return ChangeTo(image, MovedAs<Image>(image).amount, amount, seconds);
}
Tween Tween::Scroll(Component& scrollView, Vec2 to, double seconds) {
    auto& view = MovedAs<ScrollView>(scrollView);
    return ChangeThrough(
        view, to, seconds, [&view] { return view.Normalized(); }, [&view](Vec2 now) { view.SetNormalized(now); });
}

// This and the functions below only add offsets, unlike the Change tweens above, which overwrite
// the field.
Tween Tween::PunchScale(Node& node, Vec2 strength, double seconds, int vibrato, double elasticity) {
    return Punch(node, node.rect.scale, strength, seconds, vibrato, elasticity);
}
Tween Tween::PunchPosition(Node& node, Vec2 strength, double seconds, int vibrato, double elasticity) {
    return Punch(node, node.rect.position, strength, seconds, vibrato, elasticity);
}
Tween Tween::PunchTurn(Node& node, double degrees, double seconds, int vibrato, double elasticity) {
    return Punch(node, node.rect.rotation, degrees, seconds, vibrato, elasticity);
}
Tween Tween::ShakePosition(Node& node, double strength, double seconds, int vibrato, double randomness, bool fadeOut) {
    return Shake(node, node.rect.position, strength, seconds, vibrato, randomness, fadeOut);
}
Tween Tween::ShakeScale(Node& node, double strength, double seconds, int vibrato, double randomness, bool fadeOut) {
    return Shake(node, node.rect.scale, strength, seconds, vibrato, randomness, fadeOut);
}

}  // namespace engine

/*
 * Sends a node on a one-way flight. Setup places it at the start, then runs path, spin and
 * shrinking side by side with the same duration and easing, while a task waits for their end to
 * fade the image and destroy the node.
 */
#include "ui/widgets/daru_path_move.h"

#include <glib.h>

#include "engine/motion/tween.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kSpinDegrees = 1080;
constexpr double kEndScale = 0.5;
constexpr double kPathFadeSeconds = 1;
constexpr double kSharpestBend = 2;  // the path leaves its line by half its length, divided by this
constexpr double kFlattestBend = 10;

Vec2 RandomBendPoint(Vec2 start, Vec2 end) {
    const double divisor = g_random_double_range(kSharpestBend, kFlattestBend) * (g_random_boolean() ? 1 : -1);
    const Vec2 half = (end - start) * 0.5;
    // Adds a vector at right angles to the line. From (0, 0) to (10, 0) a divisor of 2 gives (5,
    // 2.5), and one of -10 gives (5, -0.5).
    return start + half + Vec2{-half.y, half.x} * (1 / divisor);
}

}  // namespace

const TypeOf<DaruPathMove> DaruPathMove::type{"VozuVevi.Presenter.DaruPathMove",
                                              {Field("image", &DaruPathMove::image)}};

DaruPathMove& DaruPathMove::Setup(Vec2 startPosition, Vec2 endPosition, double duration) {
    Node& node = GetNode();
    const Rect& parent = node.Parent()->rect;
    const Vec2 bend = RandomBendPoint(startPosition, endPosition);
    node.rect.SetWorldPosition(startPosition);
    // The path is given in the parent's space, so the world positions are converted first; the
    // node must have a parent.
    Tween::Path(node, {parent.FromWorld(bend), parent.FromWorld(endPosition)}, duration).SetEase(Ease::InSine);
    Tween::Turn(node, kSpinDegrees, duration).SetEase(Ease::InSine);
    Tween::Scale(node, {kEndScale, kEndScale}, duration).SetEase(Ease::InSine);
    FadeOutAfter(duration).Forget();
    return *this;
}

Task<> DaruPathMove::FadeOutAfter(double seconds) {
    co_await Seconds(seconds);
    Tween::Fade(*image, 0, kPathFadeSeconds);
    // Destruction waits exactly as long as the fade, so the image is gone from sight first.
    GetNode().Destroy(kPathFadeSeconds);
}

}  // namespace ui

#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"

/// The auction's decorations. Each puts its pictures below `parent` and removes them when it is over. Points are in
/// world space.
namespace match::auction_effects {

constexpr double kFlightSeconds = 1.4, kLandingSeconds = 0.34;

/// A glowing token flies in an arc, leaves a trail, and lands with a shockwave. The result ends at the landing.
engine::Tween FlyToken(engine::Node& parent, engine::Vec2 from, engine::Vec2 to, engine::Vec2 shockwaveAt);
void BurstConfetti(engine::Node& parent, engine::Vec2 at);
/// A few coins or gems jump out of one point and gather in another.
void DrainCurrency(engine::Node& parent, const engine::Sprite& picture, engine::Vec2 from, engine::Vec2 to);

/// A short swell of a node's scale, which is back where it was afterwards.
engine::Tween Punch(engine::Node& node, double strength, double seconds);
/// Fades to `alpha` and back to opaque.
engine::Tween Dip(engine::CanvasGroup& group, double alpha, double downSeconds, double upSeconds);

}  // namespace match::auction_effects

#pragma once
#include "assets/kinds/base_asset.h"
#include "engine/motion/skeleton_graphic.h"

namespace inventory {

/// Puts skeletons into graphics, and measures and fits what they draw.
struct CosmeticSpine {
    enum class Playback { Once, Loop };
    static void Apply(engine::SkeletonGraphic& graphic, const assets::CosmeticVisual& visual,
                      Playback playback = Playback::Loop);
    /// The visual's animation if its skeleton has it, otherwise the skeleton's first, or nothing.
    static std::string PlayableAnimation(const assets::CosmeticVisual& visual);

    /// The box around the current pose; none when it has no area.
    static std::optional<engine::Area> DrawnBounds(engine::SkeletonGraphic& graphic);
    /// The box around all poses of the animation that plays.
    static std::optional<engine::Area> AnimationBounds(engine::SkeletonGraphic& graphic);

    /// Scales and moves `artwork` so that `pose`, a box in its own space, takes the share `fill` of `area`. A mirrored
    /// artwork stays mirrored.
    static void FitInRect(engine::Node& artwork, const engine::Node& area, engine::Area pose, double fill = 1,
                          double verticalOffset = 0);
};

}  // namespace inventory

#pragma once
#include "engine/kernel/geometry.h"

namespace assets {

/// How the signs look that lie over a picture while it loads or after it has failed.
struct AvatarLoadingSpinnerConfig {
    const char* icon = "ph_refresh";
    double avatarShare = 0.35;  // of the picture's shorter side
    double minSize = 24;
    double maxSize = 64;
    double secondsPerTurn = 1;

    double SizeFor(engine::Vec2 picture) const {
        return std::clamp(std::min(picture.x, picture.y) * avatarShare, minSize, maxSize);
    }
};

}  // namespace assets

#pragma once
#include "engine/motion/material.h"
#include "engine/motion/skeleton_data.h"

namespace assets {

/// How an emote flies to a seat, and how long it stays there.
struct EmoteMotion {
    static constexpr float DefaultMoveSeconds = 2;
    static constexpr float DefaultStaySeconds = 4;

    float MoveSeconds = DefaultMoveSeconds;
    float StaySeconds = DefaultStaySeconds;
    bool Rotate = false;  // turns during the flight
    bool ZAxis = false;   // swells during the flight, as if thrown in an arc

    bool operator==(const EmoteMotion&) const = default;
};

/// All that a view needs to throw an emote. The first frame of the hit animation is the thing in flight.
struct EmoteDefinition {
    std::string Id;
    std::shared_ptr<const engine::SkeletonData> Skeleton;
    std::optional<engine::Material> Material;
    std::string HitAnimation;
    std::string ThrowAnimation;
    std::string PreAnimation;
    EmoteMotion Motion;
    /// A clip for `engine::Sound`, or empty. A downloaded emote gets it a moment later: read it when the emote lands.
    std::string HitSound;
    bool IsBundled = false;
};

/// Null for an emote that is not there.
using Emote = std::shared_ptr<const EmoteDefinition>;

}  // namespace assets

#pragma once
#include "assets/kinds/hand_asset_service.h"
#include "engine/motion/skeleton_graphic.h"

namespace match {

/// Loads the players' cosmetics by URL. An empty or unreachable URL gives the default. Portraits are shown with
/// assets::AvatarImage.
struct Cosmetics {
    static engine::Task<engine::Sprite> Chair(std::string url);
    static engine::Task<engine::Sprite> Speaker(std::string url);      // usually none
    static engine::Task<engine::Sprite> AvatarFrame(std::string url);  // usually none
    static engine::Task<engine::Sprite> TableItem(std::string url);    // usually none, and never in a restricted build

    /// Stands where a player was: an address, or one of the game's own by name.
    static engine::Task<assets::CosmeticVisual> Grave(std::string identifier);
};

/// Shows hands in figures.
struct HandSkeletonBinder {
    /// Sets the player's hand skeleton, or the default while it loads, and returns the gesture's animation.
    static std::string Apply(engine::SkeletonGraphic& graphic, const std::string& handId, assets::HandGesture gesture);
};

}  // namespace match

#pragma once
#include "assets/kinds/hand_asset_service.h"
#include "engine/motion/skeleton_graphic.h"
#include "match/core/model/game_model.h"

namespace match {

/// Loads the players' cosmetics by URL. An empty or unreachable URL gives the default. Portraits are shown with
/// assets::AvatarImage.
struct Cosmetics {
    static engine::Task<engine::Sprite> Chair(std::string url);
    static engine::Task<engine::Sprite> Speaker(std::string url);      // usually none
    static engine::Task<engine::Sprite> AvatarFrame(std::string url);  // usually none
    static engine::Task<engine::Sprite> TableItem(std::string url);    // usually none, and never in a restricted build
    static engine::Task<engine::Sprite> Sponsor(std::string url);      // none after a failure
    /// One of the game's own, by its name in any letter case; or none.
    static engine::Sprite ShopItem(const std::string& name);

    /// Stands where a player was: an address, or one of the game's own by name.
    static engine::Task<assets::CosmeticVisual> Grave(std::string identifier);
};

/// The hand that a player makes gestures with.
struct HandItemResolver {
    /// Empty for everybody's hand.
    static std::string GetHandUrl(const GameModel& gameModel, int playerLogicalId);
};

/// What stands at a player's seat from the elimination on.
struct PlayerEliminationAssetResolver {
    static engine::Task<assets::CosmeticVisual> Resolve(const GameModel& gameModel, int playerLogicalId);
};

/// Shows hands in figures.
struct HandSkeletonBinder {
    /// Sets the player's hand skeleton, or the default while it loads, and returns the gesture's animation.
    static std::string Apply(engine::SkeletonGraphic& graphic, const std::string& handId, assets::HandGesture gesture);
    /// The name as the skeleton spells it, whatever the letter case; empty when it has no such animation.
    static std::string FindAnimation(const engine::SkeletonGraphic& graphic, const std::string& name);
};

}  // namespace match

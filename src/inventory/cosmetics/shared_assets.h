#pragma once
#include "assets/kinds/base_asset.h"

/// The art of an inventory item, in the forms that the inventory's views take.
namespace inventory {

/// A skeleton as AnimationVornView plays it.
struct SpineAsset {
    std::string ID;
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string AnimationName;
    std::optional<engine::Material> SpineMaterial;
};

/// The side of the table that a seat faces.
enum class PlayerSeatDirection { Up, Down, Left, Right };

struct ChairDirectionalSprites {
    engine::Sprite Up;
    engine::Sprite Down;
    engine::Sprite Left;
    engine::Sprite Right;

    const engine::Sprite& Get(PlayerSeatDirection direction) const {
        if (direction == PlayerSeatDirection::Down) return Down;
        if (direction == PlayerSeatDirection::Left) return Left;
        if (direction == PlayerSeatDirection::Right) return Right;
        return Up;
    }
};

struct ChairVornAsset {
    std::string slug;
    engine::Sprite icon;
    ChairDirectionalSprites directionalSprites;
};

/// Asks a view to draw an emote's icon through EmoteArt.
struct EmoteIconRef {
    std::string EmoteId;
};

/// Asks a view to draw a hand through HandPreviewView.
struct HandPreviewRef {
    std::string HandId;
};

/// Any of these; `std::monostate` is none.
using EngineAsset = std::variant<std::monostate, engine::Sprite, assets::BaseAsset, SpineAsset, ChairVornAsset,
                                 EmoteIconRef, HandPreviewRef>;

/// One page of an inventory query.
template <class T> struct PaginatedResult {
    std::vector<T> Items;
    bool HasNextPage = false;
    int NextPageIndex = 0;
};

}  // namespace inventory

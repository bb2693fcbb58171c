#pragma once
#include <set>

#include "inventory/cosmetics/shared_assets.h"
#include "shop/package/views/asset_containers.h"

/// The game's own art of items, by slug. Missing art never fails a call: each kind has its fallback.
namespace shop {

using inventory::SpineAsset;

/// A picture, and an animation if the item has one.
struct ItemArt {
    ImageAsset image;
    std::optional<SpineAsset> animation;
};

class StickerAnimationVornAssetContainer final : public VornAssetContainer {
public:
    /// Waits for the download of an online sticker. Nothing for one that has no animation.
    engine::Task<std::optional<SpineAsset>> GetAsset(std::string id);

private:
    std::map<std::string, SpineAsset> cachedStickerAnimationAssets_;
};

class StickerImageVornAssetContainer final : public VornAssetContainer {
public:
    ImageAsset GetAsset(const std::string& id);

private:
    std::map<std::string, ImageAsset> cachedStickerImageAssets_;
    std::set<std::string> reportedIds_;
};

/// Hands; the animation is that of the thumb up.
class VornDecorativeAssetContainer final : public VornAssetContainer {
public:
    const ItemArt& GetAsset(const std::string& id);

private:
    std::map<std::string, ItemArt> cachedDecorativeAssets_;
};

class CouponAnimationVornAssetContainer final : public VornAssetContainer {
public:
    /// The hit of the coupon's emote. One that isn't there yet gives nothing and is fetched for the next call.
    std::optional<SpineAsset> GetAsset(const std::string& id) const;
};

class LocalCouponImageVornAssetContainer final : public VornAssetContainer {
public:
    explicit LocalCouponImageVornAssetContainer(engine::Sprite defaultSprite)
        : defaultSprite_(std::move(defaultSprite)) {}
    ImageAsset GetAsset(const std::string& id) const;

private:
    engine::Sprite defaultSprite_;
};

class VornAvatarAssetContainer final : public VornAssetContainer {
public:
    explicit VornAvatarAssetContainer(engine::Sprite brokenIcon) : brokenIcon_(std::move(brokenIcon)) {}
    /// An avatar that the game doesn't bring along has the default body, and the default face until its own has come.
    ItemArt GetAsset(const std::string& id) const;

private:
    engine::Sprite brokenIcon_;  // for an avatar of the game that lacks its picture
};

}  // namespace shop

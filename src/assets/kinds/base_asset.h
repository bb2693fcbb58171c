#pragma once
#include "engine/motion/material.h"
#include "engine/motion/skeleton_data.h"

namespace assets {

/// What an asset is for. `Sprite` and `Spine` are plain art; as a filter they match every asset that has such art.
enum class AssetKind {
    Sprite,
    Spine,
    Avatar,
    Card,
    GroupAvatar,
    GroupAvatarFrame,
    GroupBanner,
    GroupGift,
    GroupSticker,
    Hand,
    ShopItem,
    Sticker
};
enum class CardSide { Front, Back };
enum class Gender { Man, Woman };
enum class HandGesture { Like, Dislike, Vote, Challenge };

/// What a hand's skeleton plays for a gesture.
struct HandGestureAnimation {
    HandGesture Gesture;
    std::string AnimationName;
};

// What the assets of one kind have besides their art.

struct AvatarAsset {
    assets::Gender Gender = assets::Gender::Man;
};

struct CardAsset {
    CardSide Side = CardSide::Front;
    double ShuffleProbability = 1;
};

struct HandAsset {
    std::vector<HandGestureAnimation> Gestures;

    /// Empty for a gesture that the hand doesn't have.
    std::string GetAnimationName(HandGesture gesture) const {
        const auto found = std::ranges::find(Gestures, gesture, &HandGestureAnimation::Gesture);
        return found == Gestures.end() ? "" : found->AnimationName;
    }
    /// What a still hand shows: its "like", or else its first gesture.
    std::string GetPreviewAnimationName() const {
        const std::string like = GetAnimationName(HandGesture::Like);
        return like.empty() && !Gestures.empty() ? Gestures.front().AnimationName : like;
    }
};

struct StickerAsset {
    int Order = 0;
    bool IsActive = true;
    bool IsDefaultAsset = false;
    bool IsOwned = false;
};

/// Loaded art: a picture, a skeleton, or both. With neither it is false, and may say why.
struct BaseAsset {
    std::string AssetId;
    AssetKind Kind = AssetKind::Sprite;
    engine::Sprite Sprite;
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string StartingAnimation;
    std::string ManifestAnimation;  // the one that the pack's manifest asks for
    std::optional<engine::Material> SpineMaterial;
    std::string SoundFileName;
    std::string SoundData;
    std::string FailureReason;

    // Only the one of its kind means something.
    AvatarAsset Avatar;
    CardAsset Card;
    HandAsset Hand;
    StickerAsset Sticker;

    explicit operator bool() const { return Sprite || SkeletonDataAsset; }
    bool Is(AssetKind kind) const {
        if (kind == AssetKind::Sprite) return bool(Sprite);
        if (kind == AssetKind::Spine) return bool(SkeletonDataAsset);
        return *this && Kind == kind;
    }
};

/// What a view draws of a cosmetic: a picture, or a skeleton with its animation. False when there is nothing to draw.
struct CosmeticVisual {
    std::string Id;
    engine::Sprite Sprite;
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string Animation;
    std::optional<engine::Material> Material;
    std::optional<engine::Material> CatalogMaterial;  // the one that the server's catalogue names

    bool IsSpine() const { return SkeletonDataAsset != nullptr; }
    explicit operator bool() const { return Sprite || IsSpine(); }

    /// The skeleton of an asset that has one, otherwise its picture.
    static CosmeticVisual Of(const BaseAsset& asset) {
        if (!asset.SkeletonDataAsset) return {.Id = asset.AssetId, .Sprite = asset.Sprite};
        return {.Id = asset.AssetId,
                .SkeletonDataAsset = asset.SkeletonDataAsset,
                .Animation = asset.StartingAnimation,
                .Material = asset.SpineMaterial};
    }
};

}  // namespace assets

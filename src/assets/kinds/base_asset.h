#pragma once
#include "engine/motion/skeleton_data.h"

namespace assets {

/// A piece of art that was loaded: a picture or a figure that moves, sometimes both. When there is neither, it says
/// why.
struct BaseAsset {
    std::string AssetId;
    engine::Sprite Sprite;
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string ManifestAnimation;         // that the pack wants to begin with
    std::string SoundFileName, SoundData;  // of the figure
    std::string FailureReason;
    explicit operator bool() const { return Sprite || SkeletonDataAsset; }
};

/// What is shown of a cosmetic.
struct CosmeticVisual {
    std::string Id;
    engine::Sprite Sprite;
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string Animation;
    bool IsSpine() const { return SkeletonDataAsset != nullptr; }
    explicit operator bool() const { return Sprite || IsSpine(); }
};

}  // namespace assets

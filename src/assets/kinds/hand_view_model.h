#pragma once
#include "assets/kinds/base_asset.h"

namespace assets {

/// The art of one gesture of a hand.
struct HandViewModel {
    HandGesture gesture = HandGesture::Like;
    engine::Sprite sprite;
    std::shared_ptr<const engine::SkeletonData> skeleton;
    std::string animationName;
    std::optional<engine::Material> spineMaterial;
};

}  // namespace assets

#pragma once
#include "engine/draw/color.h"
#include "shop/package/model/visual_configs.h"

/// The looks of a limited offer that only its purchase preview reads.
namespace shop {

struct PreviewLimitedTimerFontColorAttribute : VisualConfigAttribute {
    engine::Color FontColor;
};
struct PreviewTimerBackgroundConfig : VisualConfigAttribute {
    std::string ImageUrl;
};
struct PreviewPackageRotationTurnBackgroundAttribute : VisualConfigAttribute {
    std::string Url;
};

}  // namespace shop

#pragma once
#include "assets/download/online_asset_entry.h"
#include "assets/kinds/base_asset.h"

namespace assets {

/// Makes art of a downloaded file. That is a picture, or a zip of a figure's skeleton, atlas and pictures, which may
/// say itself in a "manifest.json" what it holds:
///
///     {"render": "spine", "sound": "hit.mp3",
///      "spine": {"skeleton": "cat.json", "atlas": "cat.atlas", "textures": ["cat.png"], "startingAnimation": "idle",
///      "scale": 0.01}}
///     {"render": "sprite", "sprite": "cat.png"}        "composite" has both
///
/// Works on any thread and never throws.
struct OnlineAssetAssembler {
    bool centersPictures = false;  // moves what is drawn to the middle, as for stickers
    BaseAsset Assemble(const std::string& assetId, std::string_view payload, OnlineContentKind hint) const;
};

/// Which of its animations a figure shows: the catalogue's, the pack's own, the usual one of its kind, or else its
/// first.
struct SpineAnimationChain {
    static std::string Pick(const engine::SkeletonData& skeleton, const std::string& catalogAnimation,
                            const std::string& manifestAnimation, const std::string& defaultAnimation);
};

}  // namespace assets

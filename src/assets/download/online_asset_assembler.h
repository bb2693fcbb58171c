#pragma once
#include "assets/download/online_asset_entry.h"
#include "assets/kinds/base_asset.h"

namespace assets {

/// Decodes a downloaded file: a picture, or a zip pack with a skeleton, its atlas and its pictures. The README has the
/// form of a pack. Works on any thread and never throws.
struct OnlineAssetAssembler {
    /// Otherwise only the ids of the category "sticker" are. A sticker's artwork is moved to the middle of its picture.
    bool allAreStickers = false;
    BaseAsset Assemble(const std::string& assetId, std::string_view payload, OnlineContentKind hint) const;
};

/// Chooses the animation that a skeleton plays: the catalogue's, the manifest's, the default, or else its first.
class SpineAnimationChain {
public:
    static constexpr const char* AvatarDefault = "idle";
    static constexpr const char* StickerDefault = "animation";

    /// Logs once each name of the catalogue or the manifest that the skeleton lacks.
    std::string Pick(const BaseAsset& asset, const std::string& catalogAnimation, const std::string& defaultAnimation);

private:
    bool IsUsable(const BaseAsset& asset, const std::string& source, const std::string& animation);
    std::set<std::string> warned_;
};

}  // namespace assets

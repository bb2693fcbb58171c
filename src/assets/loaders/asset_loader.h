#pragma once
#include "assets/kinds/base_asset.h"

namespace assets {

/// Art by id. What is missing comes as an empty asset, never as an error.
struct AssetLoader {
    virtual ~AssetLoader() = default;
    /// Without waiting. The online loader throws for what it would have to download.
    virtual BaseAsset GetAsset(const std::string& assetId) = 0;
    /// Without waiting; never throws.
    virtual BaseAsset GetAssetOfType(AssetKind kind, const std::string& assetId) = 0;
    virtual engine::Task<BaseAsset> GetAssetAsync(std::string assetId) = 0;
    /// All of that kind that can be had without waiting.
    virtual std::vector<BaseAsset> GetAllAssetsOfType(AssetKind kind) = 0;
};

}  // namespace assets

#pragma once
#include "assets/download/online_asset_loader.h"
#include "assets/loaders/asset_loader.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The loader "online": the server's art that belongs to no kind of cosmetic.
class OnlineAssetService final : public engine::Object, public foundation::Service, public AssetLoader {
public:
    static constexpr int OnlineDownloadSlots = 4;
    OnlineAssetService();

    /// The entry "online_assets" of the server's configuration, or null.
    void SetLinks(const engine::Json& catalog);

    BaseAsset GetAsset(const std::string& assetId) override;
    BaseAsset GetAssetOfType(AssetKind kind, const std::string& assetId) override;
    engine::Task<BaseAsset> GetAssetAsync(std::string assetId) override;
    std::vector<BaseAsset> GetAllAssetsOfType(AssetKind kind) override;

private:
    engine::Own<DownloadQueue> queue_;
    engine::Own<OnlineAssetLoader> loader_;
};

}  // namespace assets

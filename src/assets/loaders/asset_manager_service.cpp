/*
 * Offers asset loaders by name, among them one that asks the local loader first and the online one
 * for what it lacks. An asset is lacking when it has neither picture nor skeleton; the primary's
 * failure reason is then dropped and the fallback's answer returned.
 */
#include "assets/loaders/asset_manager_service.h"

namespace assets {
namespace {

/// Asks the fallback for what the primary loader lacks.
class FallbackAssetLoader final : public engine::Object, public AssetLoader {
public:
    FallbackAssetLoader(AssetLoader& primary, AssetLoader& fallback) : primary_(&primary), fallback_(&fallback) {}

    BaseAsset GetAsset(const std::string& assetId) override {
        if (auto asset = primary_->GetAsset(assetId)) return asset;
        // The typed lookups neither download nor throw.
        if (auto picture = fallback_->GetAssetOfType(AssetKind::Sprite, assetId)) return picture;
        // A picture is preferred to a skeleton; if both are lacking, the caller gets this empty
        // asset.
        return fallback_->GetAssetOfType(AssetKind::Spine, assetId);
    }

    BaseAsset GetAssetOfType(AssetKind kind, const std::string& assetId) override {
        if (auto asset = primary_->GetAssetOfType(kind, assetId)) return asset;
        return fallback_->GetAssetOfType(kind, assetId);
    }

    engine::Task<BaseAsset> GetAssetAsync(std::string assetId) override {
        // The id is copied, not moved, because the second call may need it.
        if (auto asset = co_await primary_->GetAssetAsync(assetId)) co_return asset;
        co_return co_await fallback_->GetAssetAsync(assetId);
    }

    std::vector<BaseAsset> GetAllAssetsOfType(AssetKind kind) override {
        auto all = primary_->GetAllAssetsOfType(kind);
        // Primary a, b and fallback b, c give a, b, c, with the primary's b.
        for (auto& asset : fallback_->GetAllAssetsOfType(kind))
            if (std::ranges::find(all, asset.AssetId, &BaseAsset::AssetId) == all.end()) all.push_back(asset);
        return all;
    }

private:
    engine::Ref<AssetLoader> primary_;
    engine::Ref<AssetLoader> fallback_;
};

}  // namespace

// localThenOnline_ has to be declared before assetLoaders_: members are built in that order, and
// the map takes its pointer.
AssetManagerService::AssetManagerService(AssetLoader& local, AssetLoader& online)
    : localThenOnline_(engine::Make<FallbackAssetLoader>(local, online)),
      assetLoaders_{{"local", &local}, {"online", &online}, {"local_then_online", localThenOnline_.get()}} {}

AssetLoader& AssetManagerService::GetLoader(const std::string& name) const {
    auto found = assetLoaders_.find(name);
    if (found == assetLoaders_.end()) throw std::out_of_range("there is no asset loader named '" + name + "'");
    return *found->second;
}

}  // namespace assets

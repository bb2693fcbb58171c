/*
 * Serves downloaded assets through the common loader interface, on top of a download queue and a
 * loader with a cache. SetLinks says what can be fetched, GetAssetAsync fetches it, and the
 * synchronous methods see just what has already been loaded.
 */
#include "assets/loaders/online_asset_service.h"

namespace assets {

constexpr std::size_t kAll = std::numeric_limits<std::size_t>::max();  // GetAllAssetsOfType gives what is in memory

// The loader is given the queue, so queue_ has to be declared before loader_ in the class: members
// are built in that order.
OnlineAssetService::OnlineAssetService()
    : queue_(engine::Make<DownloadQueue>(
          DownloadQueue::Limits{.maxConcurrent = OnlineDownloadSlots, .maxBackground = OnlineDownloadSlots})),
      loader_(engine::Make<OnlineAssetLoader>("AssetCache", *queue_, OnlineAssetAssembler(), kAll)) {}

void OnlineAssetService::SetLinks(const engine::Json& catalog) {
    loader_->SetEntries(OnlineAssetLinkTable::Build(catalog["assets"]), OnlineAssetLoader::UnlistedFiles::Keep);
}

BaseAsset OnlineAssetService::GetAsset(const std::string& assetId) {
    if (auto asset = loader_->TryGetLoaded(assetId)) return *asset;
    throw std::logic_error("Online assets that are not cached can only be loaded asynchronously.");
}

// Unlike GetAsset, it gives an empty asset instead of throwing when the id isn't loaded or has
// another kind.
BaseAsset OnlineAssetService::GetAssetOfType(AssetKind kind, const std::string& assetId) {
    auto asset = loader_->TryGetLoaded(assetId);
    return asset && asset->Is(kind) ? *asset : BaseAsset();
}

engine::Task<BaseAsset> OnlineAssetService::GetAssetAsync(std::string assetId) {
    const auto asset = co_await loader_->GetAssetAsync(assetId);
    co_return *asset;
}

std::vector<BaseAsset> OnlineAssetService::GetAllAssetsOfType(AssetKind kind) {
    std::vector<BaseAsset> all;
    for (auto& asset : loader_->AllLoaded())
        if (asset->Is(kind)) all.push_back(*asset);
    return all;
}

}  // namespace assets

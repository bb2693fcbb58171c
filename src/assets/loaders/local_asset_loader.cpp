/*
 * Answers requests for assets from a fixed list of entries, converting an entry when it is first
 * needed. Lookups by id or by kind scan the list in order and end in Load, which keeps the
 * converted asset for the next request. An id that isn't found gives an empty asset.
 */
#include "assets/loaders/local_asset_loader.h"

#include "foundation/settings/restriction_service.h"

namespace assets {

// The first entry with the id wins, whatever its kind. Where kinds share an id, such as "Default",
// GetAssetOfType tells them apart.
BaseAsset LocalAssetLoader::GetAsset(const std::string& assetId) {
    auto entry = std::ranges::find(entries_, assetId, &DynamicAsset::uniqueID);
    return entry == entries_.end() ? BaseAsset() : Load(*entry);
}

BaseAsset LocalAssetLoader::GetAssetOfType(AssetKind kind, const std::string& assetId) {
    return Find(kind, kind == AssetKind::Avatar ? foundation::GetDisplayAvatarId(assetId) : assetId);
}

engine::Task<BaseAsset> LocalAssetLoader::GetAssetAsync(std::string assetId) { co_return GetAsset(assetId); }

std::vector<BaseAsset> LocalAssetLoader::GetAllAssetsOfType(AssetKind kind) {
    std::vector<BaseAsset> all;
    for (auto& entry : entries_)
        if (entry.Is(kind)) all.push_back(Load(entry));
    return all;
}

std::vector<std::string> LocalAssetLoader::IdsOfType(AssetKind kind) const {
    std::vector<std::string> ids;
    for (auto& entry : entries_)
        if (entry.Is(kind)) ids.push_back(entry.uniqueID);
    return ids;
}

BaseAsset LocalAssetLoader::GetDefaultAvatar(Gender gender) {
    if (gender == Gender::Woman)
        if (auto woman = Find(AssetKind::Avatar, DefaultFemaleId)) return woman;
    return Find(AssetKind::Avatar, DefaultId);
}

BaseAsset LocalAssetLoader::Find(AssetKind kind, const std::string& assetId) {
    for (auto& entry : entries_)
        if (entry.uniqueID == assetId && entry.Is(kind)) return Load(entry);
    return {};
}

const BaseAsset& LocalAssetLoader::Load(const DynamicAsset& entry) {
    // The key is the entry's address, which holds because entries_ is const and so never
    // reallocates. If Convert throws, nothing is stored and the next request tries again.
    auto found = loaded_.find(&entry);
    if (found == loaded_.end()) found = loaded_.emplace(&entry, entry.Convert()).first;
    return found->second;
}

}  // namespace assets

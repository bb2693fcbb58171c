#pragma once
#include "assets/loaders/asset_loader.h"
#include "assets/loaders/dynamic_asset.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The loader "local": the art of the build. An asset is loaded when it is first asked for, and kept.
class LocalAssetLoader final : public engine::Object, public foundation::Service, public AssetLoader {
public:
    static constexpr const char* DefaultId = "Default";
    static constexpr const char* DefaultFemaleId = "DefaultFemale";

    explicit LocalAssetLoader(std::vector<DynamicAsset> entries = DynamicAsset::All()) : entries_(std::move(entries)) {}

    BaseAsset GetAsset(const std::string& assetId) override;
    BaseAsset GetAssetOfType(AssetKind kind, const std::string& assetId) override;
    engine::Task<BaseAsset> GetAssetAsync(std::string assetId) override;
    std::vector<BaseAsset> GetAllAssetsOfType(AssetKind kind) override;

    /// The ids of a kind, without loading any art.
    std::vector<std::string> IdsOfType(AssetKind kind) const;
    /// For an avatar that the player's language doesn't offer, its replacement.
    BaseAsset FindAvatar(const std::string& avatarId) { return GetAssetOfType(AssetKind::Avatar, avatarId); }
    BaseAsset GetDefaultAvatar(Gender gender = Gender::Man);

private:
    BaseAsset Find(AssetKind kind, const std::string& assetId);
    const BaseAsset& Load(const DynamicAsset& entry);

    const std::vector<DynamicAsset> entries_;
    std::map<const DynamicAsset*, BaseAsset> loaded_;
};

}  // namespace assets

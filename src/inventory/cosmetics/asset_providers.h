#pragma once
#include "assets/loaders/asset_loader.h"
#include "inventory/cosmetics/shared_assets.h"

namespace inventory {

/// The art of an inventory item by its slug, and the default art of an item type. A provider that has none gives an
/// empty EngineAsset or fails.
class AssetProvider : public engine::Object {
public:
    enum class Wanted { Sprite, Anything };
    virtual engine::Task<EngineAsset> Load(std::string identifier, Wanted wanted) = 0;
    virtual engine::Task<EngineAsset> LoadDefault(int assetType, Wanted wanted);
};

/// The art of an asset loader, and the previews of hands.
class InventoryToGeneralAssetManagerAdapter final : public AssetProvider {
public:
    explicit InventoryToGeneralAssetManagerAdapter(assets::AssetLoader& loader) : loader_(&loader) {}
    engine::Task<EngineAsset> Load(std::string identifier, Wanted wanted) override;

private:
    engine::Ref<assets::AssetLoader> loader_;
};

/// Downloads the picture that the server has named for the slug, see ImageUrlBySlugProvider.
class RemoteAssetProvider final : public AssetProvider {
public:
    engine::Task<EngineAsset> Load(std::string identifier, Wanted wanted) override;
};

struct AssetPair {
    std::string identifier;  // matches in any case
    EngineAsset asset;
};

struct DefaultAssetPair {
    int assetType = 0;
    EngineAsset asset;
};

/// A fixed table.
class LocalAssetProvider final : public AssetProvider {
public:
    LocalAssetProvider(std::vector<AssetPair> assets, std::vector<DefaultAssetPair> defaults)
        : assets_(std::move(assets)), defaults_(std::move(defaults)) {}
    engine::Task<EngineAsset> Load(std::string identifier, Wanted wanted) override;
    engine::Task<EngineAsset> LoadDefault(int assetType, Wanted wanted) override;

private:
    std::vector<AssetPair> assets_;
    std::vector<DefaultAssetPair> defaults_;
};

/// Asks its providers in order, past those that have none or fail. Fails when no provider has it.
class CompositedAssetProvider final : public AssetProvider {
public:
    explicit CompositedAssetProvider(std::vector<engine::Own<AssetProvider>> providers)
        : providers_(std::move(providers)) {}
    /// The inventory's chain: the build's art, then the server's pictures, then `table`.
    static engine::Own<CompositedAssetProvider> Over(engine::Own<LocalAssetProvider> table);

    engine::Task<EngineAsset> Load(std::string identifier, Wanted wanted) override;
    engine::Task<EngineAsset> LoadDefault(int assetType, Wanted wanted) override;

private:
    engine::Task<EngineAsset> FirstResult(engine::Callback<engine::Task<EngineAsset>(AssetProvider&)> ask);
    std::vector<engine::Own<AssetProvider>> providers_;
};

}  // namespace inventory

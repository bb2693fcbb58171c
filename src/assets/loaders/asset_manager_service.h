#pragma once
#include "assets/loaders/asset_loader.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The loaders by name: "local" has the art of the build, "online" the server's, "local_then_online" both.
///
///     icon->sprite = assets::GetLoader("local").GetAssetOfType(AssetKind::ShopItem, "coin").Sprite;
class AssetManagerService final : public engine::Object, public foundation::Service {
public:
    AssetManagerService(AssetLoader& local, AssetLoader& online);
    /// Throws for any other name.
    AssetLoader& GetLoader(const std::string& name) const;

private:
    engine::Own<AssetLoader> localThenOnline_;
    std::map<std::string, engine::Ref<AssetLoader>> assetLoaders_;
};

inline AssetLoader& GetLoader(const std::string& name) {
    return foundation::ServiceLocator::Find<AssetManagerService>().GetLoader(name);
}

}  // namespace assets

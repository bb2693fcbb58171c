/*
 * Finds the art for an item's slug or type by asking several sources in turn.
 * CompositedAssetProvider sends both kinds of request through FirstResult, which awaits one
 * provider at a time and stops at the first that gives something. A provider can decline with an
 * empty asset or with an exception; either way the next is asked, but only an exception adds its
 * text to the final error.
 */
#include "inventory/cosmetics/asset_providers.h"

#include "assets/images/image_downloader.h"
#include "assets/images/image_url_by_slug_provider.h"
#include "assets/images/remote_image_loader.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/kernel/strings.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;

namespace inventory {
namespace {

EngineAsset IfWanted(const EngineAsset& asset, AssetProvider::Wanted wanted) {
    // When a sprite is wanted, an asset of another kind turns into an empty one, which the chain
    // takes as having none.
    return wanted == AssetProvider::Wanted::Anything || std::holds_alternative<Sprite>(asset) ? asset : EngineAsset();
}

}  // namespace

Task<EngineAsset> AssetProvider::LoadDefault(int assetType, Wanted) {
    throw std::logic_error("Default asset loading is not supported. AssetType : " + std::to_string(assetType));
    // Never reached, but it makes this a coroutine, so the exception comes out of the co_await and
    // not out of the call.
    co_return EngineAsset();
}

Task<EngineAsset> InventoryToGeneralAssetManagerAdapter::Load(std::string identifier, Wanted wanted) {
    // A hand preview isn't a sprite, so when a sprite is wanted the identifier goes on to the
    // loader.
    if (wanted == Wanted::Anything && HandPreviewView::IsHand(identifier)) co_return HandPreviewRef{identifier};
    const assets::BaseAsset asset = loader_->GetAssetOfType(assets::AssetKind::Sprite, identifier);
    if (!asset) co_return EngineAsset();
    co_return wanted == Wanted::Sprite ? EngineAsset(asset.Sprite) : EngineAsset(asset);
}

Task<EngineAsset> RemoteAssetProvider::Load(std::string identifier, Wanted) {
    // The wanted kind plays no part here, since a sprite satisfies both. Every check comes before
    // the download and fails with a text of its own.
    if (IsBlank(identifier)) throw std::invalid_argument("Asset identifier is null or empty.");
    const auto url = assets::ImageUrlBySlugProvider::TryGetImageUrl(identifier);
    if (!url) throw std::runtime_error("Image url not found for identifier : " + identifier);
    if (assets::RemoteImageLoader::Normalize(*url).empty()) throw std::runtime_error("Invalid image url : " + *url);

    const Sprite sprite = co_await assets::ImageDownloader::Load(*url);
    if (!sprite) throw std::runtime_error("Downloaded asset is null. Url : " + *url);
    co_return sprite;
}

Task<EngineAsset> LocalAssetProvider::Load(std::string identifier, Wanted wanted) {
    for (auto& row : assets_)
        if (EqualsIgnoringCase(row.identifier, identifier)) co_return IfWanted(row.asset, wanted);
    throw std::runtime_error("Asset with identifier '" + identifier + "' not found");
}

Task<EngineAsset> LocalAssetProvider::LoadDefault(int assetType, Wanted wanted) {
    for (auto& row : defaults_)
        if (row.assetType == assetType) co_return IfWanted(row.asset, wanted);
    throw std::runtime_error("there is no default asset of type " + std::to_string(assetType));
}

Own<CompositedAssetProvider> CompositedAssetProvider::Over(Own<LocalAssetProvider> table) {
    std::vector<Own<AssetProvider>> providers;
    // The order is the precedence: what the local loader answers is not downloaded, and the table
    // is asked last.
    providers.push_back(Make<InventoryToGeneralAssetManagerAdapter>(assets::GetLoader("local")));
    providers.push_back(Make<RemoteAssetProvider>());
    providers.push_back(std::move(table));
    return Make<CompositedAssetProvider>(std::move(providers));
}

Task<EngineAsset> CompositedAssetProvider::Load(std::string identifier, Wanted wanted) {
    // Captures by value because the task can still be running after this function and its
    // parameters are gone.
    return FirstResult({this, [=](AssetProvider& provider) { return provider.Load(identifier, wanted); }});
}

Task<EngineAsset> CompositedAssetProvider::LoadDefault(int assetType, Wanted wanted) {
    // In the chain from Over the first two providers throw here, as they keep the base's
    // LoadDefault, so the table decides.
    return FirstResult({this, [=](AssetProvider& provider) { return provider.LoadDefault(assetType, wanted); }});
}

Task<EngineAsset> CompositedAssetProvider::FirstResult(Callback<Task<EngineAsset>(AssetProvider&)> ask) {
    std::string failures;
    for (auto& provider : providers_) {
        try {
            const EngineAsset asset = co_await ask(*provider);
            if (!std::holds_alternative<std::monostate>(asset)) co_return asset;
        } catch (const std::exception& e) {
            failures += std::string("; ") + e.what();
        }
    }
    // If "egg" is unknown everywhere in that chain, the loader adds no text and the message reads
    // "no provider has the asset; Image url not found for identifier : egg; Asset with identifier
    // 'egg' not found".
    throw std::runtime_error("no provider has the asset" + failures);
}

}  // namespace inventory

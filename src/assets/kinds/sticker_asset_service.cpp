/*
 * Supplies the bundled stickers to the shared service, and lists and classifies them together with
 * the catalogue's.
 */
#include "assets/kinds/sticker_asset_service.h"

#include "assets/loaders/local_asset_loader.h"

namespace assets {

using foundation::ServiceLocator;

StickerAssetService::StickerAssetService()
    : CosmeticService({.list = "stickers",
                       .label = "Sticker",
                       .cacheFolder = "StickerCache",
                       .animation = SpineAnimationChain::StickerDefault,
                       .allAreStickers = true,
                       .logTag = "StickersConfig",
                       .artwork = "sticker artwork"}) {}

CosmeticVisual StickerAssetService::BuiltIn(const std::string& id) const {
    return CosmeticVisual::Of(ServiceLocator::Find<LocalAssetLoader>().GetAssetOfType(AssetKind::Sticker, id));
}

StickerKind StickerAssetService::KindOf(const std::string& id) const {
    // Art at hand decides first; the catalogue's kind stands in for what is still to be
    // downloaded.
    if (auto visual = TryGetReady(id)) return visual.IsSpine() ? StickerKind::Spine : StickerKind::Picture;
    auto* entry = FindEntry(id);
    if (!entry) return StickerKind::Unknown;
    // Whatever isn't Spine counts as a picture, an unknown kind included.
    return entry->Kind == OnlineContentKind::Spine ? StickerKind::Spine : StickerKind::Picture;
}

std::vector<std::string> StickerAssetService::AllIds() const {
    auto ids = ServiceLocator::Find<LocalAssetLoader>().IdsOfType(AssetKind::Sticker);
    // Bundled a, b and catalogue b, c give a, b, c.
    for (auto& id : CatalogIds())
        if (!std::ranges::count(ids, id)) ids.push_back(id);
    // Removed after the merge, so that it goes whichever list it came from.
    std::erase(ids, MissingStickerId);
    return ids;
}

}  // namespace assets

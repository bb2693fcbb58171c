#include "assets/kinds/sticker_asset_service.h"

#include "engine/kernel/resources.h"

namespace assets {

StickerAssetService::StickerAssetService()
    : CosmeticService({.list = "stickers",
                       .label = "Sticker",
                       .cacheFolder = "StickerCache",
                       .animation = "animation",
                       .centersPictures = true}),
      builtIn_(engine::Json::Parse(engine::Resources::Text("configuration/stickers.json"))) {}

CosmeticVisual StickerAssetService::BuiltIn(const std::string& id) const {
    const engine::Json& look = builtIn_[id];
    if (look.IsNull()) return {};
    CosmeticVisual visual{.Id = id};
    if (look.Has("sprite"))
        visual.Sprite = engine::Sprite::Named(look["sprite"].String());
    else {
        visual.SkeletonDataAsset = engine::SkeletonData::Named(look["skeleton"].String());
        visual.Animation = "animation";
    }
    return visual;
}

StickerKind StickerAssetService::KindOf(const std::string& id) const {
    if (auto visual = TryGetReady(id)) return visual.IsSpine() ? StickerKind::Spine : StickerKind::Picture;
    auto* entry = FindEntry(id);
    return !entry                                    ? StickerKind::Unknown
           : entry->Kind == OnlineContentKind::Spine ? StickerKind::Spine
                                                     : StickerKind::Picture;
}

std::vector<std::string> StickerAssetService::AllIds() const {
    std::vector<std::string> ids;
    for (auto& [id, look] : builtIn_.Members())
        ids.push_back(id);
    for (auto& id : CatalogIds())
        if (!builtIn_.Has(id)) ids.push_back(id);
    return ids;
}

}  // namespace assets

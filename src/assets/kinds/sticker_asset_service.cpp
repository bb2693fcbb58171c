#include "assets/kinds/sticker_asset_service.h"

#include "engine/kernel/resources.h"

namespace assets {

StickerAssetService::StickerAssetService()
    : CosmeticService(
          {.list = "stickers", .label = "Sticker", .cacheFolder = "StickerCache", .animation = "animation", .centersPictures = true}) {
    const auto stickers = engine::Json::Parse(engine::Resources::Text("configuration/stickers.json"));
    for (auto& [id, look] : stickers.Members()) {
        CosmeticVisual visual{.Id = id};
        if (look.Has("sprite")) visual.Sprite = engine::Sprite::Named(look["sprite"].String());
        else visual.SkeletonDataAsset = engine::SkeletonData::Named(look["skeleton"].String()), visual.Animation = "animation";
        builtIn_.push_back(std::move(visual));
    }
}

CosmeticVisual StickerAssetService::BuiltIn(const std::string& id) const {
    auto found = std::ranges::find(builtIn_, id, &CosmeticVisual::Id);
    return found == builtIn_.end() ? CosmeticVisual() : *found;
}

StickerKind StickerAssetService::KindOf(const std::string& id) const {
    if (auto visual = TryGetReady(id)) return visual.IsSpine() ? StickerKind::Spine : StickerKind::Picture;
    auto* entry = FindEntry(id);
    return !entry ? StickerKind::Unknown : entry->Kind == OnlineContentKind::Spine ? StickerKind::Spine : StickerKind::Picture;
}

std::vector<std::string> StickerAssetService::AllIds() const {
    std::vector<std::string> ids;
    for (auto& sticker : builtIn_) ids.push_back(sticker.Id);
    for (auto& id : CatalogIds()) if (!BuiltIn(id)) ids.push_back(id);
    return ids;
}

}  // namespace assets

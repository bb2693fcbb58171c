#include "assets/download/online_asset_entry.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {

OnlineContentKind OnlineContentKinds::Parse(const std::string& type) {
    const std::string word = engine::Lower(engine::Trimmed(type));
    for (auto picture : {"picture", "png", "sprite", "image", "jpeg", "jpg"})
        if (word == picture) return OnlineContentKind::Picture;
    for (auto skeleton : {"zip", "spine", "animation"})
        if (word == skeleton) return OnlineContentKind::Spine;
    return OnlineContentKind::Unknown;
}

OnlineContentKind OnlineContentKinds::FromUrl(const std::string& url) {
    const std::string link = engine::Lower(engine::Trimmed(url));
    if (link.empty()) return OnlineContentKind::Unknown;
    return WithoutQuery(link).ends_with(".zip") ? OnlineContentKind::Spine : OnlineContentKind::Picture;
}

OnlineAssetEntries OnlineAssetLinkTable::Build(const engine::Json& links) {
    OnlineAssetEntries entries;
    if (!links.IsList()) return entries;
    for (auto& link : links.Items()) {
        const std::string id = CosmeticCatalogJson::Clean(link["id"]);
        const std::string url = CosmeticCatalogJson::Clean(link["url"]);
        if (!id.empty() && !url.empty()) entries[id] = {.Url = url};
    }
    return entries;
}

bool OnlineAssetNameParser::IsSticker(const std::string& assetId) {
    return engine::Lower(Category(assetId)) == "sticker";
}

OnlineAssetRenderKind OnlineAssetNameParser::ResolveRenderHint(const std::string& assetId) {
    for (auto& word : engine::Split(engine::Lower(assetId), '_')) {
        if (word == "spine") return OnlineAssetRenderKind::Spine;
        if (word == "sprite") return OnlineAssetRenderKind::Sprite;
    }
    return OnlineAssetRenderKind::Unknown;
}

std::string CosmeticCatalogJson::Clean(const engine::Json& text) { return engine::Trimmed(text.Or(std::string())); }

std::string CosmeticCatalogJson::ReadVersion(const engine::Json& value) {
    return value.IsNumber() ? value.Text() : Clean(value);
}

OnlineAssetEntry CosmeticCatalogJson::ReadContent(const engine::Json& item, const std::string& id,
                                                  const std::string& logTag) {
    const engine::Json& content = item["content"];
    OnlineAssetEntry entry{.Url = Clean(content["url"]),
                           .Version = ReadVersion(item["version"]),
                           .Animation = Clean(content["animation"]),
                           .Material = Clean(content["material"])};
    if (entry.Url.empty()) return entry;

    const std::string type = Clean(content["type"]);
    entry.Kind = OnlineContentKinds::Parse(type);
    if (entry.Kind != OnlineContentKind::Unknown) return entry;
    if (!type.empty())
        foundation::LogWarning("[{}] {}: unknown content type \"{}\" for {}; going by the link", logTag, id, type,
                               entry.Url);
    entry.Kind = OnlineContentKinds::FromUrl(entry.Url);
    return entry;
}

}  // namespace assets

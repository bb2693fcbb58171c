#include "assets/download/online_asset_entry.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

std::optional<OnlineContentKind> KindOfWord(const std::string& word) {
    static const std::map<std::string, OnlineContentKind> words{
        {"picture", OnlineContentKind::Picture}, {"png", OnlineContentKind::Picture},
        {"sprite", OnlineContentKind::Picture},  {"image", OnlineContentKind::Picture},
        {"jpeg", OnlineContentKind::Picture},    {"jpg", OnlineContentKind::Picture},
        {"zip", OnlineContentKind::Spine},       {"spine", OnlineContentKind::Spine},
        {"animation", OnlineContentKind::Spine}};
    auto found = words.find(engine::Lower(word));
    return found == words.end() ? std::nullopt : std::optional(found->second);
}

OnlineContentKind KindOfUrl(const std::string& url) {
    if (url.empty()) return OnlineContentKind::Unknown;
    return engine::Lower(url.substr(0, url.find_first_of("?#"))).ends_with(".zip") ? OnlineContentKind::Spine
                                                                                   : OnlineContentKind::Picture;
}

}  // namespace

std::string CosmeticCatalogJson::Clean(const engine::Json& text) { return engine::Trimmed(text.Or(std::string())); }

std::string CosmeticCatalogJson::ReadVersion(const engine::Json& value) {
    return value.IsNumber() ? value.Text() : Clean(value);
}

OnlineAssetEntry CosmeticCatalogJson::ReadContent(const engine::Json& item, const std::string& id) {
    const engine::Json& content = item["content"];
    OnlineAssetEntry entry{.Url = Clean(content["url"]),
                           .Version = ReadVersion(item["version"]),
                           .Animation = Clean(content["animation"])};
    const std::string word = Clean(content["type"]);
    const auto kind = KindOfWord(word);
    if (!kind && !word.empty() && !entry.Url.empty())
        foundation::LogWarning("[Cosmetics] " + id + ": unknown content type \"" + word + "\" for " + entry.Url +
                               "; going by the link");
    entry.Kind = kind && !entry.Url.empty() ? *kind : KindOfUrl(entry.Url);
    return entry;
}

}  // namespace assets

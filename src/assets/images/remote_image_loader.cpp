#include "assets/images/remote_image_loader.h"

namespace assets {

RemoteImageLoader::RemoteImageLoader(std::string lane, std::string cacheFolder, int downloadSlots)
    : idPrefix_(lane + "_sprite_"),
      queue_(engine::Make<DownloadQueue>(DownloadQueue::Limits{downloadSlots, downloadSlots})),
      loader_(engine::Make<OnlineAssetLoader>(std::move(cacheFolder), *queue_)) {}

std::string RemoteImageLoader::Normalize(const std::string& url) {
    std::string link = CosmeticCatalogJson::Clean(url);
    const auto host = link.find("://");
    if (host == link.npos) return "";
    const auto path = std::min(link.find_first_of("/?#", host + 3), link.size());
    for (std::size_t i = 0; i < path; ++i)
        if (link[i] >= 'A' && link[i] <= 'Z') link[i] += 'a' - 'A';
    if (path == host + 3 || !(link.starts_with("http://") || link.starts_with("https://"))) return "";
    if (path == link.size() || link[path] != '/') link.insert(path, "/");

    std::string escaped;
    for (unsigned char c : link.substr(0, link.find('#'))) {
        constexpr char digits[] = "0123456789ABCDEF";
        if (c > ' ' && c < 127)
            escaped += char(c);
        else
            escaped += {'%', digits[c >> 4], digits[c & 15]};
    }
    return escaped;
}

std::string RemoteImageLoader::Fingerprint(std::string_view link) {
    std::uint64_t hash = 0xCBF29CE484222325;
    for (unsigned char c : link)
        hash = (hash ^ c) * 0x100000001B3;
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    return text;
}

std::string RemoteImageLoader::Register(const std::string& url) {
    const std::string link = Normalize(url);
    if (link.empty()) return "";
    const std::string id = idPrefix_ + Fingerprint(link);
    loader_->AddEntry(id, {.Url = link});
    return id;
}

engine::Sprite RemoteImageLoader::TryGetReady(const std::string& url) {
    auto asset = loader_->TryGetLoaded(Register(url));
    return asset ? asset->Sprite : engine::Sprite();
}

engine::Task<engine::Sprite> RemoteImageLoader::Load(const std::string& url) {
    return SpriteOf(loader_->GetAssetAsync(Register(url)));
}

engine::Task<engine::Sprite> RemoteImageLoader::SpriteOf(engine::Task<OnlineAssetLoader::Asset> asset) {
    auto loaded = co_await asset;
    co_return loaded->Sprite;
}

}  // namespace assets

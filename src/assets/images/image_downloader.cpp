#include "assets/images/image_downloader.h"

#include "assets/download/online_asset_entry.h"

namespace assets {

engine::Task<engine::Sprite> ImageDownloader::Load(std::string url, Error onError) {
    auto load = RemoteImage::Load(url);
    auto sprite = co_await load;
    if (!sprite) onError(url.empty() ? "URL is null or empty." : "Could not load " + url);
    co_return sprite;
}

void ImageUrlBySlugProvider::AddImageUrlBySlug(const std::string& slug, const std::string& imageUrl) {
    if (!CosmeticCatalogJson::Clean(slug).empty() && !CosmeticCatalogJson::Clean(imageUrl).empty())
        Get().ImageUrlsBySlug[slug] = imageUrl;
}

std::optional<std::string> ImageUrlBySlugProvider::TryGetImageUrl(const std::string& slug) {
    auto found = Get().ImageUrlsBySlug.find(slug);
    return found == Get().ImageUrlsBySlug.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace assets

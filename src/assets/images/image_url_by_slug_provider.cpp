/*
 * Adds and looks up picture addresses in the one map that the service's static methods share.
 */
#include "assets/images/image_url_by_slug_provider.h"
#include "assets/download/online_asset_entry.h"

namespace assets {

void ImageUrlBySlugProvider::AddImageUrlBySlug(const std::string& slug, const std::string& imageUrl) {
    // Blank input is dropped without an error; a second address for the same slug replaces the
    // first.
    if (!CosmeticCatalogJson::Clean(slug).empty() && !CosmeticCatalogJson::Clean(imageUrl).empty())
        Get().ImageUrlsBySlug[slug] = imageUrl;
}

std::optional<std::string> ImageUrlBySlugProvider::TryGetImageUrl(const std::string& slug) {
    auto found = Get().ImageUrlsBySlug.find(slug);
    return found == Get().ImageUrlsBySlug.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace assets

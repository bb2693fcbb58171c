#pragma once
#include "assets/images/remote_image.h"
#include "foundation/services/state_service.h"

namespace assets {

/// Loads a picture for a caller that has no image to put it into.
struct ImageDownloader {
    using Error = engine::Callback<void(std::string)>;
    /// An empty sprite after a failure; `onError` gets the reason.
    static engine::Task<engine::Sprite> Load(std::string url, Error onError = {});
};

/// The pictures of the server's items by their short names. Blank names and addresses are left out.
struct ImageUrlBySlugProvider final : foundation::StateService<ImageUrlBySlugProvider> {
    static void AddImageUrlBySlug(const std::string& slug, const std::string& imageUrl);
    static void AddRange(const std::vector<std::pair<std::string, std::string>>& pairs) {
        for (auto& [slug, imageUrl] : pairs)
            AddImageUrlBySlug(slug, imageUrl);
    }
    static bool ContainsSlug(const std::string& slug) { return Get().ImageUrlsBySlug.contains(slug); }
    static std::optional<std::string> TryGetImageUrl(const std::string& slug);
    static bool Remove(const std::string& slug) { return Get().ImageUrlsBySlug.erase(slug) > 0; }
    static void Clear() { Get().ImageUrlsBySlug.clear(); }
    static const std::map<std::string, std::string>& GetImageUrlsBySlug() { return Get().ImageUrlsBySlug; }

private:
    std::map<std::string, std::string> ImageUrlsBySlug;
};

}  // namespace assets

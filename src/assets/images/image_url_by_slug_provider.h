/*
 * Keeps one map from slug to picture address in a state service, which the static methods reach
 * through Get().
 */
#pragma once
#include "foundation/services/state_service.h"

namespace assets {

/// The pictures of the server's items by their short names. Blank names and addresses are left out.
struct ImageUrlBySlugProvider final : foundation::StateService<ImageUrlBySlugProvider> {
    static void AddImageUrlBySlug(const std::string& slug, const std::string& imageUrl);
    // Goes pair by pair through AddImageUrlBySlug, so a blank pair is skipped by itself and the
    // last of two equal slugs wins.
    static void AddRange(const std::vector<std::pair<std::string, std::string>>& pairs) {
        for (auto& [slug, imageUrl] : pairs)
            AddImageUrlBySlug(slug, imageUrl);
    }
    static bool ContainsSlug(const std::string& slug) { return Get().ImageUrlsBySlug.contains(slug); }
    static std::optional<std::string> TryGetImageUrl(const std::string& slug);
    static bool Remove(const std::string& slug) { return Get().ImageUrlsBySlug.erase(slug) > 0; }
    static void Clear() { Get().ImageUrlsBySlug.clear(); }
    // A reference to the live map: later adds, removals and Clear show through it.
    static const std::map<std::string, std::string>& GetImageUrlsBySlug() { return Get().ImageUrlsBySlug; }

private:
    std::map<std::string, std::string> ImageUrlsBySlug;
};

}  // namespace assets

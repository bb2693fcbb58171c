#pragma once
#include "engine/kernel/json.h"

namespace assets {

enum class OnlineContentKind { Unknown, Picture, Spine };
enum class OnlineAssetRenderKind { Unknown, Sprite, Spine, Composite };

/// Where the server keeps one asset.
struct OnlineAssetEntry {
    std::string Url;
    std::string Version;
    OnlineContentKind Kind{};
    std::string Animation;  // the one to play
    std::string Material;   // a name for CosmeticMaterials

    /// Tells a current copy from a stale one.
    std::string Stamp() const { return Version.empty() ? Url : "v" + Version + "|" + Url; }
    bool operator==(const OnlineAssetEntry&) const = default;
};
using OnlineAssetEntries = std::map<std::string, OnlineAssetEntry>;

struct OnlineContentKinds {
    /// By a catalogue's "type", in any case. Unknown for a word that names no kind.
    static OnlineContentKind Parse(const std::string& type);
    /// A zip is a skeleton, any other file a picture. Unknown for a blank link.
    static OnlineContentKind FromUrl(const std::string& url);
};

struct OnlineAssetLinkTable {
    /// From a list of {"id", "url"}. Blank ones are skipped, and the last one of an id counts.
    static OnlineAssetEntries Build(const engine::Json& links);
};

/// An id is words joined by "_", and the first one is its category: "sticker_spine_cat".
struct OnlineAssetNameParser {
    static std::string Category(const std::string& assetId) { return assetId.substr(0, assetId.find('_')); }
    static bool IsSticker(const std::string& assetId);
    /// By the first word that is "spine" or "sprite".
    static OnlineAssetRenderKind ResolveRenderHint(const std::string& assetId);
};

/// Reads what all catalogues of the server's configuration have in common.
struct CosmeticCatalogJson {
    /// Trimmed; empty for anything but a string.
    static std::string Clean(const engine::Json& text);
    /// Of a number or a string.
    static std::string ReadVersion(const engine::Json& value);
    /// An item's "version" and "content". An unknown type is logged under `logTag` and `id`.
    static OnlineAssetEntry ReadContent(const engine::Json& item, const std::string& id,
                                        const std::string& logTag = "Cosmetics");
};

/// Without query and fragment.
inline std::string WithoutQuery(const std::string& url) { return url.substr(0, url.find_first_of("?#")); }

}  // namespace assets

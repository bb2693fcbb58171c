#pragma once
#include "engine/kernel/json.h"

namespace assets {

enum class OnlineContentKind { Unknown, Picture, Spine };

/// Where the server keeps one piece of art.
struct OnlineAssetEntry {
    std::string Url, Version;
    OnlineContentKind Kind{};
    std::string Animation;  // that it is to show

    /// Tells a current copy from an old one.
    std::string Stamp() const { return Version.empty() ? Url : "v" + Version + "|" + Url; }
    bool operator==(const OnlineAssetEntry&) const = default;
};
using OnlineAssetEntries = std::map<std::string, OnlineAssetEntry>;

/// Reads what all catalogues of the server's configuration have in common.
struct CosmeticCatalogJson {
    static std::string Clean(const engine::Json& text);         // trimmed; empty for all that is no text
    static std::string ReadVersion(const engine::Json& value);  // of a number or a text
    /// An item's "version" and "content". `id` names it in a warning.
    static OnlineAssetEntry ReadContent(const engine::Json& item, const std::string& id);
};

}  // namespace assets

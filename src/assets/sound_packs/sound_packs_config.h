#pragma once
#include "assets/download/online_asset_entry.h"

namespace assets {

/// One narrator pack of the server's catalogue. It has at least one of its two links.
struct SoundPackRemoteEntry {
    std::string Id;
    std::string Version;
    std::string Name;
    std::string PreviewUrl;
    std::string Url;  // of the zip

    std::string Stamp() const { return OnlineAssetEntry{.Url = Url, .Version = Version}.Stamp(); }
    std::string PreviewStamp() const { return OnlineAssetEntry{.Url = PreviewUrl, .Version = Version}.Stamp(); }
};

/// The pack "default" is no choice of its own: its recordings join those of the build.
struct SoundPackIds {
    static constexpr const char* Default = "default";
    static bool IsDefault(const std::string& packId);
};

struct SoundPacksConfig {
    /// Reads the configuration entry "sound_packs". Of the packs with one id, in any letter case, the last one counts.
    static std::vector<SoundPackRemoteEntry> Parse(const engine::Json& config);
};

}  // namespace assets

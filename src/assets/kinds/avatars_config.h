#pragma once
#include "assets/download/online_asset_entry.h"
#include "assets/kinds/base_asset.h"

namespace assets {

/// One avatar of the server's catalogue. Either of its links may be empty.
struct AvatarRemoteEntry {
    OnlineAssetEntry Icon;
    OnlineAssetEntry FullBody;
    std::optional<assets::Gender> Gender;
};

struct AvatarsConfig {
    /// Reads an item of the configuration entry "avatars".
    static AvatarRemoteEntry Read(const engine::Json& item, const std::string& id);
};

}  // namespace assets

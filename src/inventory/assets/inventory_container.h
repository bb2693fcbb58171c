#pragma once
#include "assets/kinds/avatar_asset_service.h"
#include "foundation/data/data_manager.h"

namespace inventory {

/// What the player owns, as the last wallet refresh stored it. For stickers see InventoryStickerContainer.
struct InventoryContainer {
    static const std::vector<std::string>& GetAvatarInventory() {
        return foundation::Data<foundation::AvatarInventory>();
    }
    static int GetCupCount() { return foundation::Data<foundation::CupCount>(); }
    /// Everybody owns the default ones, which the wallet's list doesn't name. Adds those that are missing. When there
    /// is no avatar at all, those of the build will do.
    static void AppendDefaultAvatarsToInventory() {
        std::vector<std::string> owned = GetAvatarInventory();
        for (auto& avatar : foundation::Data<foundation::DefaultAvatars>())
            if (!std::ranges::count(owned, avatar)) owned.push_back(avatar);
        if (owned.empty()) owned = assets::AvatarAssetService::BuiltInIds();
        foundation::ReplaceData<foundation::AvatarInventory>(owned);
    }
};

}  // namespace inventory

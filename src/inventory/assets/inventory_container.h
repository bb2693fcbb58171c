#pragma once
#include "foundation/data/data_manager.h"

namespace inventory {

/// The avatars that the player may wear.
struct InventoryContainer {
    static const std::vector<std::string>& GetAvatarInventory() {
        return foundation::Data<foundation::AvatarInventory>();
    }
    /// Everybody owns the default ones, which the wallet's list doesn't name.
    static void AppendDefaultAvatarsToInventory() {
        auto& everybodys = foundation::Data<foundation::DefaultAvatars>();
        if (everybodys.empty() || std::ranges::count(GetAvatarInventory(), everybodys[0])) return;
        foundation::ServiceLocator::Find<foundation::DataManager>()
            .GetFieldOfType<foundation::AvatarInventory>()
            .AppendValue(everybodys);
    }
};

}  // namespace inventory

#pragma once
#include "assets/kinds/base_asset.h"

namespace inventory {

/// The stickers of the build and of the server's catalogue, and which of them the player owns.
struct InventoryStickerContainer {
    static std::optional<assets::BaseAsset> GetSticker(const std::string& uniqueId);
    /// For a picker: the owned ones in their order of use, then the others by id.
    static std::vector<assets::BaseAsset> GetStickers();
    static const std::vector<std::string>& GetStickerInventory();
    /// All that can be had, without the default sticker.
    static std::vector<assets::BaseAsset> GetAllStickerAssets();
};

}  // namespace inventory

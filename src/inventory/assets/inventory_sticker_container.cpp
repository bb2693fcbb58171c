/*
 * Resolves sticker ids to assets, taking some from the asset loader and making others from the
 * online ids that StickerView knows. The picker's list starts from the stored inventory, puts each
 * id through the single lookup, and then fills up with the rest of the catalogue. Nothing is kept
 * here between calls, so every list is built anew.
 */
#include "inventory/assets/inventory_sticker_container.h"

#include "assets/loaders/asset_manager_service.h"
#include "foundation/data/data_manager.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/cosmetics/sticker_item_presenter.h"

using assets::AssetKind;
using assets::BaseAsset;

namespace inventory {
namespace {

assets::AssetLoader& Loader() { return assets::GetLoader("local_then_online"); }

bool Holds(const std::vector<BaseAsset>& stickers, const std::string& id) {
    return std::ranges::count(stickers, id, &BaseAsset::AssetId) > 0;
}

}  // namespace

std::optional<BaseAsset> InventoryStickerContainer::GetSticker(const std::string& uniqueId) {
    // Decided before the loader is asked, so an online id gives an asset even if the loader
    // doesn't know it.
    if (StickerView::IsOnline(uniqueId)) return OnlineStickerAsset(uniqueId, 0, false);
    if (BaseAsset sticker = Loader().GetAssetOfType(AssetKind::Sticker, uniqueId)) return sticker;
    return std::nullopt;
}

std::vector<BaseAsset> InventoryStickerContainer::GetStickers() {
    std::vector<BaseAsset> stickers;
    for (auto& id : GetStickerInventory()) {
        auto owned = GetSticker(id);
        // An owned id that no source can resolve is left out of the list.
        if (!owned) continue;
        owned->Sticker.IsOwned = true;
        stickers.push_back(std::move(*owned));
    }
    std::vector<BaseAsset> catalogue = GetAllStickerAssets();
    // Sorting only the catalogue keeps the owned ones in inventory order: owned c, a and catalogue
    // d, b, a, c give c, a, b, d.
    std::ranges::sort(catalogue, {}, &BaseAsset::AssetId);
    for (auto& sticker : catalogue) {
        sticker.Sticker.IsOwned = false;
        if (!Holds(stickers, sticker.AssetId)) stickers.push_back(std::move(sticker));
    }
    return stickers;
}

const std::vector<std::string>& InventoryStickerContainer::GetStickerInventory() {
    return foundation::Data<foundation::StickerInventory>();
}

std::vector<BaseAsset> InventoryStickerContainer::GetAllStickerAssets() {
    std::vector<BaseAsset> stickers;
    for (auto& sticker : Loader().GetAllAssetsOfType(AssetKind::Sticker)) {
        if (!sticker.Sticker.IsActive || sticker.Sticker.IsDefaultAsset) continue;
        const bool online = StickerView::IsOnline(sticker.AssetId);
        stickers.push_back(online ? OnlineStickerAsset(sticker.AssetId, sticker.Sticker.Order, false) : sticker);
    }
    // Ids that the loader has already given are skipped, so they keep the loader's Order; the
    // others get 0.
    for (auto& id : StickerView::OnlineStickerIds())
        if (!Holds(stickers, id)) stickers.push_back(OnlineStickerAsset(id, 0, false));
    return stickers;
}

}  // namespace inventory

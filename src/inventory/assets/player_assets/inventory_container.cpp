/*
 * Turns the server's asset data into Assets and looks them up by id in the account's list, where
 * adding refuses an id that is already held.
 */
#include "inventory/assets/player_assets/inventory_container.h"

namespace inventory::player_assets {

std::vector<Asset> AssetAdapter::Convert(const InventoryAssetDto& inventoryAssets) {
    std::vector<Asset> assets;
    // The amount isn't carried over: an entry gives one asset whatever its amount.
    for (auto& [amount, dto] : inventoryAssets.AvatarAssets)
        assets.push_back({dto.ID, dto.Name, dto.ImageId, ConvertAssetTypeIdToEnum(dto.TypeId)});
    return assets;
}

AssetType AssetAdapter::ConvertAssetTypeIdToEnum(int assetTypeId) {
    // Ids 1 to 5 are known here; 6 gives None, although TableItem has that number.
    const bool known = assetTypeId >= int(AssetType::Avatar) && assetTypeId <= int(AssetType::NamePlate);
    return known ? AssetType(assetTypeId) : AssetType::None;
}

void InventoryContainer::AddAssetToInventory(Asset asset) {
    if (CanAddThisAsset(asset)) assets_->push_back(std::move(asset));
}

const Asset* InventoryContainer::FindAsset(int assetId) const {
    // The result points into the vector, so it mustn't be kept past the next add or
    // InitializeAssets.
    const auto found = std::ranges::find(*assets_, assetId, &Asset::id);
    return found == assets_->end() ? nullptr : &*found;
}

const Asset* InventoryContainer::RetrieveAssetWithReadAccess(int assetId) const {
    const Asset* asset = FindAsset(assetId);
    if (!asset)
        engine::errorLog(" [Not Implemented Exception] : InventoryAssetExceptionHandlerPresenterImplementation");
    return asset;
}

}  // namespace inventory::player_assets

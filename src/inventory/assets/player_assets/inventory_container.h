#pragma once
#include "foundation/application/account_lifetime.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

/// The things that the player has won in this run and that aren't counted: avatars, stickers, frames.
namespace inventory::player_assets {

/// Not the numbers of CurrencyType: never cast one to the other.
enum class AssetType { None, Avatar, Sticker, Frame, BackGround, NamePlate, TableItem, Decorative };

struct Asset {
    int id = 0;
    std::string name;
    std::string imageId;
    AssetType assetType = AssetType::None;
};

struct AssetDto {
    int ID = 0, TypeId = 0;
    std::string Name, ImageId;
    FIELDS((ID, "id"), (TypeId, "type"), (Name, "name"), (ImageId, "image.id"))
};

struct AssetTypeDto {
    int amount = 0;
    AssetDto Asset;
    FIELDS(amount, (Asset, "currency"))
};

struct InventoryAssetDto {
    std::vector<AssetTypeDto> AvatarAssets, StickerAssets, FrameAssets, NamePlateAssets;
    std::vector<WalletCurrencyDto> InventoryTokens;
    FIELDS((AvatarAssets, "avatar"), (StickerAssets, "sticker"), (FrameAssets, "frame"), (NamePlateAssets, "nameplate"),
           (InventoryTokens, "token"))
};

struct AssetAdapter {
    /// Only the avatars become assets.
    static std::vector<Asset> Convert(const InventoryAssetDto& inventoryAssets);
    static AssetType ConvertAssetTypeIdToEnum(int assetTypeId);
};

class InventoryContainer final : public engine::Object, public foundation::Service {
public:
    void InitializeAssets(std::vector<Asset> assets) { *assets_ = std::move(assets); }
    /// Does nothing when one of that id is held.
    void AddAssetToInventory(Asset asset);
    const Asset* FindAsset(int assetId) const;
    /// For an asset that must be there: logs an error when it isn't.
    const Asset* RetrieveAssetWithReadAccess(int assetId) const;
    bool CanAddThisAsset(const Asset& asset) const { return !FindAsset(asset.id); }

private:
    foundation::PerAccount<std::vector<Asset>> assets_;
};

using InventoryAssetInitializerService = InventoryContainer;
using InventoryAssetAdderService = InventoryContainer;

}  // namespace inventory::player_assets

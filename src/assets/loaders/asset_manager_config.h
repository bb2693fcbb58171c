#pragma once
#include "assets/kinds/base_asset.h"
#include "foundation/services/feature_config.h"

namespace assets {

/// The assets' entry in the list of features: which lists of resources/assets hold the art of the build.
struct AssetManagerConfig final : foundation::BaseFeatureConfig {
    struct List {
        AssetKind kind;
        std::string folder;
        bool isInUse = true;
    };

    AssetManagerConfig() { installerType = foundation::InstallerType::AssetManager; }

    /// In the order in which an id is looked up.
    std::vector<List> lists{
        {AssetKind::Avatar, "AvatarAssets"},
        {AssetKind::Sprite, "GeneralPhotoAsset"},
        {AssetKind::GroupAvatar, "GroupAvatarAssetManager"},
        {AssetKind::GroupGift, "GroupGiftAsset"},
        {AssetKind::GroupBanner, "GroupBannerAsset"},
        {AssetKind::GroupAvatarFrame, "GroupAvatarFrameAssets"},
        {AssetKind::ShopItem, "ShopItemAssets"},
        {AssetKind::Sticker, "StickerAssets"},
        {AssetKind::Hand, "HandAssets"},
        {.kind = AssetKind::Card, .folder = "CardAssets", .isInUse = false},
    };
};

}  // namespace assets

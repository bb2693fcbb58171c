#include "shop/package/views/vorn_asset_provider.h"

using engine::Sprite;

namespace shop {
namespace {

/// A rounded plate of look/art/shop.txt, which stretches between its corners.
Sprite Plate(const std::string& name) {
    constexpr double kCornerPixels = 24;
    Sprite plate = Sprite::Named(name);
    plate.left = plate.bottom = plate.right = plate.top = kCornerPixels;
    return plate;
}

SpriteAsset BuiltIn(const std::string& name) { return SpriteAsset::Create(name, Sprite::Named(name)); }

}  // namespace

void AssetProvider::Initialize() {
    for (auto& container : assetContainers_)
        container->Initialize();
}

VornAssetProvider::VornAssetProvider() {
    const Sprite card = Plate("shop_plate_card");
    const Sprite strip = Plate("shop_plate_strip");
    const Sprite badge = Plate("shop_plate_badge");
    const Sprite button = Plate("shop_plate_button");

    Add<CurrencyPackageBackgroundAssetContainer>(card);
    Add<DailyPackageBackgroundAssetContainer>(card);
    Add<LimitedPackageBackgroundAssetContainer>(card);
    Add<BadgeAssetContainer>(badge);
    Add<LimitedPackageBadgeAssetContainer>(badge);
    Add<ShopPackageSoldOutBannerAssetContainer>(badge);
    Add<InfoButtonAssetContainer>(Sprite::Named("information"));
    Add<TimerBackgroundAssetContainer>(strip);
    Add<PackageRotationTurnBackgroundAssetContainer>(strip);
    Add<PackageRotationTurnIconAssetContainer>(Sprite::Named("hourglass"));

    Add<PurchaseButtonAssetContainer>(button);
    Add<PurchaseButtonBackgroundAssetContainer>(button);
    Add<CurrencyRemoteAssetContainer>(Sprite::Named("coin"));
    Add<AdsRemoteAssetContainer>(Sprite::Named("popcorn"));

    Add<ItemCurrencyRemoteAssetContainer>(Sprite::Named("money_bag"));
    Add<RemoteCouponImageAssetContainer>(Sprite::Named("ticket"));
    Add<RemoteStickerImageAssetContainer>(Sprite::Named("picture"));
    Add<ItemFrameAssetContainer>(card);
    Add<ItemFrameAmountBackgroundAssetContainer>(strip);
    Add<LoanBannerBackgroundAssetContainer>(strip);
    Add<LoanTimerIconAssetContainer>(Sprite::Named("timer"));

    Add<RemoteComingSoonSectionIconAssetContainer>(Sprite::Named("hourglass"));
    Add<RemoteComingSoonSectionBackgroundAssetContainer>(card);
    Add<RemoteNavigationBackgroundAssetContainer>(strip);
    Add<RemoteTabOnIconAssetContainer>(Sprite::Named("shop"));
    Add<RemoteTabOffIconAssetContainer>(Sprite::Named("shop"));
    Add<RemoteTabBackgroundAssetContainer>(card);
    Add<RemoteTabOffBackgroundAssetContainer>(strip);

    Add<CurrencyLocalAssetContainer>(BuiltIn("money_bag"), std::vector{BuiltIn("coin"), BuiltIn("gem")});
    Add<AdsLocalAssetContainer>(AdsAsset{BuiltIn("popcorn")}, std::vector<AdsAsset>());
}

}  // namespace shop

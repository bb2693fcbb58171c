/*
 * Fills the provider with a container for each place in the shop that shows a picture, together
 * with the sprite to start from. Places that look alike are given the same plate but keep
 * containers of their own, so one can change without the other. Filling and initializing are
 * separate steps: the constructor only adds, and Initialize later goes through the containers in
 * the order in which they were added.
 */
#include "shop/package/views/vorn_asset_provider.h"

#include "shop/package/items/item_asset_containers.h"

using engine::Sprite;

namespace shop {
namespace {

/// A rounded plate of look/art/shop.txt, which stretches between its corners.
Sprite Plate(const std::string& name, double cornerPixels = 24) {
    // All four borders are equal, so by default each corner is a square of 24 by 24 pixels that
    // keeps its shape.
    Sprite plate = Sprite::Named(name);
    plate.left = plate.bottom = plate.right = plate.top = cornerPixels;
    return plate;
}

SpriteAsset BuiltIn(const std::string& name) { return SpriteAsset::Create(name, Sprite::Named(name)); }

}  // namespace

void AssetProvider::Initialize() {
    // A container added after this loop has run stays uninitialized until the next call.
    for (auto& container : assetContainers_)
        container->Initialize();
}

VornAssetProvider::VornAssetProvider() {
    constexpr double kOfferCornerPixels = 56;
    constexpr double kButtonCornerPixels = 40;
    const Sprite card = Plate("shop_plate_card", kButtonCornerPixels);
    const Sprite strip = Plate("shop_plate_strip");
    const Sprite badge = Plate("shop_badge");
    const Sprite button = Plate("shop_button", kButtonCornerPixels);

    Add<CurrencyPackageBackgroundAssetContainer>(Sprite::Named("shop_card_currency"));
    Add<DailyPackageBackgroundAssetContainer>(Sprite::Named("shop_card_daily"));
    // Unlike the two card backgrounds above, this one is a plate, so it can stretch without
    // distorting its corners.
    Add<LimitedPackageBackgroundAssetContainer>(Plate("shop_card_limited", kOfferCornerPixels));
    Add<BadgeAssetContainer>(badge);
    Add<LimitedPackageBadgeAssetContainer>(badge);
    Add<RemoteDiscountBadgeAssetContainer>(Sprite::Named("shop_discount"));
    Add<ShopPackageSoldOutBannerAssetContainer>(Sprite::Named("shop_sold_out"));
    Add<InfoButtonAssetContainer>(Sprite::Named("shop_info"));
    Add<TimerBackgroundAssetContainer>(strip);
    Add<PackageRotationTurnBackgroundAssetContainer>(strip);
    Add<PackageRotationTurnIconAssetContainer>(Sprite::Named("hourglass"));

    Add<LimitedPreviewPopupAssetContainer>(Sprite::Named("shop_preview_limited"));
    Add<PreviewPackageRotationTurnBackgroundAssetContainer>(strip);
    Add<PreviewTimerBackgroundAssetContainer>(strip);

    Add<PurchaseButtonAssetContainer>(button);
    Add<PurchaseButtonBackgroundAssetContainer>(button);
    Add<CurrencyRemoteAssetContainer>(Sprite::Named("coin"));
    Add<AdsRemoteAssetContainer>(Sprite::Named("shop_video"));

    Add<ItemCurrencyRemoteAssetContainer>(Sprite::Named("money_bag"));
    Add<RemoteCouponImageAssetContainer>(Sprite::Named("ticket"));
    Add<RemoteStickerImageAssetContainer>(Sprite::Named("picture"));
    Add<RemoteAvatarImageAssetContainer>(Sprite::Named("avatar_default"));
    Add<ItemFrameAssetContainer>(Sprite::Named("shop_item_frame"));
    Add<ItemFrameAmountBackgroundAssetContainer>(strip);
    Add<LoanBannerBackgroundAssetContainer>(Plate("shop_plate_loan"));
    Add<LoanTimerIconAssetContainer>(Sprite::Named("timer"));

    Add<RemoteComingSoonSectionIconAssetContainer>(Sprite::Named("hourglass"));
    Add<RemoteComingSoonSectionBackgroundAssetContainer>(card);
    Add<RemoteNavigationBackgroundAssetContainer>(Sprite());  // the sky shows
    // Both icons are the same picture, so by default a tab shows its state by the background
    // alone: the card when on, the strip when off.
    Add<RemoteTabOnIconAssetContainer>(Sprite::Named("shop"));
    Add<RemoteTabOffIconAssetContainer>(Sprite::Named("shop"));
    Add<RemoteTabBackgroundAssetContainer>(card);
    Add<RemoteTabOffBackgroundAssetContainer>(strip);

    // The list's type is written out because Add deduces its parameters, which it can't do from
    // bare braces.
    Add<CurrencyLocalAssetContainer>(BuiltIn("money_bag"), std::vector{BuiltIn("coin"), BuiltIn("gem")});
    // With an empty list, the popcorn is the one asset this container is given.
    Add<AdsLocalAssetContainer>(AdsAsset{BuiltIn("popcorn")}, std::vector<AdsAsset>());
    Add<StickerAnimationVornAssetContainer>();
    Add<StickerImageVornAssetContainer>();
    Add<VornDecorativeAssetContainer>();
    Add<CouponAnimationVornAssetContainer>();
    Add<LocalCouponImageVornAssetContainer>(Sprite::Named("ticket"));
    Add<VornAvatarAssetContainer>(Sprite::Named("avatar_default"));
}

}  // namespace shop

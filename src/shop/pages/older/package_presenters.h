#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/pages/older/shop_package.h"
#include "shop/pages/support/support_section.h"

/// The tiles of the older shop page.
namespace shop::older {

/// False, and the image stays as it is, for a currency without an icon.
bool SetCurrencyIcon(engine::Image& image, CurrencyType currency);

/// The ribbon and the badge of a package that brings a supporter tier.
class SupporterBadges final : public engine::Component {
public:
    static const engine::TypeOf<SupporterBadges> type;
    void Setup(const std::string& slug);  // a blank one shows nothing

private:
    engine::Ref<engine::Node> purchaseType, supportType;
    engine::Own<SupportSectionViewSetuperImplementation> setuper_;
};

/// Coins or gems for money.
class ShopPackagePresenter : public engine::Component {
public:
    static const engine::TypeOf<ShopPackagePresenter> type;
    using OnPurchase = engine::Callback<void(std::string)>;

    /// The callback gets the package's sku.
    virtual void Setup(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick);
    void OnPurchaseButtonPressed();
    /// By characters, not by bytes.
    static std::string ReverseString(std::string_view raw);

protected:
    virtual std::string PurchaseKey() const { return packageData_.sku; }

    engine::Ref<engine::Image> itemImage;
    engine::Ref<engine::Label> purchaseButtonText;
    engine::Ref<engine::Button> purchaseButton;
    ShopPackage packageData_;

private:
    void CountPress();

    float goldBgThreshold = 0;  // the price from which the background is golden
    engine::Ref<engine::Node> silverBackground, goldBackground, mostPopularBadge, bestSellingBadge;
    engine::Ref<engine::Label> amountText;
    engine::Ref<SupporterBadges> supporter;
    OnPurchase onPurchaseButtonClick_;
};

/// The same with a bonus: the amount without it is crossed out.
class ShopPackageWithDiscountPresenter final : public ShopPackagePresenter {
public:
    static const engine::TypeOf<ShopPackageWithDiscountPresenter> type;
    void Setup(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick) override;

private:
    engine::Ref<engine::Label> displayAmountText;
};

/// Something of which one is enough, for coins or gems. Its callback gets the package's id.
class ShopCosmeticPackagePresenter : public ShopPackagePresenter {
public:
    static const engine::TypeOf<ShopCosmeticPackagePresenter> type;
    /// False when the cosmetic can't be shown; the tile is destroyed then.
    bool SetupCosmetic(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick, bool isExistsInInventory);
    void OnFrame(double) override;

protected:
    virtual bool ShowCosmetic() = 0;

private:
    std::string PurchaseKey() const override { return std::to_string(packageData_.id); }
    void CheckIsExistsInInvenrtory();
    void UpdateLimitedOfferState();

    engine::Ref<engine::Image> currencyImage;
    // Only limited offers have these.
    engine::Ref<engine::Label> limitedCountText, countdownTimerText, countdownPrefixText, bannerTitleText;
    engine::Ref<engine::Node> soldOutImage;
    bool isExistsInInventory_ = false;
    std::optional<std::int64_t> updatedAt_;  // Unix seconds
};

class ShopStickerPackagePresenter : public ShopCosmeticPackagePresenter {
public:
    static const engine::TypeOf<ShopStickerPackagePresenter> type;

private:
    bool ShowCosmetic() override;
};

class ShopAvatarPackagePresenter : public ShopCosmeticPackagePresenter {
public:
    static const engine::TypeOf<ShopAvatarPackagePresenter> type;

protected:
    bool ShowCosmetic() override;
};

class ShopLimitedStickerPackagePresenter final : public ShopStickerPackagePresenter {
public:
    static const engine::TypeOf<ShopLimitedStickerPackagePresenter> type;
};

/// Shows the whole figure beside the portrait.
class ShopLimitedAvatarPackagePresenter final : public ShopAvatarPackagePresenter {
public:
    static const engine::TypeOf<ShopLimitedAvatarPackagePresenter> type;

private:
    bool ShowCosmetic() override;
    engine::Ref<engine::Graphic> avatar;
};

/// Shows its pictures in turn, and the first while it is stopped.
class StickerAnimationPlayer final : public engine::Component {
public:
    static const engine::TypeOf<StickerAnimationPlayer> type;
    /// Loads the pictures of a sticker. One without pictures leaves those that are there.
    engine::Task<> Setup(std::string stickerAssetId, bool startPlayingDirectly);
    void StartAnimation() { isPlaying_ = true; }
    void StopAnimation() { isPlaying_ = false; }
    void AfterFrame(double seconds) override;

    engine::Ref<engine::Image> targetImage;
    double delay = 0.01;  // seconds for each picture
    std::vector<engine::Sprite> sprites;

private:
    std::size_t indexer_ = 0;
    double spendTime_ = 0;
    bool isPlaying_ = false;
};

}  // namespace shop::older

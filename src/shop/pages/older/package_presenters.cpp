/*
 * Fills the shop's tiles from a ShopPackage and passes presses on to the callback given at set-up.
 * The base presenter keeps the package and draws price, badges and background; cosmetic tiles run
 * that set-up first, then let ShowCosmetic draw the goods and replace the price by one in coins or
 * gems, or by a note that the thing is owned. Tiles with a countdown redraw themselves as the
 * server's clock moves on. A press reports PurchaseKey, the sku for coins and gems and the id for
 * cosmetics. StickerAnimationPlayer works apart from the tiles and steps through sprites frame by
 * frame.
 */
#include "shop/pages/older/package_presenters.h"

#include "assets/avatars/avatar_image.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/type.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/utility.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "shop/pages/older/older_shop_tools.h"
#include "ui/util/number_text.h"

namespace shop::older {

using engine::Base;
using engine::Field;
using engine::Optional;
using engine::TypeOf;
using foundation::Raise;

const TypeOf<SupporterBadges> SupporterBadges::type{
    "Features.LayerThree.Shop.SupporterBadges",
    {Field("purchaseType", &SupporterBadges::purchaseType), Field("supportType", &SupporterBadges::supportType)}};
// The amount is the one optional part here, which is why Setup checks it before use while the
// others are used directly.
const TypeOf<ShopPackagePresenter> ShopPackagePresenter::type{
    "Features.LayerThree.Shop.ShopPackagePresenter",
    {Field("goldBgThreshold", &ShopPackagePresenter::goldBgThreshold),
     Field("silverBackground", &ShopPackagePresenter::silverBackground),
     Field("goldBackground", &ShopPackagePresenter::goldBackground),
     Field("mostPopularBadge", &ShopPackagePresenter::mostPopularBadge),
     Field("bestSellingBadge", &ShopPackagePresenter::bestSellingBadge),
     Field("itemImage", &ShopPackagePresenter::itemImage), Optional("amountText", &ShopPackagePresenter::amountText),
     Field("purchaseButtonText", &ShopPackagePresenter::purchaseButtonText),
     Field("purchaseButton", &ShopPackagePresenter::purchaseButton),
     Field("supporter", &ShopPackagePresenter::supporter),
     engine::Operation("OnPurchaseButtonPressed", &ShopPackagePresenter::OnPurchaseButtonPressed)}};
const TypeOf<ShopPackageWithDiscountPresenter> ShopPackageWithDiscountPresenter::type{
    "Features.LayerThree.Shop.ShopPackageWithDiscountPresenter",
    {Base<ShopPackagePresenter>(), Field("displayAmountText", &ShopPackageWithDiscountPresenter::displayAmountText)}};
// A layout that has countdownTimerText is treated as a limited offer. It then needs
// countdownPrefixText, limitedCountText and soldOutImage as well, since UpdateLimitedOfferState
// uses them without a check.
const TypeOf<ShopCosmeticPackagePresenter> ShopCosmeticPackagePresenter::type{
    "Features.LayerThree.Shop.ShopCosmeticPackagePresenter",
    {Base<ShopPackagePresenter>(), Field("currencyImage", &ShopCosmeticPackagePresenter::currencyImage),
     Optional("limitedCountText", &ShopCosmeticPackagePresenter::limitedCountText),
     Optional("countdownTimerText", &ShopCosmeticPackagePresenter::countdownTimerText),
     Optional("countdownPrefixText", &ShopCosmeticPackagePresenter::countdownPrefixText),
     Optional("bannerTitleText", &ShopCosmeticPackagePresenter::bannerTitleText),
     Optional("soldOutImage", &ShopCosmeticPackagePresenter::soldOutImage)}};
const TypeOf<ShopStickerPackagePresenter> ShopStickerPackagePresenter::type{
    "Features.LayerThree.Shop.ShopStickerPackagePresenter", {Base<ShopCosmeticPackagePresenter>()}};
const TypeOf<ShopAvatarPackagePresenter> ShopAvatarPackagePresenter::type{
    "Features.LayerThree.Shop.ShopAvatarPackagePresenter", {Base<ShopCosmeticPackagePresenter>()}};
const TypeOf<ShopLimitedStickerPackagePresenter> ShopLimitedStickerPackagePresenter::type{
    "Features.LayerThree.Shop.ShopLimitedStickerPackagePresenter", {Base<ShopStickerPackagePresenter>()}};
const TypeOf<ShopLimitedAvatarPackagePresenter> ShopLimitedAvatarPackagePresenter::type{
    "Features.LayerThree.Shop.ShopLimitedAvatarPackagePresenter",
    {Base<ShopAvatarPackagePresenter>(), Field("avatar", &ShopLimitedAvatarPackagePresenter::avatar)}};
const TypeOf<StickerAnimationPlayer> StickerAnimationPlayer::type{
    "Features.LayerThree.Shop.StickerAnimationPlayer",
    {Field("targetImage", &StickerAnimationPlayer::targetImage), Field("delay", &StickerAnimationPlayer::delay),
     Field("sprites", &StickerAnimationPlayer::sprites)}};

bool SetCurrencyIcon(engine::Image& image, CurrencyType currency) {
    if (currency != CurrencyType::Coin && currency != CurrencyType::Gem) return false;
    image.sprite = engine::Sprite::Named(currency == CurrencyType::Coin ? "coin" : "gem");
    return true;
}

void SupporterBadges::Setup(const std::string& slug) {
    if (engine::IsBlank(slug)) return;
    // Held in a member so that it lives on after this call; a later set-up replaces it.
    setuper_ = engine::Make<SupportSectionViewSetuperImplementation>();
    setuper_->Setup(slug, {purchaseType}, {supportType});
}

// Coins and gems

void ShopPackagePresenter::Setup(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick) {
    // The tile keeps its own copy because presses, and in cosmetic tiles the countdown, read it
    // long after the caller's package may be gone.
    packageData_ = packageData;
    onPurchaseButtonClick_ = std::move(onPurchaseButtonClick);
    // The threshold itself is golden: with 50, a price of 50 gets the golden background and 49 the
    // silver one.
    const bool isGolden = float(packageData.price) >= goldBgThreshold;
    goldBackground->SetActive(isGolden);
    silverBackground->SetActive(!isGolden);
    bestSellingBadge->SetActive(packageData.badgeName == "Best Selling");
    mostPopularBadge->SetActive(packageData.badgeName == "Most Popular");
    // The first item supplies the amount, rounded to a whole number. With the label present, a
    // package without items makes at() throw.
    if (amountText) amountText->SetText(ui::NumberText(std::llround(packageData.items.at(0).amount)));
    purchaseButtonText->SetText(OlderShopText("short_toman", {ui::NumberText(packageData.price)}));
    supporter->Setup(packageData.support_type);
    // Other kinds keep their picture here; for cosmetics ShowCosmetic sets it afterwards.
    if (packageData.Kind() == ItemKind::Coin || packageData.Kind() == ItemKind::Gem)
        itemImage->sprite =
            assets::GetLoader("local").GetAssetOfType(assets::AssetKind::ShopItem, packageData.imageId).Sprite;
}

void ShopPackagePresenter::OnPurchaseButtonPressed() {
    foundation::PlaySound(foundation::SoundType::OpenPopup);
    // The purchase is requested before the press is counted, so CountPress sees the wallet and the
    // flags as the callback left them.
    onPurchaseButtonClick_(PurchaseKey());
    CountPress();
}

// Walks from the end and copies each character's bytes in their own order, so multi-byte
// characters stay whole. "aé" has three bytes: the first step copies the two of "é", the second
// the one of "a", giving "éa".
std::string ShopPackagePresenter::ReverseString(std::string_view raw) {
    std::string reversed;
    for (std::size_t end = raw.size(); end > 0;) {
        const std::size_t start = engine::utf8::Before(raw, end);
        reversed += raw.substr(start, end - start);
        end = start;
    }
    return reversed;
}

// Raises one event for the wallet's size and one for the last match, and a third if the popup
// about missing credit was shown before.
void ShopPackagePresenter::CountPress() {
    using namespace foundation;
    constexpr int kFewCoins = 100;
    const auto coins = ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>().AmountOf("coin");
    // Exactly 100 coins fall in the upper group; 99 is the highest count in the lower.
    Raise(analytics::BuyCoinEvent(coins < kFewCoins ? "Under100Coin" : "Above100Coin"), this);
    Raise(analytics::BuyCoinEvent(Data<LastMatchResult>() ? "AfterWin" : "AfterLose"), this);
    if (!Data<NotEnoughCreditPopupShowed>()) return;
    Raise(analytics::BuyCoinAfterNotEnoughCredit(), this);
    // Clearing the flag ties one showing of that popup to a single press; otherwise each later
    // press would be counted for it too.
    SetData<NotEnoughCreditPopupShowed>(false);
}

void ShopPackageWithDiscountPresenter::Setup(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick) {
    // The base set-up fills the amount with the bonus; this class adds only the second figure,
    // from the same first item.
    ShopPackagePresenter::Setup(packageData, std::move(onPurchaseButtonClick));
    displayAmountText->SetText(ui::NumberText(std::llround(packageData.items.at(0).displayAmount)));
}

// Stickers and avatars

bool ShopCosmeticPackagePresenter::SetupCosmetic(const ShopPackage& packageData, OnPurchase onPurchaseButtonClick,
                                                 bool isExistsInInventory) {
    // Must come first: it stores packageData_, which ShowCosmetic and the steps below read. It
    // also writes a price in toman on the button, which CheckIsExistsInInvenrtory then overwrites.
    Setup(packageData, std::move(onPurchaseButtonClick));
    if (!ShowCosmetic()) {
        // Hidden first, then destroyed. The rest of the set-up is skipped, and the caller learns
        // from the result that it has no tile to keep.
        GetNode().SetActive(false);
        GetNode().Destroy();
        return false;
    }
    isExistsInInventory_ = isExistsInInventory;
    CheckIsExistsInInvenrtory();
    if (bannerTitleText) bannerTitleText->SetText(packageData.packageName);
    // The first update also sets updatedAt_, which switches on the refreshing in OnFrame. It comes
    // after the ownership check because an offer yet to start or already over must disable the
    // button again.
    if (countdownTimerText) UpdateLimitedOfferState();
    return true;
}

// Owned things show "bought" without a currency icon and can't be pressed; others show the bare
// price beside its icon. The package needs at least one item, as the first gives the currency.
void ShopCosmeticPackagePresenter::CheckIsExistsInInvenrtory() {
    purchaseButton->interactable = !isExistsInInventory_;
    purchaseButtonText->SetText(isExistsInInventory_ ? OlderShopText("bought") : ui::NumberText(packageData_.price));
    SetCurrencyIcon(*currencyImage, packageData_.items.at(0).currencyType);
    currencyImage->GetNode().SetActive(!isExistsInInventory_);
}

void ShopCosmeticPackagePresenter::OnFrame(double) {
    // Runs on each frame but redraws only when the server's second has changed. Tiles without a
    // countdown never set updatedAt_ and stop at the first test.
    if (updatedAt_ && *updatedAt_ != foundation::Utility::GetServerUnixTime()) UpdateLimitedOfferState();
}

// Moves the tile through its three states: not started, running and over. With a start of 100 and
// an end of 160, time 90 shows "starts_in" with 10 seconds, time 100 shows "time_left" with 60,
// and from 160 on the offer is over.
void ShopCosmeticPackagePresenter::UpdateLimitedOfferState() {
    // Stores the second being drawn and uses that same value throughout, so the state and the
    // countdown can't disagree.
    const std::int64_t now = *(updatedAt_ = foundation::Utility::GetServerUnixTime());
    const bool hasStarted = packageData_.offerStartTime <= now;
    countdownPrefixText->SetText(OlderShopText(hasStarted ? "time_left" : "starts_in"));
    countdownTimerText->SetText(
        CountdownText((hasStarted ? packageData_.offerEndTime : packageData_.offerStartTime) - now));
    if (!hasStarted) {
        purchaseButton->interactable = false;
        purchaseButtonText->SetText(OlderShopText("soon"));
        currencyImage->GetNode().SetActive(false);
        limitedCountText->SetText(OlderShopText("limited_count"));
    } else if (packageData_.offerEndTime > now) {
        const int count = packageData_.count;
        // Brings back the price, the icon and the button that the "soon" state had taken away,
        // while an owned item stays locked.
        CheckIsExistsInInvenrtory();
        // Zero means sold out: the mark replaces the button. 5 shows that 5 are left; a negative
        // count keeps the button and shows no number.
        soldOutImage->SetActive(count == 0);
        purchaseButton->GetNode().SetActive(count != 0);
        limitedCountText->SetText(count > 0 ? OlderShopText("left", {ui::NumberText(count)}) : "");
    } else {
        // Only the button is locked once the offer is over; apart from the countdown texts, the
        // tile keeps what it showed last.
        purchaseButton->interactable = false;
    }
}

bool ShopStickerPackagePresenter::ShowCosmetic() {
    // A sticker the inventory's container doesn't know gives false, and SetupCosmetic then removes
    // the tile.
    if (!inventory::InventoryStickerContainer::GetSticker(packageData_.imageId)) return false;
    inventory::StickerView::SetSticker(*itemImage, packageData_.imageId);
    return true;
}

bool ShopAvatarPackagePresenter::ShowCosmetic() {
    assets::AvatarImage::SetAvatarIcon(*itemImage, packageData_.imageId);
    return true;
}

bool ShopLimitedAvatarPackagePresenter::ShowCosmetic() {
    // The whole figure goes into its own graphic; the base class still draws the portrait into
    // itemImage and decides the result.
    inventory::AvatarFullBodyView::SetAvatarFullBody(*avatar, packageData_.imageId);
    return ShopAvatarPackagePresenter::ShowCosmetic();
}

// The id is taken by value because the coroutine may still need it after the caller's string is
// gone. Passing false for startPlayingDirectly doesn't stop an animation that is already running.
engine::Task<> StickerAnimationPlayer::Setup(std::string stickerAssetId, bool startPlayingDirectly) {
    const assets::CosmeticVisual sticker = co_await inventory::StickerView::Load(stickerAssetId);
    if (sticker.Sprite) sprites = {sticker.Sprite};
    indexer_ = 0;
    if (startPlayingDirectly) StartAnimation();
}

// Counts the time down and shows at most one picture a frame, carrying the remainder over. With a
// delay of 0.1 and frames of 0.04 seconds, the first frame goes to -0.04, shows a picture and
// leaves 0.06; two frames later it is -0.02, so the next picture comes and 0.08 remains.
void StickerAnimationPlayer::AfterFrame(double seconds) {
    if (sprites.empty()) return;
    if (!isPlaying_) {
        indexer_ = 0;
        targetImage->sprite = sprites.front();
        return;
    }
    spendTime_ -= seconds;
    if (spendTime_ >= 0) return;
    spendTime_ += delay;
    // The remainder keeps the index in range even if the public list of sprites has become shorter
    // since the last frame.
    targetImage->sprite = sprites[indexer_ % sprites.size()];
    indexer_ = (indexer_ + 1) % sprites.size();
}

}  // namespace shop::older

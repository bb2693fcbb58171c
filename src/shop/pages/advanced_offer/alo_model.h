/*
 * Describes an advanced limited offer on its way from the server's answer to the card. An
 * AdvancedOfferResponse carries the schedule and one package, whose design stays raw JSON in
 * AloModel. AdaptResponseData makes an ALOModel of it, adding what the design doesn't hold, such
 * as times in seconds and whether the offer is bought. LoadAllSprites takes that model and gives
 * the pictures as an ALOSpriteCollection, and model and pictures together are what
 * ALOPresenter::Setup needs.
 */
#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "shop/pages/older/shop_package.h"

/// The advanced limited offers ("ALO") as the older shop page gets them: each package brings the design of its card.
/// Members that no FIELDS list names are filled by AdvancedOfferResponseAdapter.
namespace shop::older {

// With UseDefaultTheme the presenter skips SetTheme, so the pictures already on the card stay. The
// reward's picture is set in both cases.
struct ALOThemeInfo {
    bool UseDefaultTheme = false;
    int DefaultThemeId = 0;
    std::string BackgroundUrl, FadeUrl, PortraitUrl;
    // A pair gives the path of a value in the JSON, where a dot steps into a nested object. Plain
    // names are matched in snake case: UseDefaultTheme is read from use_default_theme.
    FIELDS(kSnakeCase, UseDefaultTheme, DefaultThemeId, (BackgroundUrl, "background.image_url"),
           (FadeUrl, "background.fade_image_url"), (PortraitUrl, "portrait.image_url"))
};

struct ALOTitleInfo {
    std::string Title;
    FIELDS(kSnakeCase, Title)
};

struct ALORewardInfo {
    // SetFromClient picks the source of the reward's picture: true draws an inventory item by
    // AssetType and AssetId, false uses RewardSpriteInternal.
    bool SetFromClient = false, HasAmount = false;
    std::string AmountText, ImageUrl;
    FIELDS(kSnakeCase, SetFromClient, HasAmount, AmountText, (ImageUrl, "reward_image.image_url"))
    engine::Sprite RewardSpriteInternal;
    // ALOView::SetReward knows the types "avatar" and "sticker"; another type leaves the picture
    // as it was.
    std::string AssetType, AssetId;
};

struct ALOPeriodInfo {
    std::string NextPeriodTitle, NextPeriodNotDeclaredText, BadgeUrl;
    FIELDS(kSnakeCase, NextPeriodTitle, NextPeriodNotDeclaredText, (BadgeUrl, "period_badge_style.badge_image_url"))
    bool IsPeriodic = false;
    // Equal numbers mean the last period, after which no next one is announced. The defaults, 1 of
    // 1, therefore describe an offer that doesn't repeat.
    int CurrentPeriod = 1, PeriodsCount = 1;
};

struct ALOPaymentInfo {
    int DiscountPercentage = 0;
    // Part of the design, unlike NormalPrice and PriceAfterDiscount below. It is shown while
    // HasDiscount is set.
    std::int64_t PriceBeforeDiscount = 0;
    std::string ButtonUrl, BadgeUrl;
    FIELDS(kSnakeCase, DiscountPercentage, PriceBeforeDiscount, (ButtonUrl, "price_button_style.image_url"),
           (BadgeUrl, "discount_badge_style.badge_image_url"))
    bool HasBought = false, HasDiscount = false, ShowDiscountBadgeOnButton = false;
    std::string Sku;
    older::CurrencyType CurrencyType = older::CurrencyType::HardCurrency;
    // A NormalPrice of 0 makes the offer free and hides the currency. PriceAfterDiscount counts
    // only together with HasDiscount.
    std::int64_t NormalPrice = 0, PriceAfterDiscount = 0;
};

struct ALOTimeLimitInfo {
    std::string CheckOutStoreText, WaitForNextSpecialOfferText, TitleUrl, BackgroundUrl;
    FIELDS(kSnakeCase, CheckOutStoreText, WaitForNextSpecialOfferText, (TitleUrl, "timer_style.title.image_url"),
           (BackgroundUrl, "timer_style.background.image_url"))
    std::int64_t OfferStartTime = 0, OfferEndTime = 0, NextOfferStartTime = 0;  // Unix seconds
    // While this is false, NextOfferStartTime is not read and the period's "not declared" text is
    // shown instead of a countdown.
    bool IsNextOfferStartTimeDeclared = false;
};

struct ALOQuantityLimitInfo {
    std::string CounterUrl;
    FIELDS((CounterUrl, "counter_style.image_url"))
    bool IsLimitedQuantitiesOffer = false;
    // Means something only for a limited offer. The default 0 would otherwise read as sold out, so
    // check IsLimitedQuantitiesOffer first.
    int RemainingQuantity = 0;
};

struct ALORibbonInfo {
    bool ShowOfferRibbon = false;
    std::string OfferRibbonText;
    FIELDS(kSnakeCase, ShowOfferRibbon, OfferRibbonText)
};

struct ALOHelpInfo {
    // Without OverwriteHelpTexts the help button opens the shop's general explanation, and the
    // title and description below go unused.
    bool ShowHelpButton = false, OverwriteHelpTexts = false;
    std::string InfoTitleText, InfoDescriptionText, ImageUrl;
    FIELDS(kSnakeCase, ShowHelpButton, OverwriteHelpTexts, InfoTitleText, InfoDescriptionText,
           (ImageUrl, "info_style.image_url"))
};

struct ALOSupporterInfo {
    std::string SupporterImageUrl;
    bool ShowSupporterBadge = false;
    FIELDS(kSnakeCase, SupporterImageUrl, ShowSupporterBadge)
    bool IsSupporterActive = false;
    std::string SupporterType;
};

struct ALOModel {
    ALOThemeInfo ThemeInfo;
    ALOTitleInfo TitleInfo;
    ALORewardInfo RewardInfo;
    ALORibbonInfo RibbonInfo;
    ALOHelpInfo HelpInfo;
    ALOSupporterInfo SupporterInfo;
    ALOPeriodInfo PeriodInfo;
    ALOPaymentInfo PaymentInfo;
    ALOTimeLimitInfo TimeLimitInfo;
    ALOQuantityLimitInfo QuantityLimitInfo;
    // The sections between kRequired and kOptional must be in the design; the four after kOptional
    // may be left out.
    FIELDS(kSnakeCase, kRequired, ThemeInfo, TitleInfo, RewardInfo, RibbonInfo, HelpInfo, SupporterInfo, kOptional,
           PeriodInfo, PaymentInfo, TimeLimitInfo, QuantityLimitInfo)
};

struct OfferItem {
    std::string Name, CurrencyName, CurrencyImageId, UnitName;
    int Amount = 0;
    float DisplayAmount = 0;
    FIELDS(kSnakeCase, Name, Amount, DisplayAmount, (CurrencyName, "currency.name"),
           (CurrencyImageId, "currency.image.id"), (UnitName, "unit.name"))
};

struct AdvancedOfferShopPackage {
    int Id = 0, Priority = 0;
    double DisplayPrice = 0;  // what is paid
    std::string Badge, ExpiredAt, StartTime, TypeDisplayValue, support_type, Name, AdjustEventId, Sku;
    std::vector<OfferItem> Items;
    engine::Json AloModel;  // read by the adapter, so that a faulty design costs only its own card
    // Empty when no count was sent, which is not the same as a count of 0.
    std::optional<int> Count;
    std::vector<int> Market;
    FIELDS(kSnakeCase, kLenient, Id, Priority, DisplayPrice, Badge, ExpiredAt, StartTime, TypeDisplayValue,
           support_type, Name, AdjustEventId, Sku, Items, (AloModel, "image"), Count, Market)
};

// Times are still text here; the card's model has them as Unix seconds, so they have to pass
// through the adapter before they can be compared.
struct AdvancedOfferResponse {
    int Id = 0;  // of the schedule; bought offers are remembered by it
    std::string StartOfferAt, EndOfferAt, NextOfferTime;
    int TotalUseLimit = 0, PerPlayerUseLimit = 0, TotalOffers = 1, Turn = 1;
    AdvancedOfferShopPackage Package;
    // The switches apply to the names that follow them, so kIgnoreCase just before Id affects Id
    // alone.
    FIELDS(kSnakeCase, kLenient, StartOfferAt, EndOfferAt, NextOfferTime, TotalUseLimit, PerPlayerUseLimit,
           (TotalOffers, "offer_turn.total_offers"), (Turn, "offer_turn.turn"),
           (Package, "advanced_offer_shop_package"), kIgnoreCase, Id)
};

// Whether the offer is bought is a separate argument, since the response has no field for it.
struct AdvancedOfferResponseAdapter {
    /// Throws for an offer whose design or times can't be used.
    static ALOModel AdaptResponseData(const AdvancedOfferResponse& response, bool hasBought);
};

struct AdvancedOfferShopPackageAdapter {
    static ShopPackage ToShopPackage(const AdvancedOfferShopPackage& advancedPackage);
    static CurrencyType ConvertToCurrencyType(const std::string& name, CurrencyType otherwise = CurrencyType::Other);
};

// An empty sprite means "no picture": ALOView::SetTheme then keeps the image that the card already
// has.
struct ALOSpriteCollection {
    engine::Sprite BackgroundSprite, BackgroundFadeSprite, PortraitSprite, RewardSprite, PeriodBadgeSprite,
        PriceButtonSprite, DiscountBadgeSprite, TimerBackgroundSprite, TimerTitleSprite, CounterBackgroundSprite,
        HelpInfoSprite, SupporterInfoSprite;
};

struct ALOSpriteLoadSystem {
    /// An address that contains this stands for no picture.
    static constexpr std::string_view DefaultMockUrl = "no-image.invalid";
    /// Never fails: a picture that is missing stays empty.
    static engine::Task<ALOSpriteCollection> LoadAllSprites(ALOModel model);
    // The address is taken by value because a task can outlast the string its caller passed.
    static engine::Task<engine::Sprite> ProvideSprite(std::string url);
};

/// For those who write an offer's design.
struct ALOModelJsonCreator {
    std::string input, output;
    ALOModel aloModel;
    void GenerateJson();
    void ImportJson();
};

}  // namespace shop::older

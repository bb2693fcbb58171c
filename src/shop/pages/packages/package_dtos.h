#pragma once
#include "engine/kernel/readable_items.h"
#include "engine/kernel/strings.h"

namespace shop {

/// A text that the server may leave out, or send empty, which is the same.
struct OptionalText : std::optional<std::string> {
    using std::optional<std::string>::optional;
};

}  // namespace shop

template <> struct engine::JsonForm<shop::OptionalText> {
    static void Read(const Json& from, shop::OptionalText& to) {
        to.reset();
        if (const std::string text = from.IsNull() ? "" : record::AsString(from); !IsBlank(text)) to.emplace(text);
    }
    static Json Write(const shop::OptionalText& from) { return from ? Json(*from) : Json(); }
};

/// Packages as the main server sends them. All lists of the shop share this form.
namespace shop {

/// The only entry that is read from the server's language maps.
inline constexpr const char* kPersianKey = "fa";
template <class T> using LanguageMap = std::map<std::string, std::optional<T>>;

enum class PackageTypes {
    SHOP,
    AVATAR,
    STICKER,
    SPECIAL_OFFER,
    LIMITED_ASSET,
    STARTER_PACK,
    ADVANCED_OFFER,
    SEASON_PASS,
    TOKEN,
    IN_GAME,
    DECORATIVE,
    TABLE_ITEM
};

/// The "type" of an item's currency.
enum class ItemCurrencyType { Countable, Avatar, Sticker, Token, Decorative, TableItem };

// Themes

/// Colours, as six hex digits.
struct FontsDto {
    OptionalText PackageTitleTextColor, PackageAmountTextOutlineColor, TimerSectionTextColor;
    OptionalText PreviewTimerSectionTextColor, IterationSectionTextColor;
    FIELDS(kSnakeCase, kIgnoreCase, PackageTitleTextColor, PackageAmountTextOutlineColor, TimerSectionTextColor,
           PreviewTimerSectionTextColor, IterationSectionTextColor)
};

struct VisualImagesDto {
    OptionalText InfoIconUrl, PackageSoldOutBannerUrl, RotationIconUrl, ItemBackgroundImageUrl;
    OptionalText TimerBackgroundImageUrl, PreviewTimerBackgroundImageUrl;
    OptionalText PackageBackgroundImageUrl, PreviewPackageBackgroundImageUrl, ItemAmountBackgroundImageUrl;
    OptionalText IterationCountBackgroundImageUrl, PreviewIterationCountBackgroundImageUrl;
    FIELDS(kSnakeCase, kIgnoreCase, InfoIconUrl, PackageSoldOutBannerUrl, RotationIconUrl, ItemBackgroundImageUrl,
           TimerBackgroundImageUrl, PreviewTimerBackgroundImageUrl, PackageBackgroundImageUrl,
           PreviewPackageBackgroundImageUrl, ItemAmountBackgroundImageUrl, IterationCountBackgroundImageUrl,
           PreviewIterationCountBackgroundImageUrl)
};

/// The look of a card. Only limited offers use more of it than the background.
struct VisualConfigDto {
    FontsDto Fonts;
    VisualImagesDto Images;
    FIELDS(kSnakeCase, kIgnoreCase, Fonts, Images)
};

struct ThemeOverrideDto {
    LanguageMap<VisualConfigDto> LocalizedVisualConfig;
    FIELDS(kIgnoreCase, (LocalizedVisualConfig, "visual_context"))
};

// Packages

struct CurrencyUnit {
    std::string MonetaryType;  // "real" or "in_app"
    std::optional<ItemCurrencyType> Type;
    std::string Name;
    OptionalText ImageId, ImageUrl;
    FIELDS(kSnakeCase, kIgnoreCase, MonetaryType, Type, Name, ImageUrl, kLenient, (ImageId, "image.id"))
};

/// An item's own frame, in place of the theme's.
struct ItemConfigDto {
    OptionalText ItemFrameBackgroundUrl, ItemAmountBackgroundImageUrl, PackageAmountTextOutlineColor;
    FIELDS(kSnakeCase, kIgnoreCase, ItemFrameBackgroundUrl, ItemAmountBackgroundImageUrl, PackageAmountTextOutlineColor)
};

struct ShopPackageItemDto {
    std::optional<CurrencyUnit> Currency;
    std::string Name, ImageUrl;
    std::optional<int> Amount, Priority;
    double DisplayAmount = 0;        // before the bonus
    std::string PossessionDuration;  // of a loan: "3 04:00:00" or "04:00:00"
    LanguageMap<ItemConfigDto> LocalizedItemConfig;
    FIELDS(kSnakeCase, kIgnoreCase, Currency, Name, ImageUrl, Amount, Priority, DisplayAmount, PossessionDuration,
           (LocalizedItemConfig, "client_content_config.languages"))
};

struct ShopPackageBadge {
    int Id = 0;
    std::string Name, BadgeText, ImageUrl;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Name, (BadgeText, "image.badge_text"), ImageUrl)
};

struct ShopPackageDto {
    std::optional<int> Id, Priority;
    std::optional<PackageTypes> Type;
    std::string Name, Sku;
    double Price = 0;         // what is paid
    double DisplayPrice = 0;  // the list price
    std::optional<CurrencyUnit> PriceUnit;
    std::vector<ShopPackageItemDto> Items;
    std::optional<ShopPackageBadge> Badge;
    std::optional<ThemeOverrideDto> ThemeOverride;
    bool IsGiftable = false;
    OptionalText SupportType;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Priority, Type, Name, Sku, Price, DisplayPrice, PriceUnit, Items, Badge,
           ThemeOverride, (IsGiftable, "giftable"), SupportType)
};

/// The packages of the currency or the daily section, as they are cached.
struct CurrencyAndRotationalShopPackagesDto {
    std::string nextRotate;
    std::vector<ShopPackageDto> ShopPackages;
    FIELDS(nextRotate, ShopPackages)
};

// Limited offers

struct PackageVisualConfigTexts {
    OptionalText PackageTitle, InfoPopupTitle, InfoPopupDescription;
    OptionalText PreviewText, VisibleUntilText, OfferTurnIsStartedText, OfferTurnIsFinishedTimerText;
    OptionalText RemainingCountText, LimitedRemainingCountText;
    FIELDS(kSnakeCase, kIgnoreCase, PackageTitle, InfoPopupTitle, InfoPopupDescription, PreviewText, VisibleUntilText,
           OfferTurnIsStartedText, OfferTurnIsFinishedTimerText, RemainingCountText, LimitedRemainingCountText)
};

struct PackageVisualStatusConfig {
    std::optional<bool> IsSupporterBadgeVisible;
    bool ShouldHideRemainingOfferCount = false;
    std::string RemainingOfferCountReplacementText;
    FIELDS(kSnakeCase, kIgnoreCase, (IsSupporterBadgeVisible, "should_supporter_badge_visible"),
           ShouldHideRemainingOfferCount, RemainingOfferCountReplacementText)
};

struct PackageVisualConfigDto {
    PackageVisualConfigTexts Texts;
    PackageVisualStatusConfig VisualStatus;
    FIELDS(kSnakeCase, kIgnoreCase, Texts, VisualStatus)
};

struct AdvancedOfferShopPackageDto : ShopPackageDto {
    LanguageMap<PackageVisualConfigDto> LocalizedLimitedOfferPackageConfig;
    DERIVED_FIELDS(ShopPackageDto, kIgnoreCase, (LocalizedLimitedOfferPackageConfig, "image"))
};

struct LimitedOfferShopPackageDto {
    std::optional<AdvancedOfferShopPackageDto> Package;
    std::optional<int> TotalUseLimit;  // the stock that is left
    std::optional<int> PerPlayerUseLimit, BuyCount, Turn, TotalTurn;
    bool IsTimerVisible = false, IsIterationVisible = false;
    OptionalText StartOfferAt, EndOfferAt, NextOfferTime;  // Unix seconds
    FIELDS(kSnakeCase, kIgnoreCase, (Package, "advanced_offer_shop_package"), TotalUseLimit, PerPlayerUseLimit,
           BuyCount, (Turn, "offer_turn.turn"), (TotalTurn, "offer_turn.total_offers"),
           (IsTimerVisible, "preserve_visible"), (IsIterationVisible, "position_visible"), kLenient, StartOfferAt,
           EndOfferAt, NextOfferTime)
    /// Refuses a null in a price or a flag, which would read as free or off.
    void AfterRead(const engine::Json& from) const;
};

struct LimitedOfferShopPackagesDto {
    std::vector<LimitedOfferShopPackageDto> ShopPackages;
    FIELDS(ShopPackages)
};

}  // namespace shop

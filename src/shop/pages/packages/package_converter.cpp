/*
 * Converts the server's shop packages into models that carry attributes for price, items, badges
 * and looks. The two list adapters sort their packages and pass each through TryAddPackage, which
 * turns a thrown error into a log line and a skipped package. ShopPackageAttributeAdapter picks
 * the model class and adds the common attributes, with PackageFormat switching the steps that
 * differ between lists. Limited offers take that same path first, then gain their theme, texts,
 * schedule and limits on top. Data that a package can't do without is checked by throwing, so the
 * helpers deep in the chain need no error results of their own.
 */
#include "shop/pages/packages/package_converter.h"

#include "engine/kernel/log.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "inventory/screen/server/emote_catalogue.h"
#include "net/cache/live_notify_response_cache.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"
#include "shop/package/preview/preview_visual_configs.h"
#include "shop/pages/config/shop_configuration.h"

namespace shop {

using foundation::ServiceLocator;

namespace {

// Hands back a reference into the optional itself, so the optional must outlive its use. Some
// callers ignore the result and want only the throw.
template <class T> const T& Required(const std::optional<T>& value, const std::string& message) {
    if (!value) throw std::invalid_argument(message);
    return *value;
}

/// The Persian entry must be there; a null one reads as empty.
template <class T> T PersianEntry(const LanguageMap<T>& languages) {
    // A missing entry and a null one differ: the first throws, the second becomes a
    // default-constructed T, whose optional fields callers then treat as absent.
    const auto found = languages.find(kPersianKey);
    if (found == languages.end()) throw std::invalid_argument("The language entry 'fa' is required");
    return found->second.value_or(T());
}

PackageTypes TypeOfPackage(const ShopPackageDto& dto) { return Required(dto.Type, "Package type is required"); }

/// What the items are in a package of the currency or the daily section.
std::optional<ItemCurrencyType> ItemKindOf(PackageTypes type) {
    // Having no kind is also an answer: ThemeOf and CreateModel use it to tell section packages
    // from the rest. A new case here therefore also gives that type the rotational theme and the
    // daily model.
    switch (type) {
    case PackageTypes::SHOP: return ItemCurrencyType::Countable;
    case PackageTypes::AVATAR: return ItemCurrencyType::Avatar;
    case PackageTypes::STICKER: return ItemCurrencyType::Sticker;
    case PackageTypes::TOKEN: return ItemCurrencyType::Token;
    case PackageTypes::DECORATIVE: return ItemCurrencyType::Decorative;
    case PackageTypes::TABLE_ITEM: return ItemCurrencyType::TableItem;
    default: return std::nullopt;
    }
}

/// The package's own theme, else its section's in the shop's configuration, else an empty one.
VisualConfigDto ThemeOf(const ShopPackageDto& dto) {
    // An override wins as a whole and is never merged with the section's theme. If it lacks the
    // Persian entry, this throws instead of going on to the section.
    if (dto.ThemeOverride) return PersianEntry(dto.ThemeOverride->LocalizedVisualConfig);
    const PackageTypes type = TypeOfPackage(dto);
    auto* configuration = ServiceLocator::TryFind<ShopConfigurationProvider>();
    // Either the provider or the overall theme may be absent, and both lead to an empty theme, so
    // a package can still be converted before the configuration is there.
    auto* overall = configuration ? configuration->GetOverallTheme() : nullptr;
    if (!overall) return {};
    const DefaultSectionVisualConfigDto sections = PersianEntry(overall->VisualContext);
    if (type == PackageTypes::SHOP) return sections.GemAndCoinSectionTheme;
    if (type == PackageTypes::ADVANCED_OFFER) return sections.LimitedOfferSectionTheme;
    // SHOP has a kind too, so it must be dealt with above or it would get the rotational theme.
    return ItemKindOf(type) ? sections.RotationalSectionTheme : VisualConfigDto();
}

/// Adds an attribute that holds just this text, if there is a text.
template <class Attribute, class Bag> void AddIfPresent(Bag& bag, const OptionalText& text) {
    // Only an absent text is skipped; one that is present but empty is still added. The inner
    // braces fill the aggregate's first part, so the text lands in the second.
    if (text) bag.Add(Attribute{{}, *text});
}

template <class Attribute, class Bag> void AddColorIfPresent(Bag& bag, const OptionalText& text) {
    // A text of the wrong length still adds the attribute, with the all-zero colour. Bad
    // characters throw, and the error reaches whoever converts the package.
    if (text) bag.Add(Attribute{{}, ColorToHexConvertor::HexToColor(*text)});
}

void AddPictureUrl(Item& item, const std::string& url) {
    if (!engine::IsBlank(url)) item.Add(ItemVisualURLAttribute{.URL = url});
}

// Costs and items

std::shared_ptr<Currency> MakeCurrency(const std::string& monetaryType, const std::string& name, int amount) {
    // The match is exact, including case, and the amount is whole by now. Used for prices as well
    // as for countable items.
    if (monetaryType == "real") return std::make_shared<NormalCurrency<RealCurrency>>(name, amount);
    if (monetaryType == "in_app") return std::make_shared<NormalCurrency<VirtualCurrency>>(name, amount);
    throw std::invalid_argument("Unsupported currency type: " + monetaryType);
}

// Drops the fraction, so 19.99 becomes 19 and -19.99 becomes -19. The range check has to come
// before the cast, because casting a double that doesn't fit an int is undefined.
int Truncated(double amount) {
    if (std::abs(amount) > std::numeric_limits<int>::max()) throw std::out_of_range("The amount is too large");
    return int(amount);
}

// The price unit is required even when the amount is 0. AddAttributes and CreateLimitedOffer count
// on this when they later dereference PriceUnit without a check of their own.
std::shared_ptr<Cost> CreateCost(const ShopPackageDto& dto, double amount) {
    const CurrencyUnit& unit = Required(dto.PriceUnit, "PriceUnit is required");
    if (amount == 0) return std::make_shared<FreeCost>();
    if (unit.Name.empty()) throw std::invalid_argument("The price unit's name is required");
    // The currency is named in lower case, while the slug below keeps the server's spelling.
    auto currency = MakeCurrency(unit.MonetaryType, engine::Lower(unit.Name), Truncated(amount));
    currency->Add(ItemVisualSlugAttribute{.Slug = unit.Name});
    AddPictureUrl(*currency, unit.ImageUrl.value_or(""));
    return std::make_shared<NormalCost>(currency);
}

std::shared_ptr<Item> MakeCoupon(const std::string& name, int amount) {
    auto coupon = std::make_shared<NormalCurrency<CouponCurrency>>(name, amount);
    const auto& listEmotes = inventory::EmoteCatalogue::Get().list;
    // A coupon without a slug is a valid result. The list is read only after Alive() has confirmed
    // it, and a blank name returns early so that it can't match a blank entry.
    if (engine::IsBlank(name) || !listEmotes.Alive()) return coupon;
    // The list pairs an emote with the currency of its coupon. The first pair whose currency
    // equals the name, ignoring case, supplies the slug, and later matches are ignored.
    for (auto& [emote, couponCurrency] : listEmotes()) {
        if (!engine::EqualsIgnoringCase(couponCurrency, name)) continue;
        coupon->Add(ItemVisualSlugAttribute{.Slug = emote});
        break;
    }
    return coupon;
}

// Covers the kinds that have no amount. CreateItem takes out Countable and Token beforehand, so
// here they would end in the throw.
std::shared_ptr<Item> MakeAsset(ItemCurrencyType kind, const std::string& name) {
    switch (kind) {
    case ItemCurrencyType::Avatar: return std::make_shared<NormalAsset<Avatar>>(name);
    case ItemCurrencyType::Sticker: return std::make_shared<NormalAsset<Sticker>>(name);
    case ItemCurrencyType::Decorative: return std::make_shared<NormalAsset<DecorativeChair>>(name);
    case ItemCurrencyType::TableItem: return std::make_shared<NormalAsset<TableItem>>(name);
    default: throw std::invalid_argument("Unsupported asset type: " + std::to_string(int(kind)));
    }
}

void AddFrameLooks(Item& item, const ShopPackageItemDto& dto, const VisualConfigDto& theme) {
    ItemConfigDto own;
    // The rule is the reverse of PersianEntry's: an item without a Persian entry is fine and takes
    // all its looks from the theme, but an entry that is null throws.
    if (auto found = dto.LocalizedItemConfig.find(kPersianKey); found != dto.LocalizedItemConfig.end())
        own = Required(found->second, "The item's 'fa' entry is null");
    // Chooses field by field, so an item may bring its own background and still take the amount's
    // colour from the theme. A present but empty text of the item counts as its choice.
    const auto either = [](const OptionalText& first, const OptionalText& second) { return first ? first : second; };
    AddIfPresent<ItemFrameVisualURLAttribute>(item,
                                              either(own.ItemFrameBackgroundUrl, theme.Images.ItemBackgroundImageUrl));
    AddIfPresent<ItemFrameAmountBackgroundConfig>(
        item, either(own.ItemAmountBackgroundImageUrl, theme.Images.ItemAmountBackgroundImageUrl));
    AddColorIfPresent<ItemFrameAmountFontColorAttribute>(
        item, either(own.PackageAmountTextOutlineColor, theme.Fonts.PackageAmountTextOutlineColor));
}

// With itemKindFromPackage, each item in a package has the same kind, and the currency's type is
// not looked at. Otherwise the kinds may be mixed, and each currency must state its own.
ItemCurrencyType KindOfItem(const ShopPackageDto& package, const CurrencyUnit& currency, const PackageFormat& format) {
    if (!format.itemKindFromPackage) return Required(currency.Type, "The item's type is required");
    const PackageTypes type = TypeOfPackage(package);
    // The optional is a temporary, and Required returns a reference into it. Returning the kind by
    // value copies it before the temporary is gone.
    return Required(ItemKindOf(type), "Unsupported asset type: " + std::to_string(int(type)));
}

std::shared_ptr<Item> CreateItem(const ShopPackageDto& package, const ShopPackageItemDto& dto, int amount,
                                 const PackageFormat& format) {
    const CurrencyUnit& currency = Required(dto.Currency, "The item's currency is required");
    const ItemCurrencyType kind = KindOfItem(package, currency, format);
    std::shared_ptr<Item> item;
    // Only the first two branches use the amount; an asset is identified by its name alone.
    if (kind == ItemCurrencyType::Countable) {
        item = MakeCurrency(currency.MonetaryType, currency.Name, amount);
    } else if (kind == ItemCurrencyType::Token) {
        item = MakeCoupon(currency.Name, amount);
    } else {
        // When the package decides the kind, the asset's name is the item's own; otherwise it is
        // that of the item's currency. The image id becomes a slug for assets only, as coupons get
        // theirs from the emote catalogue.
        item = MakeAsset(kind, format.itemKindFromPackage ? dto.Name : currency.Name);
        AddIfPresent<ItemVisualSlugAttribute>(*item, currency.ImageId);
    }
    AddPictureUrl(*item, dto.ImageUrl);
    // A duration that can't be read, or that is zero, means no loan and not an error, so the item
    // is added without the attribute.
    if (auto loan = ParseLoanDuration(dto.PossessionDuration); loan && format.readsLoans)
        item->Add(LoanItemAttribute{.Duration = *loan});
    if (format.framesItems) AddFrameLooks(*item, dto, ThemeOf(package));
    return item;
}

// Selects the number an item shows: Received takes Amount, BeforeBonus takes DisplayAmount.
enum class Amounts { Received, BeforeBonus };

std::vector<ShopPackageItem> CreateItems(const ShopPackageDto& package, const PackageFormat& format, Amounts amounts) {
    if (format.requiresItems && package.Items.empty())
        throw std::invalid_argument("Shop package items data is required");
    // Works on a copy, since the package is const and the sort below changes the order. The sort
    // is stable, so items of equal priority stay as the server sent them.
    auto dtos = package.Items;
    if (format.framesItems) std::ranges::stable_sort(dtos, {}, &ShopPackageItemDto::Priority);
    std::vector<ShopPackageItem> items;
    for (auto& dto : dtos) {
        // Framed items must state an amount, and the call is made just for its throw. In the other
        // formats a missing amount counts as 0.
        if (format.framesItems) Required(dto.Amount, "The item's amount is required");
        const int amount = amounts == Amounts::Received ? dto.Amount.value_or(0) : Truncated(dto.DisplayAmount);
        items.emplace_back(CreateItem(package, dto, amount, format));
    }
    return items;
}

/// The key of the live notification that marks the package as unseen, if there is one.
OptionalText UnseenKeyOf(int id, PackageFormat::NewBadge badge) {
    using Cache = net::LiveNotifyResponseCache;
    // No key is returned when the format has no badge, the cache isn't registered, or advance
    // notifications are off. These tests come before the key is built and looked up.
    auto* cache = ServiceLocator::TryFind<Cache>();
    if (badge == PackageFormat::NewBadge::None || !cache) return std::nullopt;
    if (!foundation::Data<foundation::AdvanceNotificationActive>()) return std::nullopt;
    // None has already returned, so whatever isn't AdvanceOffer is Shop. The two build their keys
    // differently, which keeps a shop package and an offer with the same id apart.
    const bool isOffer = badge == PackageFormat::NewBadge::AdvanceOffer;
    const std::string key = isOffer ? Cache::BuildAdvanceOfferShopPackageKey(id) : Cache::BuildShopPackageKey(id);
    return cache->HasBadge(key) ? OptionalText(key) : std::nullopt;
}

// What only limited offers have

foundation::DateTime ReadInstant(const std::string& unixSeconds) {
    // Twelve digits always fit a long long, so stoll can't overflow. A present-day time such as
    // 1700000000 has ten. Signs and spaces fail the digit test.
    constexpr std::size_t kMaxDigits = 12;
    if (!engine::IsDigits(unixSeconds) || unixSeconds.size() > kMaxDigits)
        throw std::invalid_argument("'" + unixSeconds + "' is no time");
    return foundation::Utility::GetDateTime(std::stoll(unixSeconds));
}

// Start and end are mandatory, and the turn and the next start are optional. The two visibility
// attributes share a field name, but each holds its own flag: one for the iteration, one for the
// timer.
void AddOfferSchedule(const LimitedOfferShopPackageDto& offer, ShopPackageModel& package) {
    const std::string missing = "Offer start and end data is required";
    package.Add(OfferTimeWindowAttribute{.StartTime = ReadInstant(Required(offer.StartOfferAt, missing)),
                                         .EndTime = ReadInstant(Required(offer.EndOfferAt, missing))});
    package.Add(IterationVisibilityAttribute{.IsTimerAndIterationVisible = offer.IsIterationVisible});
    package.Add(TimerVisibilityAttribute{.IsTimerAndIterationVisible = offer.IsTimerVisible});
    // A turn means nothing without its total, so the attribute needs both.
    if (offer.Turn && offer.TotalTurn)
        package.Add(OfferTurnAttribute{.CurrentTurn = *offer.Turn, .TotalTurn = *offer.TotalTurn});
    if (offer.NextOfferTime)
        package.Add(NextOfferStartTimeAttribute{.NextOfferStartTime = ReadInstant(*offer.NextOfferTime)});
}

void AddOfferLimits(const LimitedOfferShopPackageDto& offer, ShopPackageModel& package) {
    if (offer.TotalUseLimit && offer.PerPlayerUseLimit && offer.BuyCount) {
        // The count passed on is what the player may still buy: a limit of 5 with 2 bought gives
        // 3. Subtracting in double avoids integer overflow, and Truncated then throws if the
        // result doesn't fit an int.
        const int left = Truncated(double(*offer.PerPlayerUseLimit) - *offer.BuyCount);
        package.Add(PlayerPurchasesAttribute{.TotalPurchaseLimitCount = *offer.TotalUseLimit,
                                             .PlayerPurchasedLimitCount = left});
    }
    // An empty optional compares as less than 0, so this one test skips both a missing and a
    // negative limit, and the dereference is valid. A limit of 0 is still added.
    if (offer.TotalUseLimit >= 0) package.Add(RemainingOfferCountAttribute{.RemainingCount = *offer.TotalUseLimit});
}

// Each look is added only if the theme has it, so an empty theme from ThemeOf adds nothing here.
void AddOfferTheme(const VisualConfigDto& theme, VisualConfigsAttribute& looks) {
    const FontsDto& fonts = theme.Fonts;
    AddColorIfPresent<PackageNameFontColorAttribute>(looks, fonts.PackageTitleTextColor);
    AddColorIfPresent<PackageTurnFontColorAttribute>(looks, fonts.IterationSectionTextColor);
    AddColorIfPresent<LimitedTimerFontColorAttribute>(looks, fonts.TimerSectionTextColor);
    AddColorIfPresent<PreviewLimitedTimerFontColorAttribute>(looks, fonts.PreviewTimerSectionTextColor);

    const VisualImagesDto& images = theme.Images;
    AddIfPresent<PackageRotationTurnIconAttribute>(looks, images.RotationIconUrl);
    AddIfPresent<PackageRotationTurnBackgroundAttribute>(looks, images.IterationCountBackgroundImageUrl);
    AddIfPresent<PreviewPackageRotationTurnBackgroundAttribute>(looks, images.PreviewIterationCountBackgroundImageUrl);
    AddIfPresent<PackagePreviewPopupBackgroundImageVisualAttribute>(looks, images.PreviewPackageBackgroundImageUrl);
    AddIfPresent<InfoButtonVisualAttribute>(looks, images.InfoIconUrl);
    AddIfPresent<TimerBackgroundConfig>(looks, images.TimerBackgroundImageUrl);
    AddIfPresent<PreviewTimerBackgroundConfig>(looks, images.PreviewTimerBackgroundImageUrl);
    AddIfPresent<SoldOutBannerAttribute>(looks, images.PackageSoldOutBannerUrl);
}

void AddOfferTexts(const PackageVisualConfigDto& config, VisualConfigsAttribute& looks) {
    // The binding goes by the order of declaration, not by name: the texts must stay the first
    // member of PackageVisualConfigDto and the status the second.
    const auto& [texts, status] = config;
    if (status.IsSupporterBadgeVisible)
        looks.Add(SupporterBadgeVisibilityStatusAttribute{.IsSupporterBadgeVisible = *status.IsSupporterBadgeVisible});

    // When the count is hidden, the replacement text takes its place and the config is added even
    // if both count texts are missing. When it isn't, both must be there, which is what makes the
    // dereference below valid.
    const bool hidesCount = status.ShouldHideRemainingOfferCount;
    if (hidesCount || (texts.RemainingCountText && texts.LimitedRemainingCountText))
        looks.Add(RemainingCountConfig{
            .RemainingCountText = hidesCount ? status.RemainingOfferCountReplacementText : *texts.RemainingCountText,
            .LimitedRemainingCountText = texts.LimitedRemainingCountText.value_or(""),
            .ShouldReplaceActiveOfferTitle = hidesCount});

    // The four titles go into one attribute, so if a single one is missing, none is added.
    if (texts.VisibleUntilText && texts.PreviewText && texts.OfferTurnIsFinishedTimerText &&
        texts.OfferTurnIsStartedText)
        looks.Add(TimerTitlesAttribute{.VisibleUntilNextStateText = *texts.VisibleUntilText,
                                       .OfferStartTimerTitle = *texts.OfferTurnIsStartedText,
                                       .RemainingTimeTillNextOfferTitle = *texts.OfferTurnIsFinishedTimerText,
                                       .OfferPreviewTimerText = *texts.PreviewText});
}

// Needs a non-null Package, which the list adapter ensures by erasing the offers without one. Any
// other package type gives null, which TryAddPackage drops without a log line.
PackagePtr CreateLimitedOffer(const LimitedOfferShopPackageDto& offer) {
    const AdvancedOfferShopPackageDto& dto = *offer.Package;
    if (TypeOfPackage(dto) != PackageTypes::ADVANCED_OFFER) return nullptr;
    // Can't be null here: the type was just checked, and the limited offer format doesn't take the
    // item kind from the package.
    PackagePtr package = LimitedOfferShopPackageAttributesAdapter().CreateModel(dto);

    const PackageVisualConfigDto config = PersianEntry(dto.LocalizedLimitedOfferPackageConfig);
    // The attribute exists because the limited offer format leaves readsBackground on, so
    // AddAttributes has added it. Turning that off would make this dereference invalid.
    auto& looks = *package->GetAttribute<VisualConfigsAttribute>();
    AddOfferTheme(ThemeOf(dto), looks);
    AddOfferTexts(config, looks);
    // PriceUnit was checked by CreateCost while the model was being built, so this has to stay
    // after CreateModel.
    if (engine::Lower(dto.PriceUnit->MonetaryType) == "in_app")
        AddIfPresent<CurrencyImageVisualAttribute>(looks, dto.PriceUnit->ImageUrl);

    const PackageVisualConfigTexts& texts = config.Texts;
    package->Add(ShopPackageNameAttribute{.Name = Required(texts.PackageTitle, "Package name data is required")});
    if (texts.InfoPopupTitle && texts.InfoPopupDescription)
        package->Add(ShopPackageInfoAttribute{.PackageInfoHeader = *texts.InfoPopupTitle,
                                              .PackageInfoDescription = *texts.InfoPopupDescription});
    AddOfferSchedule(offer, *package);
    AddOfferLimits(offer, *package);
    // The shared adapter lets a missing id pass as 0; an offer without one is refused here, and
    // the model built so far is discarded with the exception.
    Required(dto.Id, "Package id is required");
    return package;
}

// Tells a null from an absent key: the absent one passes, the null one throws.
void RefuseNulls(const engine::Json& object, std::initializer_list<const char*> keys) {
    for (const char* key : keys)
        if (object.Has(key) && object[key].IsNull()) throw engine::JsonError(std::string(key) + " is null");
}

}  // namespace

// Looks at the raw JSON on two levels, the offer's own flags and then the prices and giftability
// of the package nested in it.
void LimitedOfferShopPackageDto::AfterRead(const engine::Json& from) const {
    RefuseNulls(from, {"preserve_visible", "position_visible"});
    RefuseNulls(from["advanced_offer_shop_package"], {"price", "display_price", "giftable"});
}

void ShopPackageAttributeAdapter::AddAttributes(const ShopPackageDto& dto, ShopPackageModel& package) const {
    const int id = dto.Id.value_or(0);
    package.Add(ShopPackageIdAttribute{.Id = id});
    package.Add(ShopPackagePurchaseButtonAttribute{.Cost = CreateCost(dto, dto.DisplayPrice)});
    // The purchase button holds the display price, and the real price is added only if it is
    // lower. With 100 displayed and a price of 80, the cost is 100 and the discounted cost 80;
    // equal prices add no discount.
    if (dto.DisplayPrice > dto.Price)
        package.Add(ShopPackageDiscountedCostAttribute{.Cost = CreateCost(dto, dto.Price)});
    // The dereference relies on CreateCost above having thrown if there was no price unit.
    if (engine::Lower(dto.PriceUnit->MonetaryType) == "real") package.Add(ShopPackageSkuAttribute{.Sku = dto.Sku});

    package.Add(ShopPackageItemsAttribute{.Items = CreateItems(dto, format_, Amounts::Received)});
    // The first item alone decides whether there is a bonus: 100 displayed against 120 received
    // adds a second list. That list holds all the items again, at their displayed amounts.
    if (format_.readsBonus && !dto.Items.empty() && dto.Items[0].DisplayAmount < dto.Items[0].Amount.value_or(0))
        package.Add(ShopPackageWithBonusItemsAttribute{.Items = CreateItems(dto, format_, Amounts::BeforeBonus)});

    if (format_.readsBackground) {
        // Added even when the theme has no background image, because CreateLimitedOffer later
        // looks this attribute up and fills it further.
        auto& looks = package.Add(VisualConfigsAttribute());
        AddIfPresent<PackageBackgroundImageVisualAttribute>(looks, ThemeOf(dto).Images.PackageBackgroundImageUrl);
    }
    if (format_.readsGiftability) package.Add(GiftibiltyShopPackageAttribute{.IsGiftable = dto.IsGiftable});
    // Either a text or an image is enough for a badge; it is left out only when both are blank.
    if (auto& badge = dto.Badge; badge && !(engine::IsBlank(badge->BadgeText) && engine::IsBlank(badge->ImageUrl)))
        package.Add(
            ShopPackageBadgeAttribute{.BadgeIdentifier = format_.namesBadge ? badge->Name : std::to_string(badge->Id),
                                      .BadgeText = badge->BadgeText,
                                      .BadgeImageUrl = badge->ImageUrl});
    AddIfPresent<ShopPackageNotificationAttribute>(package, UnseenKeyOf(id, format_.newBadge));
    AddIfPresent<ShopPackageSupporterAttribute>(package, dto.SupportType);
}

PackagePtr ShopPackageAttributeAdapter::CreateModel(const ShopPackageDto& dto) const {
    const PackageTypes type = TypeOfPackage(dto);
    PackagePtr package;
    // SHOP is tested first because it has an item kind as well and would otherwise become a daily
    // package. An advanced offer has none, so a format that takes the kind from the package gets
    // null for it instead of an error from its items.
    if (type == PackageTypes::SHOP)
        package = std::make_shared<CurrencyShopPackageModel>();
    else if (ItemKindOf(type))
        package = std::make_shared<DailyShopPackageModel>();
    else if (type == PackageTypes::ADVANCED_OFFER && !format_.itemKindFromPackage)
        package = std::make_shared<LimitedShopPackageModel>();
    if (package) AddAttributes(dto, *package);
    return package;
}

void TryAddPackage(Packages& packages, const std::function<PackagePtr()>& convert) {
    // The conversion runs inside the try, so one bad package costs only itself and the rest of the
    // list goes on. Only errors derived from std::exception are caught.
    try {
        if (PackagePtr package = convert()) packages.push_back(std::move(package));
    } catch (const std::exception& error) {
        engine::errorLog(std::string("A shop package was left out: ") + error.what());
    }
}

Packages CurrencyAndRotationalShopPackageModelAdapter::CreateModel(CurrencyAndRotationalShopPackagesDto dto) {
    // The parameter is taken by value, so it can be sorted in place. A missing priority counts as
    // 0, and equal priorities keep the server's order.
    std::ranges::stable_sort(dto.ShopPackages, {}, [](auto& package) { return package.Priority.value_or(0); });
    Packages packages;
    for (auto& package : dto.ShopPackages)
        TryAddPackage(packages, [&] { return ShopPackageAttributeAdapter(kSectionFormat).CreateModel(package); });
    return packages;
}

Packages LimitedOfferShopPackageModelAdapter::CreateModel(LimitedOfferShopPackagesDto dto) {
    // Must come before the sort, whose projection dereferences Package, as CreateLimitedOffer does
    // later.
    std::erase_if(dto.ShopPackages, [](auto& offer) { return !offer.Package; });
    std::ranges::stable_sort(dto.ShopPackages, {}, [](auto& offer) { return offer.Package->Priority; });
    Packages packages;
    for (auto& offer : dto.ShopPackages)
        TryAddPackage(packages, [&] { return CreateLimitedOffer(offer); });
    return packages;
}

engine::Color ColorToHexConvertor::HexToColor(std::string_view text) {
    constexpr std::size_t kDigits = 6;
    // At most one "#" is removed before the length is checked, then put back for Parse, so
    // "FFAA00" and "#FFAA00" give the same colour. Eight digits count as a wrong length.
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.size() != kDigits) return {0, 0, 0, 0};
    return engine::Color::Parse("#" + std::string(text));
}

// Splits from the end: the last eight characters must be the clock, and whatever precedes them is
// the days. "3 04:00:00" gives "3 " and "04:00:00", which makes 76 hours.
std::optional<foundation::TimeSpan> ParseLoanDuration(const std::string& text) {
    constexpr std::size_t kClockLength = 8, kMaxDayDigits = 8;
    if (text.size() < kClockLength) return std::nullopt;
    std::string days = text.substr(0, text.size() - kClockLength);
    const auto clock = engine::Split(text.substr(days.size()), ':');
    const auto isTwoDigits = [](const std::string& part) { return part.size() == 2 && engine::IsDigits(part); };
    if (clock.size() != 3 || !std::ranges::all_of(clock, isTwoDigits)) return std::nullopt;
    // Comparing as text gives the numeric order, because each part is known to be exactly two
    // digits. "24:00:00" is refused; a full day has to be written as "1 00:00:00".
    if (clock[0] > "23" || clock[1] > "59" || clock[2] > "59") return std::nullopt;

    // A clock on its own is given zero days, so both forms pass through the same checks.
    if (days.empty()) days = "0 ";
    if (!days.ends_with(' ')) return std::nullopt;
    // Removes the single separating space. A second one would stay behind and fail the digit test.
    days.pop_back();
    // Eight digits at most keep the number within an int, so stoi below can't throw for its size.
    if (!engine::IsDigits(days) || days.size() > kMaxDayDigits) return std::nullopt;

    using namespace std::chrono;
    const foundation::TimeSpan duration = std::chrono::days(std::stoi(days)) + hours(std::stoi(clock[0])) +
                                          minutes(std::stoi(clock[1])) + seconds(std::stoi(clock[2]));
    return duration.count() > 0 ? std::optional(duration) : std::nullopt;
}

}  // namespace shop

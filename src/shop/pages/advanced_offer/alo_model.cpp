/*
 * Turns the server's form of an advanced offer into the models that the shop works with, and
 * fetches the pictures they name. AdaptResponseData starts from the JSON model inside the package
 * and then overwrites parts of it with the response's own fields, so the reading must come before
 * the adapting. ToShopPackage converts the same package to the shop's general form. LoadAllSprites
 * takes a finished model and collects its pictures, leaving an empty sprite where there is none.
 */
#include "shop/pages/advanced_offer/alo_model.h"

#include <cmath>

#include "engine/kernel/strings.h"
#include "foundation/util/date_time.h"
#include "foundation/util/log.h"
#include "net/cache/image_load_manager.h"
#include "shop/pages/older/older_shop_tools.h"

namespace shop::older {

using engine::Sprite;
using engine::Task;

namespace {

// From this limit on, an offer counts as unlimited: 29999 is still a limited quantity, 30000
// isn't.
constexpr int kUnlimitedQuantity = 30000;

std::optional<std::int64_t> WholeNumberIn(const std::string& text) {
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The number must fill the whole text. "12a", " 12", an empty text and a number too large for
    // 64 bits all give nothing, while "-5" is read.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// The exception passes through AdaptResponseData to its caller, so an offer without a readable
// start or end gives no model.
std::int64_t RequiredOfferTime(const std::string& text, const std::string& field) {
    if (text.empty()) throw std::invalid_argument(field + " is missing in the response");
    if (const auto seconds = WholeNumberIn(text)) return *seconds;
    throw std::invalid_argument("Invalid " + field + " format: " + text);
}

std::int64_t UnixMillisecondsIn(const std::string& text) {
    const auto time = foundation::ParseDateTime(text);
    // Here the text is a date and not a number, and 0 stands for one that can't be read.
    return time ? time->time_since_epoch().count() : 0;
}

double PriceOf(const AdvancedOfferShopPackage& package) {
    // A negative price becomes 0 and a huge one 2147483647, so the conversion to int in
    // ToShopPackage can't overflow.
    return std::clamp<double>(package.DisplayPrice, 0, std::numeric_limits<int>::max());
}

void AdaptReward(ALORewardInfo& reward, const std::vector<OfferItem>& items) {
    // The reward then stays as the JSON model gave it.
    if (items.empty()) return engine::errorLog("offer has no item");
    reward.AssetId = items.front().CurrencyImageId;
    // Several items always make a "package", whatever type the JSON model had, with the picture of
    // the first item.
    if (items.size() > 1) {
        reward.AssetType = "package";
        return;
    }
    // A type from the JSON model is kept. Otherwise the first match wins, in this order: a name
    // with both "gem" and "coin" in it gives "gem".
    for (auto* type : {"avatar", "sticker", "coupon", "gem", "coin"})
        if (reward.AssetType.empty() && NameContains(items.front().CurrencyName, type)) reward.AssetType = type;
}

void AdaptPayment(ALOPaymentInfo& payment, const AdvancedOfferShopPackage& package) {
    payment.Sku = package.Sku;
    // Both prices are the same amount, as the response has a single price; the percentage comes
    // from the JSON model. 2.5 gives 2, and 3.5 gives 4.
    payment.NormalPrice = payment.PriceAfterDiscount = std::llrint(PriceOf(package));  // halves go to the even number
    // The two flags follow from the percentage and replace what the JSON model said about them.
    payment.HasDiscount = payment.ShowDiscountBadgeOnButton = payment.DiscountPercentage > 0;
    // Without items there is no unit to read, and the currency of the JSON model stays.
    if (package.Items.empty()) return;
    payment.CurrencyType = AdvancedOfferShopPackageAdapter::ConvertToCurrencyType(package.Items.front().UnitName,
                                                                                  CurrencyType::HardCurrency);
}

void AdaptTimeLimit(ALOTimeLimitInfo& time, const AdvancedOfferResponse& response) {
    time.OfferStartTime = RequiredOfferTime(response.StartOfferAt, "StartOfferAt");
    time.OfferEndTime = RequiredOfferTime(response.EndOfferAt, "EndOfferAt");
    // Unlike the start and the end, the next time may be missing: an empty text gives "not
    // declared" and 0. Any other text counts as declared, even if no number can be read from it.
    time.IsNextOfferStartTimeDeclared = !response.NextOfferTime.empty();
    time.NextOfferStartTime = WholeNumberIn(response.NextOfferTime).value_or(0);
}

}  // namespace

ALOModel AdvancedOfferResponseAdapter::AdaptResponseData(const AdvancedOfferResponse& response, bool hasBought) {
    const AdvancedOfferShopPackage& package = response.Package;
    if (package.AloModel.IsNull()) throw std::invalid_argument("AloModel is missing in the response");
    auto model = engine::FromJson<ALOModel>(package.AloModel);
    AdaptReward(model.RewardInfo, package.Items);
    AdaptPayment(model.PaymentInfo, package);
    model.PaymentInfo.HasBought = hasBought;
    // With 3 offers in total and turn 2, this is period 2 of 3. A single offer isn't periodic.
    model.PeriodInfo.IsPeriodic = response.TotalOffers > 1;
    model.PeriodInfo.CurrentPeriod = response.Turn;
    model.PeriodInfo.PeriodsCount = response.TotalOffers;
    AdaptTimeLimit(model.TimeLimitInfo, response);
    model.QuantityLimitInfo.IsLimitedQuantitiesOffer = response.TotalUseLimit < kUnlimitedQuantity;
    model.QuantityLimitInfo.RemainingQuantity = response.TotalUseLimit;
    model.SupporterInfo.IsSupporterActive = !engine::IsBlank(package.support_type);
    model.SupporterInfo.SupporterType = package.support_type;
    return model;
}

CurrencyType AdvancedOfferShopPackageAdapter::ConvertToCurrencyType(const std::string& name, CurrencyType otherwise) {
    // The position found is cast to the enum, so a new name must go where its value stands. "GEM"
    // is lowered to "gem" and gives 1. The whole name has to match: "gems" gives `otherwise`.
    constexpr std::array kNames{"coin", "gem", "other", "hardcurrency"};  // in the order of CurrencyType
    const auto found = std::ranges::find(kNames, engine::Lower(name));
    return found == kNames.end() ? otherwise : CurrencyType(found - kNames.begin());
}

// The price loses its fraction here: 2.7 becomes 2, where AdaptPayment rounds it to 3. A missing
// count becomes -1, which keeps it apart from a real 0.
ShopPackage AdvancedOfferShopPackageAdapter::ToShopPackage(const AdvancedOfferShopPackage& advancedPackage) {
    ShopPackage package{.id = advancedPackage.Id,
                        .priority = std::to_string(advancedPackage.Priority),
                        .badgeName = advancedPackage.Badge,
                        .price = int(PriceOf(advancedPackage)),
                        .sku = advancedPackage.Sku,
                        .packageType = advancedPackage.TypeDisplayValue,
                        .adjustEventId = advancedPackage.AdjustEventId,
                        .count = advancedPackage.Count.value_or(-1),
                        .offerStartTime = UnixMillisecondsIn(advancedPackage.StartTime),
                        .offerEndTime = UnixMillisecondsIn(advancedPackage.ExpiredAt),
                        .packageName = advancedPackage.Name,
                        .support_type = advancedPackage.support_type};
    for (auto& item : advancedPackage.Items)
        package.items.push_back({float(item.Amount), item.DisplayAmount, item.CurrencyImageId, item.Name,
                                 ConvertToCurrencyType(item.CurrencyName)});
    // The package takes its picture from its first item. One without items is still returned, with
    // the error in the log.
    if (package.items.empty())
        engine::errorLog("could not fetch image id");
    else
        package.imageId = package.items.front().itemImage;
    return package;
}

// The address is taken by value because the coroutine can outlive the caller's string while it
// waits.
Task<Sprite> ALOSpriteLoadSystem::ProvideSprite(std::string url) {
    // A blank or mock address gives an empty sprite with no request and no warning.
    if (engine::IsBlank(url) || url.find(DefaultMockUrl) != url.npos) co_return Sprite();
    auto& images = foundation::ServiceLocator::Find<net::ImageLoadManager>();
    const Sprite sprite = co_await images.TryDownloadImageFromURL(url);
    // A failed download is only logged, so the other pictures of the offer still arrive.
    if (!sprite) foundation::LogWarning("Failed to download image from URL: {}", url);
    co_return sprite;
}

Task<ALOSpriteCollection> ALOSpriteLoadSystem::LoadAllSprites(ALOModel model) {
    ALOSpriteCollection sprites;
    // Pairs each field with the address that fills it. The pointers stay valid across the waits
    // because `sprites` lives in the coroutine until it returns. A supporter picture whose badge
    // is off gets an empty address, which ProvideSprite answers without a download.
    const std::vector<std::pair<Sprite*, std::string>> slots{
        {&sprites.BackgroundSprite, model.ThemeInfo.BackgroundUrl},
        {&sprites.BackgroundFadeSprite, model.ThemeInfo.FadeUrl},
        {&sprites.PortraitSprite, model.ThemeInfo.PortraitUrl},
        {&sprites.RewardSprite, model.RewardInfo.ImageUrl},
        {&sprites.PeriodBadgeSprite, model.PeriodInfo.BadgeUrl},
        {&sprites.PriceButtonSprite, model.PaymentInfo.ButtonUrl},
        {&sprites.DiscountBadgeSprite, model.PaymentInfo.BadgeUrl},
        {&sprites.TimerBackgroundSprite, model.TimeLimitInfo.BackgroundUrl},
        {&sprites.TimerTitleSprite, model.TimeLimitInfo.TitleUrl},
        {&sprites.CounterBackgroundSprite, model.QuantityLimitInfo.CounterUrl},
        {&sprites.HelpInfoSprite, model.HelpInfo.ImageUrl},
        {&sprites.SupporterInfoSprite,
         model.SupporterInfo.ShowSupporterBadge ? model.SupporterInfo.SupporterImageUrl : ""}};
    // All the tasks are made before the first is awaited. They keep the order of the slots, so
    // index i joins a result to its field, whichever download ends first.
    std::vector<Task<Sprite>> downloads;
    for (auto& slot : slots)
        downloads.push_back(ProvideSprite(slot.second));
    for (std::size_t i = 0; i < slots.size(); ++i)
        *slots[i].first = co_await downloads[i];
    co_return sprites;
}

// The two directions use separate texts: the model is written to `output` and read from `input`,
// so an export leaves the text to import as it was.
void ALOModelJsonCreator::GenerateJson() { output = engine::WriteValue(aloModel).Text(2); }
void ALOModelJsonCreator::ImportJson() { aloModel = engine::FromJson<ALOModel>(engine::Json::Parse(input)); }

}  // namespace shop::older

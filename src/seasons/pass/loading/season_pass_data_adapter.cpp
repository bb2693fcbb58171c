/*
 * Converts the server's season data into the model that the game plays with and the data its pages
 * show. Convert joins the levels with the player's status into tiers, and CreatePages joins the
 * page texts with the purchase plans. Both take the season's dates from the same rule, so they
 * agree. Missing required pages or an unreadable start date throw, while a single unknown reward,
 * plan or sort key is logged and left out, and an unreadable item becomes a placeholder reward.
 */
#include "seasons/pass/loading/season_pass_data_adapter.h"

#include "engine/kernel/strings.h"
#include "seasons/pass/loading/season_pass_season_rules.h"

using std::to_string;

namespace seasons {
namespace {

// The server's type numbers are compared with these values, so their order is fixed: kCountable is
// 0 and kOtherCurrency is 6. An entry put in the middle would shift the meaning of those after it.
enum ItemTypeId { kCountable, kAvatar, kSticker, kCoupon, kDecorative, kTableItem, kOtherCurrency };

// Turns a missing finish into an exception, so the callers always compute with a real date.
foundation::DateTime FinishOf(const SeasonPassDto& season) {
    const auto finish = SeasonPassSeasonRules::GetFinishUtc(season.StartDate, season.Duration);
    if (!finish) throw std::runtime_error("the season's start_date is no number");
    return *finish;
}

// The result refers into the season's own config, which has to outlive it. The name serves only
// for the error message.
template <class Page> const Page& RequiredPage(const std::optional<Page>& page, const char* name) {
    if (!page) throw std::runtime_error(std::string("the season's config has no ") + name);
    return *page;
}

// Keeps the items in their order. The list is never empty: a package without items gets one
// placeholder, so code that shows the reward has something to show and the message names its id.
SeasonPassReward CreateSeasonPassReward(const SeasonPassRewardDto& dto) {
    SeasonPassReward reward{.id = dto.id};
    for (const SeasonPassItemDto& item : dto.items)
        reward.rewards.push_back(SeasonPassDataAdapter::CreateReward(item));
    if (reward.rewards.empty())
        reward.rewards.push_back(UnparsableReward{"reward " + to_string(dto.id) + " carries an empty package"});
    return reward;
}

// Makes one tier for each reward, not for each level, so a level with a free and a paid reward
// gives two tiers with the same step. They keep the server's order.
std::vector<Tier> CreateTiers(const std::vector<LevelDto>& levels, const SeasonPassPlayerStatusDto& status) {
    const std::set<int> claimed(status.ClaimedRewards.begin(), status.ClaimedRewards.end());
    std::vector<Tier> tiers;
    for (const LevelDto& level : levels)
        for (const SeasonPassRewardDto& reward : level.rewards) {
            // The plan is checked before the reward is built. An unknown one drops only this
            // reward, and the others on the level remain.
            const auto plan = SeasonPassSubscriptionCatalog::Create(reward.subscriptionType);
            if (!plan) {
                WarnSeasonPass("skipping reward " + to_string(reward.id) + " on level " + to_string(level.levelNumber) +
                               ", unknown subscription_type " + to_string(reward.subscriptionType));
                continue;
            }
            // Progress stops at the level's requirement. With a score of 250, a level that needs
            // 200 shows 200 of 200, and one that needs 400 shows 250 of 400.
            tiers.push_back({.step = level.levelNumber,
                             .reward = CreateSeasonPassReward(reward),
                             .subscriptionType = *plan,
                             .currentProgressionAmount = std::min(status.Score, level.requiredScore),
                             .completionProgressAmount = level.requiredScore,
                             .isRewardClaimed = claimed.contains(reward.id)});
        }
    return tiers;
}

// The plan must have at least one shop package, since front() on an empty vector is undefined.
// CreateSubscriptionPageDto checks this before it calls. Packages after the first are not used.
SeasonPassPricePackage CreatePricePackage(const SeasonPassPlanDto& plan) {
    const SubscriptionPackage& package = plan.ShopPackages.front();
    // The price and the display price fall back separately, so a plan with only its own display
    // price takes the numeric price from the package.
    const SeasonPassPlanPrice price{plan.Price.value_or(package.Price),
                                    plan.DisplayPrice.value_or(package.DisplayPrice)};
    // A missing price is only reported. The package is still returned, with `planPrice` as the
    // place to see that there is none.
    if (!price.HasPrice())
        WarnSeasonPass("plan " + to_string(plan.Id) + " (plan_type " + to_string(plan.PlanType) +
                       ") has no price, neither on the plan nor on shop package " + to_string(package.Id));
    // `price` comes from the package alone, whatever the plan says. It is clamped before the
    // conversion, because converting a double outside int's range is undefined: -5 becomes 0, and
    // 3,000,000,000 becomes 2,147,483,647.
    return {.id = package.Id,
            .price = int(std::clamp<double>(package.Price, 0, std::numeric_limits<int>::max())),
            .sku = package.Sku,
            .packageName = package.Name,
            .badgeName = package.BadgeName,
            .adjustEventId = package.AdjustEventId,
            .planPrice = price};
}

// Sorts the plans into the upgrade and the subscriptions by type. When two plans have the same
// type, the later one replaces the earlier.
SeasonPassSubscriptionPageDto CreateSubscriptionPageDto(const SubscriptionPageUIDto& texts,
                                                        const std::vector<SeasonPassPlanDto>& plans) {
    SeasonPassSubscriptionPageDto page{.titleText = texts.Title,
                                       .specialRewardDescription = texts.SpecialRewardDescription};
    for (const SeasonPassPlanDto& plan : plans) {
        // A plan without packages is passed over without a warning, and this check is what
        // CreatePricePackage relies on.
        if (plan.ShopPackages.empty()) continue;
        if (plan.PlanType == SeasonPassSubscriptionCatalog::UpgradePlanType)
            page.upgradePricePackage = CreatePricePackage(plan);
        else if (const auto type = SeasonPassSubscriptionCatalog::ResolveType(plan.PlanType))
            page.subscriptionsPriceMap[*type] = CreatePricePackage(plan);
        else
            WarnSeasonPass("skipping plan " + to_string(plan.Id) + " with unknown plan_type " +
                           to_string(plan.PlanType));
    }
    return page;
}

// Reads sort keys such as "-level", where a minus means descending and a plus, or no sign,
// ascending. The keys keep their order, and repeated fields are not removed: "tier" and "plan"
// give two keys for the same field.
std::vector<SeasonPassTicketOrderKey> ParseTicketOrderKeys(const std::vector<std::string>& sortBy) {
    using Field = SeasonPassTicketOrderField;
    // Several spellings lead to one field. They are all in lower case, because the received key is
    // lowered before the lookup.
    static const std::map<std::string, Field> kFields{{"tier", Field::Tier},     {"subscription", Field::Tier},
                                                      {"plan", Field::Tier},     {"itemtype", Field::ItemType},
                                                      {"type", Field::ItemType}, {"asset", Field::ItemType},
                                                      {"level", Field::Level},   {"step", Field::Level}};
    std::vector<SeasonPassTicketOrderKey> keys;
    for (const std::string& received : sortBy) {
        if (received.empty()) continue;
        std::string text = engine::Trimmed(received);
        const bool isDescending = text.starts_with('-');
        // The sign goes before the second trimming, so " - Level" becomes "-  Level" without its
        // outer space, then "Level", and is found as "level".
        if (isDescending || text.starts_with('+')) text.erase(0, 1);
        if (const auto field = kFields.find(engine::Lower(engine::Trimmed(text))); field != kFields.end())
            keys.push_back({field->second, isDescending});
        else
            WarnSeasonPass("unknown ticket offer sort key '" + received + "', ignoring it");
    }
    return keys;
}

}  // namespace

// An item that can't be read gives a placeholder with the reason instead of an exception, so one
// bad item doesn't cost the player the rest of the season.
Reward SeasonPassDataAdapter::CreateReward(const SeasonPassItemDto& item) {
    using Kind = inventory::player_assets::AssetType;
    if (!item.currency) return UnparsableReward{"reward item carries no currency payload"};
    const SeasonPassAssetDto& what = *item.currency;
    // Builds the rewards that need a picture. Without one it logs the item's name and returns the
    // placeholder.
    const auto asset = [&](Kind kind, const std::optional<std::string>& imageId) -> Reward {
        if (imageId) return AssetReward{{what.id, what.name, *imageId, kind}, item.possession_duration};
        FailSeasonPass("could not read a reward item: " + what.name + " has no image");
        return UnparsableReward{"reward item threw while being read"};
    };
    // Avatars and stickers take the picture of the currency, decoratives and table items that of
    // the item itself. There is no default case: a number such as 9 leaves the switch and reaches
    // the return below, which reports it.
    switch (what.type) {
    case kCountable:
    case kCoupon:
    case kOtherCurrency: return CurrencyReward{{what.id, what.name, item.amount}};
    case kAvatar: return asset(Kind::Avatar, what.imageId);
    case kSticker: return asset(Kind::Sticker, what.imageId);
    case kDecorative: return asset(Kind::Decorative, item.image_url);
    case kTableItem: return asset(Kind::TableItem, item.image_url);
    }
    return UnparsableReward{"currency " + to_string(what.id) + " has type_id " + to_string(what.type) +
                            ", which nothing maps"};
}

// The start is counted back from the finish, so the two are always exactly the duration apart:
// 86,400 seconds put the start one day before the finish.
SeasonPassModel SeasonPassDataAdapter::Convert(const SeasonPassDetailDto& detail, const SeasonPassDto& season,
                                               const SeasonPassPlayerStatusDto& status) {
    const foundation::DateTime finish = FinishOf(season);
    SeasonPassModel model{
        .id = season.Id,
        .name = season.Name,
        .subscriptionTypes = SeasonPassSubscriptionCatalog::CreateOwnedSubscriptions(status.SubscriptionType),
        .tiers = CreateTiers(detail.levels, status),
        .seasonPassScoreAmount = status.Score,
        .seasonPassStartDateTime = finish - std::chrono::seconds(season.Duration),
        .seasonPassFinishDateTime = finish};
    // The highest step wins, so the levels needn't be sorted. Only tiers that were built count: a
    // level whose rewards were all skipped doesn't extend the season.
    for (const Tier& tier : model.tiers)
        model.finalStep = std::max(model.finalStep, tier.step);
    return model;
}

// Sort keys and tier order replace the record's defaults only when something usable was received.
// If all the sort keys are unknown, the default order stays. The item type order is copied even
// when it is empty.
SeasonPassTicketRewardOrderDto SeasonPassDataAdapter::CreateTicketRewardOrderDto(
    const TicketOfferRewardOrderDto& order) {
    SeasonPassTicketRewardOrderDto dto{.ItemTypeOrder = order.ItemTypeOrder, .ExpandChests = order.ExpandChests};
    if (auto keys = ParseTicketOrderKeys(order.SortBy); !keys.empty()) dto.SortKeys = std::move(keys);
    if (!order.TierOrder.empty()) dto.TierOrder = order.TierOrder;
    return dto;
}

// The five required pages are looked up first, so a missing one throws before any page is built.
// The ticket offer needs no such check and takes the subscription page's title when it has none of
// its own.
SeasonPassUIData SeasonPassDataAdapter::CreatePages(const SeasonPassDto& season) {
    const SeasonPassConfigDto& config = season.Config;
    const auto& main = RequiredPage(config.MainPage, "mainPage");
    const auto& intro = RequiredPage(config.IntroPage, "introPage");
    const auto& endNotice = RequiredPage(config.EndNoticePage, "endNoticePage");
    const auto& subscription = RequiredPage(config.SubscriptionPage, "subscriptionPage");
    const auto& tutorial = RequiredPage(config.TutorialPage, "tutorialPage");
    const TicketOfferPageUIDto& offer = config.TicketOfferPage;
    const foundation::DateTime finish = FinishOf(season);
    // The main page's date is when the notice of the end begins: with a day count of 3, a season
    // that finishes on the 30th gives the 27th at the same hour.
    return {.seasonPassName = season.Name,
            .currencyImageURL = config.CurrencyImageURL,
            .iconImageURL = config.MetaIconImageURL,
            .metaIconTitle = config.SeasonPassMetaIconTitle,
            .startDateTime = finish - std::chrono::seconds(season.Duration),
            .finishDateTime = finish,
            .mainPage = {main.TitleImageURL, main.HeaderBannerURL,
                         finish - std::chrono::days(endNotice.DayCountBeforeEndOfEventForNotifying),
                         main.PremiumPurchaseButtonText},
            .subscriptionPage = CreateSubscriptionPageDto(subscription, season.SubscriptionPlans),
            .ticketOfferPage = {offer.Title.empty() ? subscription.Title : offer.Title, offer.IncludedPlanFormat,
                                offer.Info, CreateTicketRewardOrderDto(offer.InitialRewards),
                                CreateTicketRewardOrderDto(offer.Rewards)},
            .introPage = {intro.TitleImageURL, intro.PanelImageURL, intro.Description},
            .tutorialPage = {tutorial.Title, tutorial.Description},
            .endNoticePage = {endNotice.TitleImageURL, endNotice.PanelImageURL, endNotice.Description}};
}

}  // namespace seasons

/*
 * Defines the records that the season pass endpoints exchange and the requests that fetch them or
 * claim a reward. The season comes first, because its Id goes into the paths of the detail, status
 * and claim requests. SeasonPassDataAdapter then turns season, detail and status into the model
 * and the page records. SeasonPassDto and SeasonPassDetailCacheEntry are also the types that the
 * feature cache stores, so a change to them concerns cached data as well as responses.
 */
#pragma once
#include "net/http/main_server_request.h"

namespace seasons {

struct MainPageUIDto {
    std::string TitleImageURL, HeaderBannerURL, PremiumPurchaseButtonText;
    FIELDS(kIgnoreCase, TitleImageURL, HeaderBannerURL, PremiumPurchaseButtonText)
};
struct IntroPageUIDto {
    std::string TitleImageURL, PanelImageURL, Description;
    FIELDS(kIgnoreCase, TitleImageURL, PanelImageURL, Description)
};
// The name is given by hand because the received one has no "for" before "notifying", unlike the
// member. The base is listed so that its three fields are mapped too.
struct EndNoticePageUIDto : IntroPageUIDto {
    int DayCountBeforeEndOfEventForNotifying = 0;
    DERIVED_FIELDS(IntroPageUIDto, (DayCountBeforeEndOfEventForNotifying, "day_count_before_end_of_event_notifying"))
};
struct SubscriptionPageUIDto {
    std::string Title, SpecialRewardDescription;
    FIELDS(kIgnoreCase, Title, SpecialRewardDescription)
};
struct TutorialPageUIDto {
    std::string Title, Description;
    FIELDS(kIgnoreCase, Title, Description)
};
// Holds the order as plain strings; CreateTicketRewardOrderDto turns it into a
// SeasonPassTicketRewardOrderDto, whose sort keys are typed.
struct TicketOfferRewardOrderDto {
    std::vector<std::string> SortBy, TierOrder, ItemTypeOrder;
    bool ExpandChests = true;
    FIELDS(kIgnoreCase, SortBy, TierOrder, ItemTypeOrder, ExpandChests)
};
struct TicketOfferPageUIDto {
    std::string Title, IncludedPlanFormat;
    std::map<std::string, std::string> Info;
    TicketOfferRewardOrderDto InitialRewards, Rewards;
    FIELDS(kIgnoreCase, Title, IncludedPlanFormat, Info, InitialRewards, Rewards)
};

/// The texts and pictures of a season. Only the ticket offer's page may be missing.
struct SeasonPassConfigDto {
    std::string SeasonPassMetaIconTitle, CurrencyImageURL, MetaIconImageURL;
    std::optional<MainPageUIDto> MainPage;
    std::optional<IntroPageUIDto> IntroPage;
    std::optional<SubscriptionPageUIDto> SubscriptionPage;
    // Held directly, so a missing page leaves empty texts and default orders, whereas the optional
    // pages can show that they are missing.
    TicketOfferPageUIDto TicketOfferPage;
    std::optional<EndNoticePageUIDto> EndNoticePage;
    std::optional<TutorialPageUIDto> TutorialPage;
    FIELDS(kIgnoreCase, SeasonPassMetaIconTitle, CurrencyImageURL, MetaIconImageURL, MainPage, IntroPage,
           SubscriptionPage, TicketOfferPage, EndNoticePage, TutorialPage)
};

/// The shop package that sells a plan.
struct SubscriptionPackage {
    int Id = 0;
    std::string Name, BadgeName, Sku, AdjustEventId;
    double Price = 0, DisplayPrice = 0;
    FIELDS(kSnakeCase, kLenient, kIgnoreCase, Id, Name, (BadgeName, "badge.name"), Sku, AdjustEventId, Price,
           DisplayPrice)
};
struct SeasonPassPlanDto {
    int Id = 0, PlanType = 0;
    // Optional, so that a missing price stays distinct from 0, which SeasonPassPlanPrice takes as
    // free.
    std::optional<double> Price, DisplayPrice;
    std::vector<SubscriptionPackage> ShopPackages;  // only the first counts
    FIELDS(kSnakeCase, kLenient, kIgnoreCase, Id, PlanType, Price, DisplayPrice, ShopPackages)
};

struct SeasonPassDto {
    int Id = 0;
    std::string Name;
    SeasonPassConfigDto Config;
    std::vector<SeasonPassPlanDto> SubscriptionPlans;
    // The whole text must be one integer: GetFinishUtc accepts "1700000000" but gives nothing for
    // "1700000000.5".
    std::string StartDate;  // Unix seconds
    // Added to StartDate to get the finish: 1700000000 + 2592000 gives 1702592000.
    int Duration = 0;       // seconds
    FIELDS(kSnakeCase, kIgnoreCase, Id, (Name, "season_pass.name"), (Config, "season_pass.config"),
           (SubscriptionPlans, "plans"), kLenient, StartDate, Duration)
};

struct SeasonPassAssetDto {
    int id = 0, type = 0;
    std::string name;
    std::optional<std::string> imageId;
    FIELDS(kLenient, kIgnoreCase, id, type, name, (imageId, "image.id"))
};
struct SeasonPassItemDto {
    std::optional<SeasonPassAssetDto> currency;
    int amount = 0;
    // Spelled with underscores because this list, unlike that of SeasonPassRewardDto, has no
    // kSnakeCase.
    std::string image_url, possession_duration;
    FIELDS(kLenient, kIgnoreCase, currency, amount, image_url, possession_duration)
};
struct SeasonPassRewardDto {
    int id = 0, subscriptionType = 0;
    std::vector<SeasonPassItemDto> items;
    FIELDS(kSnakeCase, kIgnoreCase, id, subscriptionType, (items, "reward_package.items"))
};
// One level can hold several rewards, each with its own subscriptionType.
struct LevelDto {
    int levelNumber = 0, requiredScore = 0;
    std::vector<SeasonPassRewardDto> rewards;
    FIELDS(kSnakeCase, kIgnoreCase, levelNumber, requiredScore, rewards)
};
struct SeasonPassDetailDto {
    std::vector<LevelDto> levels;
    FIELDS(kIgnoreCase, kRequired, levels)
};
// The detail record doesn't say which season it belongs to, so the id is kept beside it and
// LoadDetail compares the two. An entry without Detail is treated as not cached.
struct SeasonPassDetailCacheEntry {
    int SeasonPassId = 0;
    std::optional<SeasonPassDetailDto> Detail;
    FIELDS(SeasonPassId, Detail)
};

// The getter service requests this on every load and refresh and doesn't cache it, since score and
// claims change during a season.
struct SeasonPassPlayerStatusDto {
    int Score = 0, SubscriptionType = 0;
    std::vector<int> ClaimedRewards;
    FIELDS(kSnakeCase, kIgnoreCase, Score, SubscriptionType, ClaimedRewards)
};

/// Its response is read apart, because a body that is no SeasonPassDto means that no season runs.
struct SeasonPassDataGetterRequest : net::Request<std::string> {
    SeasonPassDataGetterRequest() : Request(GET, "/api/season_pass/") {}
};
struct SeasonPassDetailDataGetterRequest : net::Request<SeasonPassDetailDto> {
    explicit SeasonPassDetailDataGetterRequest(int season) : Request(GET, Path("/api/season_pass/{}", season)) {}
};
struct SeasonPassPlayerStatusDataGetterRequest : net::Request<SeasonPassPlayerStatusDto> {
    explicit SeasonPassPlayerStatusDataGetterRequest(int season)
        : Request(GET, Path("/api/season_pass/{}/my-status/", season)) {}
};
// Both ids travel in the path, and no response record is named. The getter service learns of a
// successful claim through the claim notifier instead.
struct SeasonPassClaimerRequest : net::Request<> {
    SeasonPassClaimerRequest(int season, int reward)
        : Request(POST, Path("/api/season_pass/{}/reward/{}/claim/", season, reward)) {}
};

}  // namespace seasons

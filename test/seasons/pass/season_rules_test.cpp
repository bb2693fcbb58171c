/*
 * Checks how server data becomes season tiers, how progress completes them, how ticket offers list
 * and price them, and how season markers and loan durations are read. The fixture holds one season
 * model, which a test fills through AddTier or by converting parsed data and then hands to the
 * generators, the offer factory or the service container. Offer contents are compared as one line
 * of text, so a wrong order fails as surely as a wrong reward.
 */
#include "seasons/pass/loading/season_pass_data_adapter.h"
#include "seasons/pass/loading/season_pass_season_rules.h"
#include "seasons/pass/model/season_pass_use_cases.h"
#include "seasons/pass/offer/season_pass_ticket_offer.h"
#include "seasons/pass/views/reward_item_views.h"
#include "test/support/game_test.h"

namespace seasons {
namespace {

using engine::Json;
using enum SubscriptionType;

struct SeasonRules : test::GameTest {
    static Reward Coins(int amount) { return CurrencyReward{{1, "coin", amount}}; }
    static Reward Fox() { return AssetReward{{7, "Fox", "fox", inventory::player_assets::AssetType::Sticker}}; }
    // Steps must be added in ascending order, because the last call decides finalStep. Completion
    // amounts are totals from the season's start: step 3 completes at a score of 300.
    void AddTier(int step, SubscriptionType plan, std::vector<Reward> rewards) {
        season.tiers.push_back(
            {.step = step, .reward = {1, rewards}, .subscriptionType = plan, .completionProgressAmount = 100 * step});
        season.finalStep = step;
    }
    // Writes a currency as its amount and another reward as its type key, each followed by a
    // space. The pointer is null for a reward that is no currency, so it is read only under the
    // currency key. Packages must not be empty, because front() is called on them.
    static std::string Listed(const std::vector<SeasonPassTicketReward>& rewards) {
        std::string text;
        for (const auto& reward : rewards) {
            auto* currency = std::get_if<CurrencyReward>(&reward.RewardData->rewards.front());
            text +=
                reward.TypeKey == "currency" ? std::to_string(currency->currency.amount) + " " : reward.TypeKey + " ";
        }
        return text;
    }
    SeasonPassModel season;
};

TEST_F(SeasonRules, UnknownPlansAndItemsDontFailALoad) {
    const auto detail = engine::FromJson<SeasonPassDetailDto>(Json::Parse(R"({"levels": [
        {"level_number": 1, "required_score": 100, "rewards": [
            {"id": 7, "subscription_type": 0, "reward_package": {"items": [{"amount": 5, "currency": {"type": 9}},
                {"currency": {"type": 4, "name": "chair"}, "image_url": "u", "possession_duration": "7d"}]}},
            {"id": 8, "subscription_type": 5}]},
        {"level_number": 2, "required_score": 300, "rewards": [{"id": 9, "subscription_type": 2}]}]})"));
    // The unknown values are currency type 9, plan 5 on reward 8 and the player's own plan 7. Each
    // is dropped or replaced without losing the levels around it.
    season = SeasonPassDataAdapter::Convert(detail, {.StartDate = "1000", .Duration = 60},
                                            {.Score = 120, .SubscriptionType = 7, .ClaimedRewards = {7}});
    EXPECT_EQ(season.subscriptionTypes, OwnedPlans{Free});
    const auto tiers = SeasonPassDataGenerator::GenerateTiersData(season);
    ASSERT_EQ(tiers.size(), 2u);
    // A score of 120 passes the first level's 100. The tier still counts as a chest although only
    // one of its two items could be kept.
    EXPECT_TRUE(tiers[0].isTierCompleted && tiers[0].isRewardClaimed && tiers[0].reward.isChest);
    ASSERT_EQ(tiers[0].reward.rewards.size(), 1u);
    EXPECT_EQ(std::get<AssetReward>(tiers[0].reward.rewards[0]).expirationTime, "7d");
    EXPECT_FALSE(tiers[1].isTierCompleted);
    // A level starts where the one before it ends, so the second runs from 100 to 300 and a score
    // of 120 leaves it open.
    EXPECT_EQ(tiers[1].startProgressAmount, 100);
    EXPECT_EQ(std::get<UnparsableReward>(tiers[1].reward.rewards[0]).reason, "reward 9 carries an empty package");
    // A start date that can't be read is not tolerated: without it the conversion throws.
    EXPECT_ANY_THROW(SeasonPassDataAdapter::Convert(detail, {.StartDate = "soon"}, {}));
}

TEST_F(SeasonRules, ProgressCompletesLevelsUpToTheLast) {
    for (int step : {1, 2, 3}) {
        AddTier(step, Free, {Coins(1)});
        AddTier(step, Paid, {Coins(1)});
    }
    foundation::ServiceLocator::Init();
    // The progressor is static and is given no season, so the container has to be registered and
    // initialized before the first call to it.
    foundation::ServiceLocator::Register(engine::Make<SeasonPassContainer>()).Initialize(season);
    SeasonPassProgressor::Progress(150);
    EXPECT_EQ(CurrentSeason()->seasonPassScoreAmount, 150);
    // Progress within a level is counted from its start: 150 - 100 = 50.
    EXPECT_EQ(CurrentSeason()->RetrieveTier(Paid, 2)->currentProgressionAmount, 50);
    // Only level 1 is complete and only its free reward is open to this player. Later the score is
    // 1150, past the last level's 300, and owning the paid plan opens 3 levels x 2 plans = 6
    // rewards.
    EXPECT_EQ(CurrentSeason()->CountUnclaimedRewards(), 1);
    SeasonPassProgressor::Progress(1000);
    CurrentSeason()->Subscribe(Paid);
    EXPECT_EQ(CurrentSeason()->CountUnclaimedRewards(), 6);
}

TEST_F(SeasonRules, OffersListTheirTracksInTheServersOrder) {
    AddTier(0, Paid, {Coins(7)});
    AddTier(1, Free, {Coins(1)});
    AddTier(1, Paid, {Coins(100), Fox()});
    AddTier(2, Paid, {Coins(200)});
    AddTier(3, Premium, {Coins(50)});
    const SeasonPassSubscriptionPageDto prices{.subscriptionsPriceMap = {{Paid, {}}, {Premium, {}}}};
    // The premium offer includes the paid track, so coins of 100 and 200 are summed to 300 beside
    // premium's 50. Order names are matched without regard to case or outer spaces, and the
    // unknown key "color" does no harm. With chests kept whole, the 100 stays inside its chest and
    // 200 stands alone. A tier order can also pull in the free track's 1 or leave the paid track
    // out.
    const std::pair<TicketOfferRewardOrderDto, const char*> cases[] = {
        {{}, "50 300 sticker "},
        {{.ItemTypeOrder = {" FOX "}}, "50 sticker 300 "},
        {{.SortBy = {"-level", "color"}, .TierOrder = {"any"}}, "50 1 300 sticker "},
        {{.SortBy = {" -plan"}, .ExpandChests = false}, "chest 200 50 "},
        {{.TierOrder = {"free", "2"}}, "1 50 "}};
    for (const auto& [order, listed] : cases) {
        const auto page = SeasonPassTicketOfferPageFactory::Create(
            season, prices, {.rewardsOrder = SeasonPassDataAdapter::CreateTicketRewardOrderDto(order)});
        EXPECT_EQ(Listed(page->Offers[1].Rewards), listed);
        // The paid reward at step 0 is listed apart from the others, whatever the order.
        EXPECT_EQ(Listed(page->Offers[0].InitialRewards), "7 ");
    }
    const auto summary = SeasonPassDataGenerator::GenerateSeasonPassSubscriptionData(season, Paid);
    ASSERT_EQ(summary.rewardsAfterSubscription.size(), 2u);
    EXPECT_EQ(std::get<CurrencyReward>(summary.rewardsAfterSubscription[0].rewards[0]).currency.amount, 300);
}

TEST_F(SeasonRules, WhoOwnsThePaidPlanPaysOnlyTheUpgrade) {
    const SeasonPassSubscriptionPageDto prices{
        .subscriptionsPriceMap = {{Premium, {.planPrice = {8, 7}}}},
        .upgradePricePackage = SeasonPassPricePackage{.planPrice = {0, 49000.9}}};
    auto offers =
        SeasonPassTicketOfferPageFactory::Create(season, prices, {.infoTexts = {{"premium", "hint"}}})->Offers;
    ASSERT_EQ(offers.size(), 1u);  // the paid plan is not on sale
    // From 8 down to 7 is 12.5 percent off, shown without the fraction.
    EXPECT_EQ(offers[0].DiscountText, "۱۲٪");
    EXPECT_EQ(offers[0].InfoText, "hint");
    season.Subscribe(Paid);
    offers = SeasonPassTicketOfferPageFactory::Create(season, prices, {})->Offers;
    // Owning the paid plan brings it back as the first offer, so premium moves to index 1 and now
    // shows the upgrade price, cut from 49000.9 to 49000.
    EXPECT_TRUE(offers[0].IsOwned);
    EXPECT_EQ(offers[1].PriceText, "۴۹٬۰۰۰ تومان");
    EXPECT_FALSE(SeasonPassTicketOfferPageFactory::Create({}, {}, {}));
}

TEST_F(SeasonRules, TheOlderMarkerDecidesOnlyWithoutAStoredId) {
    const foundation::DateTime finish{std::chrono::seconds(5000)};
    // The current season is 3 and -1 stands for no stored id. A stored 2 means a new season even
    // though the marker "5000" equals the finish time. Without an id the marker must match in
    // full, so "5000x" doesn't count as 5000.
    const std::tuple<int, const char*, bool> cases[] = {{3, "", false},      {2, "5000", true},  {-1, "", true},
                                                        {-1, "5000", false}, {-1, "5001", true}, {-1, "5000x", true}};
    for (const auto& [stored, marker, isNew] : cases)
        EXPECT_EQ(SeasonPassSeasonRules::IsNewSeason(stored, 3, marker, finish), isNew) << stored << " " << marker;
}

TEST_F(SeasonRules, LoanDurationsAreRead) {
    using namespace std::chrono;
    EXPECT_EQ(ParseLoanDuration("3.02:00:05"), days(3) + hours(2) + seconds(5));
    EXPECT_EQ(ParseLoanDuration("00:30:00"), minutes(30));
    // The form is days, a dot, then hours, minutes and seconds, with the days optional. The last
    // text has the right form but its day count is too large to be held.
    for (const char* text : {"7d", "1:2", "a.00:00:00", "99999999999.00:00:00"})
        EXPECT_FALSE(ParseLoanDuration(text)) << text;
}

}  // namespace
}  // namespace seasons

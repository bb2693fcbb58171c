/*
 * Turns the season model into the data that the views show: a sorted list of tiers with their
 * progress ranges, and a summary of what a plan brings. Both go through GenerateTiersData, which
 * passes each reward through SeasonPassRewardAdapter, so unreadable content is handled the same
 * way in both. Nothing is stored here; each call computes its result anew from the model.
 */
#include "seasons/pass/model/season_pass_data_generator.h"

namespace seasons {
namespace {

// Gives a reward with exactly one entry, so that views needn't deal with an empty list, and logs
// the reason.
SeasonPassRewardData PlaceholderReward(const std::string& reason) {
    WarnSeasonPass(reason + ", falling back to a placeholder reward");
    return {.rewards = {UnparsableReward{reason}}};
}

// Adds up by name and keeps the order of first appearance: gold 50, gems 5, gold 100 become gold
// 150, gems 5. A new total takes only name and amount from the currency.
void AddToTotals(std::vector<inventory::Currency>& totals, const inventory::Currency& currency) {
    const auto same = std::ranges::find(totals, currency.name, &inventory::Currency::name);
    if (same == totals.end())
        totals.push_back({.name = currency.name, .amount = currency.amount});
    else
        same->amount += currency.amount;
}

}  // namespace

SeasonPassRewardData SeasonPassRewardAdapter::ConvertSeasonPassReward(const SeasonPassReward& reward) {
    const std::string id = std::to_string(reward.id);
    if (reward.rewards.empty()) return PlaceholderReward("reward " + id + " has no content");
    // A reward that is no chest keeps its unreadable entries, since dropping them could leave it
    // empty.
    if (!reward.IsChest()) return {.rewards = reward.rewards};

    SeasonPassRewardData chest{.isChest = true};
    for (const Reward& content : reward.rewards) {
        if (auto* unparsable = std::get_if<UnparsableReward>(&content))
            WarnSeasonPass("dropping an item from chest " + id + ": " + unparsable->reason);
        else
            chest.rewards.push_back(content);
    }
    // With one of three items unreadable, the chest shows two. With all three unreadable, it
    // becomes a placeholder, which isn't marked as a chest.
    return chest.rewards.empty() ? PlaceholderReward("no item in chest " + id + " could be read") : chest;
}

std::vector<TierData> SeasonPassDataGenerator::GenerateTiersData(const SeasonPassModel& model) {
    // The map sorts by step, whatever the order in the model, and groups the tiers of one level.
    // Tiers with a negative step are left out. The pointers lead into the model, which outlives
    // them.
    std::map<int, std::vector<const Tier*>> levels;
    for (const Tier& tier : model.tiers)
        if (tier.step >= 0) levels[tier.step].push_back(&tier);

    std::vector<TierData> tiers;
    int lastTierFinishScore = 0;
    for (const auto& [step, level] : levels) {
        for (const Tier* tier : level)
            tiers.push_back({.step = step,
                             .reward = SeasonPassRewardAdapter::ConvertSeasonPassReward(tier->reward),
                             .subscriptionType = tier->subscriptionType,
                             .startProgressAmount = lastTierFinishScore,
                             .completionProgressAmount = tier->completionProgressAmount,
                             .isTierCompleted = tier->IsTierCompleted(),
                             .isRewardClaimed = tier->isRewardClaimed});
        // Changed only after the whole level, so its tiers share one start. Levels finishing at 0,
        // 100 and 250 get the ranges 0 to 0, 0 to 100 and 100 to 250. The first tier speaks for
        // its level.
        lastTierFinishScore = level.front()->completionProgressAmount;
    }
    return tiers;
}

SeasonPassMainData SeasonPassDataGenerator::GenerateSeasonPassMainData(const SeasonPassModel& model) {
    return {.finishDateTime = model.seasonPassFinishDateTime,
            .subscriptionTypes = model.subscriptionTypes,
            .tiers = GenerateTiersData(model),
            .seasonPassScoreAmount = model.seasonPassScoreAmount};
}

// Sums up what the plan adds over the whole season, whether or not a tier is completed or claimed.
// Currencies are merged and come first; assets follow one by one, repeats included.
SeasonPassSubscriptionData SeasonPassDataGenerator::GenerateSeasonPassSubscriptionData(const SeasonPassModel& model,
                                                                                       SubscriptionType plan) {
    SeasonPassSubscriptionData data{.plan = plan, .subscriptionFinishDate = model.seasonPassFinishDateTime};
    std::vector<inventory::Currency> totals;
    std::vector<AssetReward> assets;
    for (const TierData& tier : GenerateTiersData(model)) {
        if (tier.subscriptionType != plan) continue;
        // Step 0 holds the plan's special reward and stays out of the totals. If there are
        // several, the first one counts.
        if (tier.step == 0) {
            if (!data.specialSubscriptionReward) data.specialSubscriptionReward = tier.reward;
            continue;
        }
        // Chests are opened here, so their contents join the totals. Placeholders and other kinds
        // of reward match neither test and are left out.
        for (const Reward& reward : tier.reward.rewards) {
            if (auto* currency = std::get_if<CurrencyReward>(&reward)) AddToTotals(totals, currency->currency);
            if (auto* asset = std::get_if<AssetReward>(&reward)) assets.push_back(*asset);
        }
    }
    for (const inventory::Currency& total : totals)
        data.rewardsAfterSubscription.push_back({.rewards = {CurrencyReward{total}}});
    for (const AssetReward& asset : assets)
        data.rewardsAfterSubscription.push_back({.rewards = {asset}});
    return data;
}

}  // namespace seasons

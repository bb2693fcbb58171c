/*
 * Answers questions about plans, rewards and the loaded season. The server's plan numbers become
 * sets of owned plans here, and those sets decide which completed tiers can be claimed. Tiers are
 * looked up and counted in place, so progress or a claim shows in the next count. The free
 * functions near the end go through the registered container, so they see the season loaded last.
 */
#include "seasons/pass/model/season_pass_model.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

using foundation::ServiceLocator;

namespace seasons {
namespace SeasonPassSubscriptionCatalog {

std::optional<SubscriptionType> ResolveType(int planType) {
    // The range is checked before the cast, so the upgrade offer's 3 and negative numbers give
    // nothing rather than an enum value without a plan.
    if (planType < 0 || planType > int(SubscriptionType::Premium)) return std::nullopt;
    return SubscriptionType(planType);
}

std::optional<SubscriptionType> Create(int planType) {
    const auto plan = ResolveType(planType);
    if (!plan) WarnSeasonPass(fmt::format("unknown subscription plan_type {}, ignoring it", planType));
    return plan;
}

OwnedPlans CreateOwnedSubscriptions(int planType) {
    const auto plan = ResolveType(planType);
    if (!plan) WarnSeasonPass(fmt::format("unknown player subscription_type {}, falling back to free", planType));
    OwnedPlans owned;
    GrantTierAndBelow(owned, plan.value_or(SubscriptionType::Free));
    return owned;
}

void GrantTierAndBelow(OwnedPlans& owned, SubscriptionType tier) {
    // Premium inserts ranks 0, 1 and 2; plans already in the set stay, so a repeated grant changes
    // nothing.
    for (int rank = 0; rank <= int(tier); ++rank)
        owned.insert(SubscriptionType(rank));
}

bool IsUpgradeFrom(const OwnedPlans& owned, SubscriptionType target) {
    // Free does not count as paid for: with Free and Paid owned, Premium is an upgrade; with Free
    // alone it is not.
    return std::ranges::any_of(owned, [&](auto plan) { return plan > SubscriptionType::Free && plan < target; });
}

std::string NameOf(SubscriptionType plan) {
    constexpr std::array kNames{"FreeSubscription", "PremiumSubscription", "PremiumPlusSubscription"};
    return kNames.at(std::size_t(plan));
}

}  // namespace SeasonPassSubscriptionCatalog

std::optional<rewards::PlayerResource> GetRewardContent(const Reward& reward) {
    if (auto* currency = std::get_if<CurrencyReward>(&reward)) return currency->currency;
    if (auto* asset = std::get_if<AssetReward>(&reward)) return asset->asset;
    return std::nullopt;
}

std::string ItemNameOf(const Reward& reward) {
    const auto content = GetRewardContent(reward);
    return content ? std::visit([](auto& resource) { return engine::Lower(resource.name); }, *content) : "";
}

// The pointer leads into tiers, so it holds only while the model lives and the vector is not
// resized. Null when no tier matches both plan and step.
Tier* SeasonPassModel::RetrieveTier(SubscriptionType plan, int tierStep) {
    for (Tier& tier : tiers)
        if (tier.step == tierStep && tier.subscriptionType == plan) return &tier;
    return nullptr;
}

std::vector<Tier*> SeasonPassModel::RetrieveTiersWithAllSubscriptionTypes(int tierStep) {
    std::vector<Tier*> found;
    for (Tier& tier : tiers)
        if (tier.step == tierStep) found.push_back(&tier);
    return found;
}

bool SeasonPassModel::IsTierRewardClaimable(const Tier& tier) const {
    return tier.IsTierCompleted() && DoesPlayerSubscribe(tier.subscriptionType);
}

int SeasonPassModel::CountUnclaimedRewards() const {
    return int(std::ranges::count_if(tiers, [this](const Tier& tier) {
        // Both ends count: with a finalStep of 30, a waiting reward on step 30 is included and one
        // on step 31 is not.
        return tier.step >= 0 && tier.step <= finalStep && !tier.isRewardClaimed && IsTierRewardClaimable(tier);
    }));
}

bool SeasonPassContainer::IsAnySeasonPassActive() const {
    // The finish moment itself is already too late. The start date is not looked at.
    return *season_ && foundation::Utility::GetDateTimeUtc() < (*season_)->seasonPassFinishDateTime;
}

std::shared_ptr<SeasonPassModel> CurrentSeason() {
    return ServiceLocator::Find<SeasonPassContainer>().RetrieveSeasonPass();
}

bool IsAnySeasonPassActive() {
    // TryFind lets this be asked before a container is registered; the answer is then false.
    auto* container = ServiceLocator::TryFind<SeasonPassContainer>();
    return container && container->IsAnySeasonPassActive();
}

void WarnSeasonPass(const std::string& line) { foundation::LogWarning("[seasonPass]: {}", line); }
void FailSeasonPass(const std::string& line) { engine::errorLog("[seasonPass]: " + line); }

}  // namespace seasons

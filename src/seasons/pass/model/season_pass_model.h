#pragma once
#include <array>
#include <set>
#include <variant>

#include "foundation/application/account_lifetime.h"
#include "foundation/util/date_time.h"
#include "rewards/items/item_presentation.h"

namespace seasons {

/// The plans in rank order. The rank is also the plan's number in the server's records.
enum class SeasonPassSubscriptionTier { Free, Paid, Premium };
using SubscriptionType = SeasonPassSubscriptionTier;
using OwnedPlans = std::set<SubscriptionType>;

namespace SeasonPassSubscriptionCatalog {

/// The plan type of the offer that upgrades Paid to Premium. It names no plan of its own.
inline constexpr int UpgradePlanType = 3;
inline constexpr std::array PurchasableTiers{SubscriptionType::Paid, SubscriptionType::Premium};

std::optional<SubscriptionType> ResolveType(int planType);
/// The same, with a warning for a number that names no plan.
std::optional<SubscriptionType> Create(int planType);
/// That plan and all below it; only the free one for a number that names no plan.
OwnedPlans CreateOwnedSubscriptions(int planType);
void GrantTierAndBelow(OwnedPlans& owned, SubscriptionType tier);
/// Whether the player has paid for a plan below the target.
bool IsUpgradeFrom(const OwnedPlans& owned, SubscriptionType target);
/// The name in statistics and logs. Note the shift: Paid is "PremiumSubscription".
std::string NameOf(SubscriptionType plan);

}  // namespace SeasonPassSubscriptionCatalog

struct CurrencyReward {
    inventory::Currency currency;
};
struct AssetReward {
    inventory::player_assets::Asset asset;
    std::string expirationTime;  // of a loan, as "days.hours:minutes:seconds"
};
/// An item that this version can't read. Its tier still shows and can be claimed.
struct UnparsableReward {
    std::string reason;
};
using Reward = std::variant<CurrencyReward, AssetReward, UnparsableReward>;

std::optional<rewards::PlayerResource> GetRewardContent(const Reward& reward);
/// In lower case; empty for an unparsable reward.
std::string ItemNameOf(const Reward& reward);

/// One reward, or a chest of several.
struct SeasonPassReward {
    int id = 0;
    std::vector<Reward> rewards;
    bool IsChest() const { return rewards.size() > 1; }
};

/// The reward of one plan on one level. Amounts are on the scale of the season's score.
struct Tier {
    int step = 0;
    SeasonPassReward reward;
    SubscriptionType subscriptionType = SubscriptionType::Free;
    int currentProgressionAmount = 0;
    int completionProgressAmount = 0;
    bool isRewardClaimed = false;

    bool IsTierCompleted() const { return currentProgressionAmount == completionProgressAmount; }
    int GetRemainingProgressionAmount() const { return completionProgressAmount - currentProgressionAmount; }
    void Progress(int amount) { currentProgressionAmount += amount; }
    void ClaimReward() { isRewardClaimed |= IsTierCompleted(); }
};

struct SeasonPassModel {
    int id = 0;
    std::string name;
    OwnedPlans subscriptionTypes{SubscriptionType::Free};
    std::vector<Tier> tiers;
    int seasonPassScoreAmount = 0;
    foundation::DateTime seasonPassStartDateTime;
    foundation::DateTime seasonPassFinishDateTime;
    int finalStep = 0;

    void Subscribe(SubscriptionType plan) { subscriptionTypes.insert(plan); }
    bool DoesPlayerSubscribe(SubscriptionType plan) const { return subscriptionTypes.contains(plan); }
    Tier* RetrieveTier(SubscriptionType plan, int tierStep);
    std::vector<Tier*> RetrieveTiersWithAllSubscriptionTypes(int tierStep);
    void Progress(int amount) { seasonPassScoreAmount += amount; }
    bool IsTierRewardClaimable(const Tier& tier) const;
    /// The claimable rewards that wait. Those of the final step are not counted.
    int CountUnclaimedRewards() const;
};

/// Holds the account's current season. Each load replaces the whole model.
class SeasonPassContainer final : public engine::Object, public foundation::Service {
public:
    void Initialize(SeasonPassModel model) { *season_ = std::make_shared<SeasonPassModel>(std::move(model)); }
    /// Null before the first load.
    std::shared_ptr<SeasonPassModel> RetrieveSeasonPass() const { return *season_; }
    bool IsAnySeasonPassActive() const;

private:
    foundation::PerAccount<std::shared_ptr<SeasonPassModel>> season_;
};
using SeasonPassActivationCheckerService = SeasonPassContainer;
using SeasonPassInitializerService = SeasonPassContainer;

/// The registered container's season, and whether it still runs.
std::shared_ptr<SeasonPassModel> CurrentSeason();
bool IsAnySeasonPassActive();

/// Log lines of the season pass.
void WarnSeasonPass(const std::string& line);
void FailSeasonPass(const std::string& line);

}  // namespace seasons

/*
 * Carries out progress, claims and purchases on the loaded season and reports each through its
 * notifier. Progress is purely local, while claims and purchases wait for the server and touch the
 * model only after it agrees. The model is changed before the notifier is raised, so listeners
 * read the new state. The two statistics senders hear of claims and purchases only after they have
 * been constructed, because they subscribe in their constructors.
 */
#include "seasons/pass/model/season_pass_use_cases.h"

#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "inventory/loans/loan_item_initializer.h"
#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"
#include "seasons/pass/loading/season_pass_requests.h"
#include "shop/payment/service/payment_system.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace seasons {

using SeasonPassSubscriptionCatalog::NameOf;

SeasonPassRewardClaimAnalyticsEventSender::SeasonPassRewardClaimAnalyticsEventSender() {
    auto& notifier = SeasonPassRewardClaimNotifierService::Get();
    notifier.NotifySucceedRewardClaim.Add(this, [this](const std::string& season, SubscriptionType plan, int step) {
        // A Paid reward on step 4 of a season named Spring is sent as
        // "Spring:PremiumSubscription:4".
        foundation::Raise(SeasonPassClaimRewardEvent(fmt::format("{}:{}:{}", season, NameOf(plan), step)), this);
    });
}

SeasonPassSubscriptionAnalyticsEventSender::SeasonPassSubscriptionAnalyticsEventSender() {
    auto& notifier = SeasonPassSucceedSubscriptionNotifierService::Get();
    notifier.NotifySucceedSubscription.Add(
        this, [this](const std::string& season, const SeasonPassSubscriptionData& data) {
            foundation::Raise(SeasonPassSubscriptionEvent(season + ":" + NameOf(data.plan)), this);
        });
}

void SeasonPassProgressor::Progress(int amount) {
    const auto season = CurrentSeason();
    if (!season || season->tiers.empty()) throw std::logic_error("there is no season to progress in");
    // Finds the first tier, in stored order, that the score has not passed. A score of 100 still
    // finds a tier completed at 100; if that tier is full it takes 0 and the loop moves on.
    const auto start = std::ranges::find_if(season->tiers, [&](const Tier& tier) {
        return tier.completionProgressAmount >= season->seasonPassScoreAmount;
    });
    const int unclaimedBefore = season->CountUnclaimedRewards();

    int left = amount;
    // With the score past every tier, the last tier's step is used; back() relies on the check for
    // empty tiers above.
    int step = start == season->tiers.end() ? season->tiers.back().step : start->step;
    for (; step <= season->finalStep && left > 0; ++step) {
        int applied = 0;
        // The tiers of all plans on a step advance together, but the score rises once, by what the
        // last of them took, so they need equal amounts. With 50 to add and 20 remaining on this
        // step, 20 is applied and the next step is offered 30. A step without tiers applies 0.
        for (Tier* tier : season->RetrieveTiersWithAllSubscriptionTypes(step)) {
            applied = std::min(tier->GetRemainingProgressionAmount(), left);
            tier->Progress(applied);
        }
        season->Progress(applied);
        left -= applied;
    }
    SeasonPassProgressNotifierService::Get().NotifySucceedProgress.Raise(
        {amount, season->CountUnclaimedRewards() - unclaimedBefore});
}

void CurrencyPlayerAssetRewardAdder::AddRewardIntoPlayerAssets(const CurrencyReward& reward) {
    auto& wallet = ServiceLocator::Find<inventory::WalletDepositorService>();
    const auto& [id, name, amount] = reward.currency;
    if (wallet.RetrieveCurrencyWithReadAccess(name)) return wallet.Deposit(name, amount);
    WarnSeasonPass("the wallet holds no " + name + " yet; the next refresh brings it");
}

void AssetPlayerAssetRewardAdder::AddRewardIntoPlayerAssets(const AssetReward& reward) {
    ServiceLocator::Find<inventory::player_assets::InventoryAssetAdderService>().AddAssetToInventory(reward.asset);
    // Comes after the asset is added, so that the loan code finds it in the inventory.
    ServiceLocator::Find<inventory::LoanItemInitializer>().NotifyInventoryChanged();
}

void PlayerAssetSeasonPassRewardAdder::AddSeasonPassRewardToPlayerAssets(const SeasonPassReward& reward) {
    for (const Reward& content : reward.rewards) {
        if (auto* currency = std::get_if<CurrencyReward>(&content))
            CurrencyPlayerAssetRewardAdder::AddRewardIntoPlayerAssets(*currency);
        else if (auto* asset = std::get_if<AssetReward>(&content))
            AssetPlayerAssetRewardAdder::AddRewardIntoPlayerAssets(*asset);
        else
            foundation::LogInfo("Unknown reward type");
    }
    // Raised once after the whole chest, so listeners need not update for each item in it.
    foundation::Raise(foundation::WalletDataWasUpdated());
}

Task<bool> SeasonPassRewardClaimer::ClaimReward(SubscriptionType plan, int tierStep) {
    // Finished claims go first. Otherwise a failed one would stay under its key and hand out its
    // old result instead of being sent again.
    std::erase_if(claims_, [](const auto& claim) { return claim.second.Done(); });
    const std::pair key{plan, tierStep};
    if (!claims_.contains(key)) claims_.emplace(key, SendClaim(CurrentSeason(), plan, tierStep));
    return claims_.at(key);
}

// The season is held by value, which keeps the model and the tier pointer into it alive during the
// wait, even if a load replaces the current season.
Task<bool> SeasonPassRewardClaimer::SendClaim(std::shared_ptr<SeasonPassModel> season, SubscriptionType plan,
                                              int tierStep) {
    Tier* tier = season ? season->RetrieveTier(plan, tierStep) : nullptr;
    if (!tier) throw std::logic_error("the season has no such reward to claim");
    const auto isClaimed = [](const SeasonPassPlayerStatusDto& own, int reward) {
        return std::ranges::count(own.ClaimedRewards, reward) > 0;
    };
    const auto response =
        co_await net::SendOnce(SeasonPassClaimerRequest(season->id, tier->reward.id),
                               SeasonPassPlayerStatusDataGetterRequest(season->id), tier->reward.id, isClaimed);
    // On another device, or before the game was closed. The next refresh of the wallet brings the reward.
    const bool wasClaimedBefore = response.code == "already_claimed";
    if (!response && !wasClaimedBefore) {
        ui::ToastFailure(response);  // heard of also after scrolling on
        co_return false;
    }

    // The season may have been loaded anew meanwhile.
    const auto current = CurrentSeason();
    // The mark goes to the current model when it is the same season, since a fresh load would
    // otherwise show the reward as unclaimed. The id is compared because another season can have
    // the same plan and step.
    if (Tier* shown = current && current->id == season->id ? current->RetrieveTier(plan, tierStep) : nullptr)
        shown->ClaimReward();
    else
        tier->ClaimReward();
    // In either case the local deposit is skipped, as it would count the reward twice. The tier is
    // still marked and the claim still succeeds.
    const bool isInWallet = wasClaimedBefore || rewards::ToldLateClaim(response);
    if (!isInWallet) {
        PlayerAssetSeasonPassRewardAdder::AddSeasonPassRewardToPlayerAssets(tier->reward);
        shop::payment::RefreshWallet();  // another refresh may have brought it before
    }
    SeasonPassRewardClaimNotifierService::Get().NotifySucceedRewardClaim.Raise(season->name, plan, tierStep);
    co_return true;
}

void SeasonPassSubscriber::Subscribe(SubscriptionType plan) {
    if (plan == SubscriptionType::Free)
        return WarnSeasonPass("cannot subscribe, unknown subscription type " + NameOf(plan));
    // One purchase blocks all plans: a request for Premium while Paid is being bought is dropped,
    // not queued.
    if (!purchase_ || purchase_->Done()) purchase_ = Buy(plan);
}

Task<> SeasonPassSubscriber::Buy(SubscriptionType plan) {
    const bool bought = co_await ServiceLocator::Find<SeasonPassSubscribeRequester>().RequestToSubscribe(plan);
    // Looked up only after the purchase ends, so the plans go to the model that is loaded by then.
    const auto season = CurrentSeason();
    if (!bought || !season) co_return;
    // The server grants the plans below too; without them the offer would sell one that the player has.
    SeasonPassSubscriptionCatalog::GrantTierAndBelow(season->subscriptionTypes, plan);
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Raise(
        season->name, SeasonPassDataGenerator::GenerateSeasonPassSubscriptionData(*season, plan));
}

int SeasonPassPlayerDataSaver::Setup() {
    // An ended season stores 0 even if rewards still wait. The active check also guarantees that
    // CurrentSeason is not null here.
    const int unclaimed = IsAnySeasonPassActive() ? CurrentSeason()->CountUnclaimedRewards() : 0;
    foundation::SetData<foundation::SeasonPassUnclaimedRewardAmount>(unclaimed);
    return unclaimed;
}

}  // namespace seasons

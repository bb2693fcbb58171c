#pragma once
#include "engine/kernel/task.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/state_service.h"
#include "seasons/pass/model/season_pass_data_generator.h"

/// The only code that changes a loaded season.
namespace seasons {

// These tell screens and statistics what the use cases have done.

struct SeasonPassProgressNotifierService final : foundation::StateService<SeasonPassProgressNotifierService> {
    engine::Event<const SeasonPassProgressData&> NotifySucceedProgress;
};
struct SeasonPassRewardClaimNotifierService final : foundation::StateService<SeasonPassRewardClaimNotifierService> {
    /// The season's name, the plan and the step.
    engine::Event<const std::string&, SubscriptionType, int> NotifySucceedRewardClaim;
};
struct SeasonPassSucceedSubscriptionNotifierService final
    : foundation::StateService<SeasonPassSucceedSubscriptionNotifierService> {
    /// The season's name, and what the plan brings.
    engine::Event<const std::string&, const SeasonPassSubscriptionData&> NotifySucceedSubscription;
};

struct SeasonPassClaimRewardEvent : analytics::DesignEvent {
    using DesignEvent::DesignEvent;
};
struct SeasonPassSubscriptionEvent : analytics::DesignEvent {
    using DesignEvent::DesignEvent;
};

struct SeasonPassRewardClaimAnalyticsEventSender final : engine::Object, foundation::Service {
    SeasonPassRewardClaimAnalyticsEventSender();
};
struct SeasonPassSubscriptionAnalyticsEventSender final : engine::Object, foundation::Service {
    SeasonPassSubscriptionAnalyticsEventSender();
};

struct SeasonPassProgressor {
    /// Adds to the score on this device only. Needs a season with tiers.
    static void Progress(int amount);
};

// These put a claimed reward into the local wallet and inventory; the server has granted it already.

struct CurrencyPlayerAssetRewardAdder {
    static void AddRewardIntoPlayerAssets(const CurrencyReward& reward);
};
struct AssetPlayerAssetRewardAdder {
    static void AddRewardIntoPlayerAssets(const AssetReward& reward);
};
struct PlayerAssetSeasonPassRewardAdder {
    /// All that can be read of it.
    static void AddSeasonPassRewardToPlayerAssets(const SeasonPassReward& reward);
};

class SeasonPassRewardClaimer final : public engine::Object, public foundation::Service {
public:
    /// True when the reward is the player's. While a claim is under way, another of the same reward joins it.
    engine::Task<bool> ClaimReward(SubscriptionType plan, int tierStep);

private:
    engine::Task<bool> SendClaim(std::shared_ptr<SeasonPassModel> season, SubscriptionType plan, int tierStep);

    std::map<std::pair<SubscriptionType, int>, engine::Task<bool>> claims_;
};

struct SeasonPassSubscribeRequester : foundation::Service {
    /// True when the plan is the player's, who may have had it before.
    virtual engine::Task<bool> RequestToSubscribe(SubscriptionType plan) = 0;
};

class SeasonPassSubscriber final : public engine::Object, public foundation::Service {
public:
    /// Does nothing while a purchase is under way.
    void Subscribe(SubscriptionType plan);

private:
    engine::Task<> Buy(SubscriptionType plan);

    std::optional<engine::Task<>> purchase_;
};

struct SeasonPassPlayerDataSaver {
    /// Stores the number of unclaimed rewards, for the badge and the reminders, and returns it.
    static int Setup();
};

}  // namespace seasons

#pragma once
#include "seasons/pass/model/season_pass_model.h"

namespace seasons {

/// A reward as screens get it. It is never empty, and only a single reward can be unparsable.
struct SeasonPassRewardData {
    std::vector<Reward> rewards;
    bool isChest = false;
};

struct TierData {
    int step = 0;
    SeasonPassRewardData reward;
    SubscriptionType subscriptionType = SubscriptionType::Free;
    int startProgressAmount = 0;  // the score that completes the level before
    int completionProgressAmount = 0;
    bool isTierCompleted = false;
    bool isRewardClaimed = false;
};

/// What the main page shows.
struct SeasonPassMainData {
    foundation::DateTime finishDateTime;
    OwnedPlans subscriptionTypes;
    std::vector<TierData> tiers;  // by step
    int seasonPassScoreAmount = 0;
};

/// What a plan brings.
struct SeasonPassSubscriptionData {
    SubscriptionType plan = SubscriptionType::Paid;
    std::optional<SeasonPassRewardData> specialSubscriptionReward;  // that of step 0
    foundation::DateTime subscriptionFinishDate;
    std::vector<SeasonPassRewardData> rewardsAfterSubscription;  // the currencies added up, then the assets
};

struct SeasonPassProgressData {
    int newDeltaProgressAmount = 0;
    int newDeltaUnclaimedRewardsAmount = 0;
};

struct SeasonPassRewardAdapter {
    /// A chest keeps what can be read; a reward with nothing left becomes a placeholder.
    static SeasonPassRewardData ConvertSeasonPassReward(const SeasonPassReward& reward);
};

/// Makes the copies of the model that screens read.
struct SeasonPassDataGenerator {
    static std::vector<TierData> GenerateTiersData(const SeasonPassModel& model);
    static SeasonPassMainData GenerateSeasonPassMainData(const SeasonPassModel& model);
    static SeasonPassSubscriptionData GenerateSeasonPassSubscriptionData(const SeasonPassModel& model,
                                                                         SubscriptionType plan);
};

}  // namespace seasons

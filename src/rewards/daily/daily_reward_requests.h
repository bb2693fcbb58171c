#pragma once
#include "foundation/application/load_outcome.h"
#include "rewards/daily/daily_reward_model.h"

namespace rewards::daily {

struct DailyRewardItemDto {
    int Amount = 0, CurrencyId = 0, CurrencyType = 0, ImageId = 0;
    std::string CurrencyName;
    FIELDS(kLenient, (Amount, "amount"), (CurrencyId, "currency.id"), (CurrencyType, "currency.type"),
           (CurrencyName, "currency.name"), (ImageId, "currency.image.id"))
};

struct PackageDto {
    int Step = 0;
    std::string Name;
    std::vector<DailyRewardItemDto> Items;
    FIELDS((Step, "step"), (Name, "reward_package.name"), (Items, "reward_package.items"))
};

/// One track, as the server sends it and the device keeps it.
struct DailyRewardDto {
    int LastStep = 0, SetId = 0, NumberOfSteps = 0;
    std::optional<std::int64_t> LastStepUpdateTime;
    std::vector<PackageDto> Packages;
    std::string Type;
    FIELDS(kSnakeCase, kLenient, LastStep, LastStepUpdateTime, (SetId, "daily_reward_set.id"),
           (Packages, "daily_reward_set.packages"), (NumberOfSteps, "daily_reward_definition.number_of_steps"),
           (Type, "daily_reward_definition.type"))
};
using DailyRewardList = std::vector<DailyRewardDto>;

struct DailyRewardAdapter {
    /// Leaves out the tracks and items of kinds that it doesn't know.
    static std::vector<DailyReward> MapDailyRewards(const DailyRewardList& records);
    static std::optional<std::int64_t> LastClaimTime(const DailyRewardList& records);
};

/// Whether a stored time, in Unix seconds, lies in the server's present UTC day.
bool IsToday(const std::string& storedTime);

/// Fetches the tracks into the DailyRewardContainer, and keeps a copy on the device.
class DailyRewardDataGetterRequestService final : public engine::Object, public foundation::Service {
public:
    DailyRewardDataGetterRequestService();
    /// False: the request failed, and the tracks stay.
    engine::Task<foundation::LoadOutcome> SendDailyRewardDataGetterRequest() { return *(*latest_ = Fetch()); }
    /// Makes sure that the tracks are today's, since a missed day ends a streak. Falls back on the device's copy.
    engine::Task<> LoadForToday();
    void Store(const DailyRewardList& records);

private:
    engine::Task<foundation::LoadOutcome> Fetch();
    void LoadCachedCopy();

    foundation::PerAccount<std::optional<engine::Task<foundation::LoadOutcome>>> latest_;
    foundation::PerAccount<std::string> storedAt_;
};

struct DailyRewardClaim {
    enum class Outcome { Claimed, AlreadyClaimed, Failed };
    Outcome outcome = Outcome::Claimed;
    std::vector<RewardItem> items;  // the milestone's, then the streak's
    bool isTold = false;            // the player no longer waited, and a toast has told the outcome
};

/// Claims today's packages of both tracks with one request. Nothing changes before the server has agreed.
class DailyRewardClaimer final : public engine::Object, public foundation::Service {
public:
    engine::Task<DailyRewardClaim> ClaimRewardPackages();
};

}  // namespace rewards::daily

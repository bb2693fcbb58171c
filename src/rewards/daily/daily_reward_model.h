#pragma once
#include "foundation/application/account_lifetime.h"
#include "rewards/daily/reward_items.h"

namespace rewards::daily {

/// A streak has a package on each of its few days; the milestones are a long count with packages on some days.
enum class DailyRewardType { Streak = 1, Milestone = 2 };

struct DailyRewardPackage {
    std::string name;
    std::vector<RewardItem> rewardItems;
    bool isClaimed = false;
    int claimableDayNumber = 0;
};

/// One track.
struct DailyReward {
    DailyRewardType type = DailyRewardType::Streak;
    int rewardsSetId = 0;
    std::vector<DailyRewardPackage> rewardPackages;
    int currentLevel = 0;  // the day that is claimed next
    int finalLevel = 0;

    /// The first package of that day, or null.
    const DailyRewardPackage* GetRewardPackage(int level) const;
    bool CanClaimReward(int level) const { return level == currentLevel && GetRewardPackage(level); }
    bool Claim(int level);
    bool DoesNextLevelHaveReward() const {
        return type == DailyRewardType::Streak || GetRewardPackage(currentLevel + 1);
    }
    void Reset() { currentLevel = 0; }

    /// How full the milestones' bar is. Each package has an equal share, whatever its gap in days.
    double FillAmount() const;
    /// Which of so many pictures, from the smallest pile up, suits an amount among this track's coins and gems.
    int PictureIndexOf(int amount, int pictures) const;
};

/// The player's tracks, as of the server's last list.
class DailyRewardContainer final : public engine::Object, public foundation::Service {
public:
    void InitializeDailyRewards(std::vector<DailyReward> tracks) {
        *tracks_ = std::move(tracks);
        Changed.Raise();
    }
    engine::Event<> Changed;
    /// The first track of that type, or null.
    DailyReward* GetDailyReward(DailyRewardType type);

private:
    foundation::PerAccount<std::vector<DailyReward>> tracks_;
};
using DailyRewardInitializerService = DailyRewardContainer;
using DailyRewardRetrieverService = DailyRewardContainer;

}  // namespace rewards::daily

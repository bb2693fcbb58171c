#include "rewards/daily/daily_reward_model.h"

namespace rewards::daily {

const DailyRewardPackage* DailyReward::GetRewardPackage(int level) const {
    const auto found = std::ranges::find(rewardPackages, level, &DailyRewardPackage::claimableDayNumber);
    return found == rewardPackages.end() ? nullptr : &*found;
}

bool DailyReward::Claim(int level) {
    if (!CanClaimReward(level)) return false;
    std::ranges::find(rewardPackages, level, &DailyRewardPackage::claimableDayNumber)->isClaimed = true;
    return true;
}

double DailyReward::FillAmount() const {
    if (currentLevel <= 0 || rewardPackages.empty()) return 0;
    if (currentLevel >= rewardPackages.back().claimableDayNumber) return 1;
    int from = 0;
    for (std::size_t index = 0; index < rewardPackages.size(); ++index) {
        const int to = rewardPackages[index].claimableDayNumber;
        if (from < currentLevel && currentLevel <= to)
            return (double(index) + double(currentLevel - from) / (to - from)) / double(rewardPackages.size());
        from = to;
    }
    return 0;
}

int DailyReward::PictureIndexOf(int amount, int pictures) const {
    double least = amount;
    double most = amount;
    for (auto& package : rewardPackages)
        for (auto& item : package.rewardItems)
            if (auto* currency = std::get_if<RewardCurrencyItemImplementation>(&item)) {
                least = std::min<double>(least, currency->amount);
                most = std::max<double>(most, currency->amount);
            }
    if (least == most) return 0;
    return std::min(int((amount - least) * pictures / (most - least)), pictures - 1);
}

DailyReward* DailyRewardContainer::GetDailyReward(DailyRewardType type) {
    const auto found = std::ranges::find(*tracks_, type, &DailyReward::type);
    return found == tracks_->end() ? nullptr : &*found;
}

}  // namespace rewards::daily

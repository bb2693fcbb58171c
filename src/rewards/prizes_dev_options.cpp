/*
 * Adds developer menu entries that open the reward popups without having to earn anything. The
 * daily reward popup gets invented tracks and the wheel prize fixed values, while the package
 * entry works on the account's real packages from the server.
 */
#include "foundation/devtools/dev_options.h"
#include "foundation/util/utility.h"
#include "rewards/daily/popup_daily_reward.h"
#include "rewards/packages/popup_claim_package.h"
#include "rewards/wheel/popup_lucky_wheel_presenter.h"

using namespace foundation;

namespace rewards {
namespace {

// Builds one reward for each day from 1 to finalLevel, with the first three days claimed. The
// Streak track, at level 4 of 7, thus has days 1 to 3 behind it.
daily::DailyReward MockTrack(daily::DailyRewardType type, int currentLevel, int finalLevel) {
    using namespace daily;
    constexpr int kClaimedDays = 3;
    DailyReward track{.type = type, .rewardsSetId = int(type), .currentLevel = currentLevel, .finalLevel = finalLevel};
    for (int day = 1; day <= finalLevel; ++day) {
        // Drawn once a day, so that the name and the type of the item agree.
        const bool isCoin = Utility::GetRandomBool(0.5);
        const RewardCurrencyItemImplementation item{
            .id = 1000 + day,
            .name = isCoin ? "coin" : "Gem",
            .amount = 10 * int(1 + Utility::GetRandomIndex(99)),
            .type = isCoin ? RewardItemType::CoinReward : RewardItemType::GemReward};
        track.rewardPackages.push_back({"package_01", {item}, day <= kClaimedDays, day});
    }
    return track;
}

/// The next fetch brings the server's tracks back.
void OpenMockDailyReward() {
    using enum daily::DailyRewardType;
    ServiceLocator::Find<daily::DailyRewardContainer>().InitializeDailyRewards(
        {MockTrack(Streak, 4, 7), MockTrack(Milestone, int(1 + Utility::GetRandomIndex(29)), 30)});
    Popups().OpenPopup<daily::Popup_DailyReward>();
}

engine::Task<> ClaimRewardPackages() {
    auto& claimer = ServiceLocator::Find<PackageClaimerService>();
    // The result can be ignored, because a failed fetch leaves the list empty and then no popup
    // opens.
    co_await claimer.GetRewardPackages();
    auto packages = claimer.GetAllUnclaimedPackages();
    if (!packages.empty()) Popups().OpenPopup<Popup_ClaimPackage>()->Setup(std::move(packages));
}

const devtools::DevelopmentOptionsDefinition kPrizeOptions{
    "Features.Rewards.PrizesDevOptions",
    {{"Rewards", "Open Mock Daily Reward", OpenMockDailyReward},
     {"Rewards", "Claim Reward Packages", [] { ClaimRewardPackages().Forget(); }},
     {"Rewards", "Open Wheel Prize",
      [] { Popups().OpenPopup<Popup_ClaimLuckyWheelReward>()->Setup("coin", 250, {}); }}}};

}  // namespace
}  // namespace rewards

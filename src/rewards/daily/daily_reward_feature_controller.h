#pragma once
#include "rewards/daily/daily_reward_requests.h"

namespace rewards::daily {

/// Offers the daily reward whenever the home page loads, until the day's is claimed.
class DailyRewardFeatureController final : public engine::Object, public foundation::Service {
public:
    static void Install();
    DailyRewardFeatureController();

    bool IsDailyRewardEnabled() const;
    /// Claims, and tells the player what came of it. False when it may be tried again.
    engine::Task<bool> Claim(engine::Callback<void()> closePopup);

private:
    engine::Task<> CheckOffer();
    bool CanOffer() const;

    std::optional<engine::Task<DailyRewardClaim>> claim_;
};

}  // namespace rewards::daily

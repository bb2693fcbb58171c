#pragma once
#include "rewards/daily/daily_reward_requests.h"

namespace rewards::daily {

/// Offers the daily reward whenever the home page loads, until the day's is claimed; and once when a new day begins
/// there.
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
    foundation::PerAccount<std::string> offeredAt_;  // Unix seconds; empty when today's is to be offered again
};

}  // namespace rewards::daily

#pragma once
#include "seasons/pass/model/season_pass_use_cases.h"

namespace seasons {

/// Tells the player that the plan is theirs. An upgrade gives the same ticket as a purchase from nothing, whose name it
/// goes by.
void TellOfTicket(SubscriptionType plan);

/// Sells a plan's package through the shop's payment flow, behind the loading overlay.
class SubscribeRequesterImplementation final : public engine::Object, public SeasonPassSubscribeRequester {
public:
    engine::Task<bool> RequestToSubscribe(SubscriptionType plan) override;
};

}  // namespace seasons

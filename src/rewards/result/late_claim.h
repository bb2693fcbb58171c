#pragma once
#include "rewards/result/wallet_refresh.h"
#include "ui/toasts/late_outcome.h"

namespace rewards {

/// For a claim that net::SendOnce has sent. True when the player no longer waits for it: then a toast has told the
/// outcome, the counters follow, and nothing else may open.
inline bool ToldLateClaim(const net::RawReply& claim) {
    if (!claim.isLate) return false;
    RefreshWalletAndHud().Forget();
    ui::ToastLateOutcome(engine::Texts::Get("prizes.claiming"), claim.success);
    return true;
}

}  // namespace rewards

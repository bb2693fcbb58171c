#pragma once
#include "engine/device/texts.h"
#include "net/http/main_server_request.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/toasts/toasts.h"

namespace rewards {

/// For a claim that net::SendOnce has sent. True when the player no longer waits for it: then a toast has told the
/// outcome, the counters follow, and nothing else may open.
inline bool ToldLateClaim(const net::RawReply& claim) {
    if (!claim.isLate) return false;
    RefreshWalletAndHud().Forget();
    ui::Toast(engine::Texts::Get(claim.success ? "prizes.claim.granted" : "prizes.claim.failed"));
    return true;
}

}  // namespace rewards

#pragma once
#include <set>

#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"
#include "net/http/refusal.h"

namespace rewards {

/// What the player has done for a prize, such as watching a video, counts until a claim of the prize is answered. So a
/// claim that fails costs no second video:
///
///     if (!earned.Has("video")) { co_await ShowVideo(); earned.Add("video"); }
///     const auto reply = co_await ClaimRequest().Send();
///     earned.Settle("video", reply);
struct EarnedClaims final : foundation::StateService<EarnedClaims> {
    static constexpr const char* kShopVideo = "shop video";
    static constexpr const char* kWheelVideo = "wheel video";

    bool Has(const std::string& prize) const { return prizes_->contains(prize); }
    void Add(const std::string& prize) { prizes_->insert(prize); }
    void Settle(const std::string& prize, const net::RawReply& claim) {
        if (claim.success || net::IsReasonedRefusal(claim)) prizes_->erase(prize);
    }

private:
    foundation::PerAccount<std::set<std::string>> prizes_;
};

}  // namespace rewards

/*
 * Decides from numbers in the device's preferences whether a rating popup is due.
 * MustShowRatePopupForWins records the wins it is given, but the prompted milestone moves only
 * through TagMilestonePrompted. A caller that shows the popup must therefore tag it, or the next
 * win would prompt again.
 */
#include "matchside/opinion/rate_app_handler.h"

#include "engine/device/store.h"
#include "foundation/application/account_lifetime.h"

using engine::Preferences;

namespace matchside {
namespace {

constexpr int kWinMilestones[] = {1, 3, 7, 15, 30};
constexpr auto kHasRatedKey = "has_rated_before";
constexpr auto kLastPromptedMilestoneKey = "rate_app_last_prompted_milestone";
constexpr auto kLastSeenTotalWinsKey = "rate_app_last_seen_total_wins";

bool HasRated() { return Preferences::Int(kHasRatedKey) == 1; }

bool IsNewMilestone(int totalWins) {
    return Preferences::Int(kLastPromptedMilestoneKey) < RateAppHandler::GetReachedMilestone(totalWins);
}

}  // namespace

RateAppHandler::RateAppHandler() {
    // Only the seen wins go; the rating flag and the prompted milestone outlast the account.
    foundation::WhenAccountEnds({this, [] { Preferences::Remove(kLastSeenTotalWinsKey); }});
}

bool RateAppHandler::MustShowRatePopupForWins(int totalWins) {
    // The default of -1 lies below 0 wins, so a first call always counts as growth.
    const auto lastSeen = Preferences::Int(kLastSeenTotalWinsKey, -1);
    Preferences::Set(kLastSeenTotalWinsKey, totalWins);
    return !HasRated() && lastSeen < totalWins && IsNewMilestone(totalWins);
}

int RateAppHandler::GetReachedMilestone(int totalWins) {
    int reached = 0;
    // Relies on the milestones being in ascending order, as the last match stays: 8 wins pass 1, 3
    // and 7 and give 7.
    for (int milestone : kWinMilestones)
        if (milestone <= totalWins) reached = milestone;
    return reached;
}

void RateAppHandler::TagMilestonePrompted(int totalWins) {
    // The check keeps a smaller total, as of another account, from lowering the stored milestone.
    if (IsNewMilestone(totalWins)) Preferences::Set(kLastPromptedMilestoneKey, GetReachedMilestone(totalWins));
}

bool RateAppHandler::MustShowRatePopup() const { return mustShowRatePopup_ && !HasRated(); }

void RateAppHandler::TagThatRateWasShown(bool mustNeverShowAgain) {
    if (mustNeverShowAgain) Preferences::Set(kHasRatedKey, 1);
}

}  // namespace matchside

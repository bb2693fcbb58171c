#pragma once
#include "foundation/services/service_locator.h"

namespace matchside {

/// Decides when to ask for a rating in the store: once at each milestone of wins, until the player rates or declines
/// for good. It keeps that on the device.
class RateAppHandler final : public engine::Object, public foundation::Service {
public:
    RateAppHandler();
    /// True only when the wins have grown since the last call. At the first call after a sign-in, those that the
    /// account came with count as new.
    bool MustShowRatePopupForWins(int totalWins);
    /// 0 before the first.
    static int GetReachedMilestone(int totalWins);
    void TagMilestonePrompted(int totalWins);

    void TagToShowRatePopup() { mustShowRatePopup_ = true; }  // at the end of a hosted match
    bool MustShowRatePopup() const;
    void TagThatRateWasShown(bool mustNeverShowAgain);

private:
    bool mustShowRatePopup_ = false;
};

}  // namespace matchside

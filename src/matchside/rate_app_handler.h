#pragma once
#include "foundation/services/service_locator.h"

/// A stand-in until the feature is built: the least that lets the start-up pass.
namespace matchside {

struct RateAppHandler : engine::Object, foundation::Service {
    bool MustShowRatePopupForWins(int) { return false; }
    void TagMilestonePrompted(int) {}
};

}  // namespace matchside

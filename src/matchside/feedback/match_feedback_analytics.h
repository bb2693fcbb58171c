#pragma once
#include "foundation/analytics/analytics_services.h"

namespace matchside {

struct MatchFeedbackAnalytics {
    static void Shown() { analytics::SendDesignEvent("MatchFeedback:Shown"); }
    static void Rated(int stars) { analytics::SendDesignEvent("MatchFeedback:Rated:" + std::to_string(stars)); }
    static void Submitted() { analytics::SendDesignEvent("MatchFeedback:Submitted"); }
    static void Closed() { analytics::SendDesignEvent("MatchFeedback:Closed"); }
};

}  // namespace matchside

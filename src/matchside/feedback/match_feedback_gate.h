#pragma once
#include "foundation/services/state_service.h"
#include "matchside/feedback/match_feedback_config.h"

namespace matchside {

/// Counters in the device's preferences. Their day changes at midnight in Tehran.
struct MatchFeedbackDailyLimits {
    static std::string Today();  // "2026-03-21"
    static int ShownToday();
    static void CountShown();
    static bool SubmitLimitReachedToday();
    static void MarkSubmitLimitReached();
    static void Reset();
};

struct MatchFeedbackGate {
    /// The configuration if the stars may be offered now, otherwise null.
    static const MatchFeedbackConfig* ConfigToShow(const std::optional<MatchFeedbackConfig>& config);
    /// Who comes back to a result has told what they think of that match.
    static void NoteSubmitted(const std::string& matchUuid);
    static bool IsSubmitted(const std::string& matchUuid);
};

/// Decides which rows of stars get a pointing hand: the first, and then every Nth.
struct MatchFeedbackHandHint final : foundation::StateService<MatchFeedbackHandHint> {
    int EveryN = 3;  // below 1: never
    bool ConsumeAndCheck();
    static void Reset();
};

}  // namespace matchside

#include "matchside/feedback/match_feedback_gate.h"

#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "foundation/util/date_time.h"

using engine::Preferences;

namespace matchside {

constexpr auto kShownDayKey = "MatchFeedback.ShownDay", kShownCountKey = "MatchFeedback.ShownCount";
constexpr auto kSubmitLimitDayKey = "MatchFeedback.SubmitLimitDay";
constexpr auto kSubmittedMatchKey = "MatchFeedback.SubmittedMatch";
constexpr auto kHandHintKey = "MatchFeedback.HandHintRowCount";
constexpr std::chrono::minutes kFeedbackDayOffset{210};

std::string MatchFeedbackDailyLimits::Today() {
    const foundation::DateTime now{foundation::TimeSpan(engine::UnixMillis())};
    const std::string time = foundation::FormatDateTime(now + kFeedbackDayOffset);
    return time.substr(0, time.find('T'));
}

int MatchFeedbackDailyLimits::ShownToday() {
    return Preferences::Text(kShownDayKey) == Today() ? int(Preferences::Int(kShownCountKey)) : 0;
}

void MatchFeedbackDailyLimits::CountShown() {
    Preferences::Set(kShownCountKey, ShownToday() + 1);
    Preferences::Set(kShownDayKey, Today());
}

bool MatchFeedbackDailyLimits::SubmitLimitReachedToday() { return Preferences::Text(kSubmitLimitDayKey) == Today(); }

void MatchFeedbackDailyLimits::MarkSubmitLimitReached() { Preferences::Set(kSubmitLimitDayKey, Today()); }

void MatchFeedbackDailyLimits::Reset() {
    for (auto key : {kShownDayKey, kShownCountKey, kSubmitLimitDayKey})
        Preferences::Remove(key);
}

const MatchFeedbackConfig* MatchFeedbackGate::ConfigToShow(const std::optional<MatchFeedbackConfig>& config) {
    if (!config || !config->IsEnabled || !config->HasAnyOption()) return nullptr;
    if (!std::ranges::count(config->EligibleStatuses, MatchFeedbackConfig::FinishedStatus)) return nullptr;
    if (MatchFeedbackDailyLimits::SubmitLimitReachedToday()) return nullptr;
    return MatchFeedbackDailyLimits::ShownToday() < config->DailyAutoShowLimit ? &*config : nullptr;
}

void MatchFeedbackGate::NoteSubmitted(const std::string& matchUuid) { Preferences::Set(kSubmittedMatchKey, matchUuid); }

bool MatchFeedbackGate::IsSubmitted(const std::string& matchUuid) {
    return Preferences::Text(kSubmittedMatchKey) == matchUuid;
}

bool MatchFeedbackHandHint::ConsumeAndCheck() {
    const std::int64_t rows = Preferences::Int(kHandHintKey);
    Preferences::Set(kHandHintKey, rows + 1);
    return EveryN >= 1 && rows % EveryN == 0;
}

void MatchFeedbackHandHint::Reset() { Preferences::Remove(kHandHintKey); }

}  // namespace matchside

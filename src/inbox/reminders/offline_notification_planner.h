#pragma once
#include <map>
#include <set>

#include "foundation/util/date_time.h"

// Pure rules. Times are UTC on the server's clock; days and hours of the day are Iran's.
namespace inbox {

using foundation::DateTime;
using IranDay = std::chrono::sys_days;

enum class QuietHoursPolicy { ShiftToMorning, Drop, Ignore };

struct NotificationCandidate {
    std::string Title, Message;
    DateTime FireTimeUtc;
    int Priority = 0;  // the smaller one wins a contested day
    QuietHoursPolicy QuietHours = QuietHoursPolicy::ShiftToMorning;
    bool MovesToNextFreeDay = false;
    std::optional<DateTime> ExpiresAtUtc;
    bool CountsTowardDailyLimit = true;
    std::string TapData;

    /// For the log.
    std::string ToString() const;
};

struct PlannedNotification {
    std::string Title, Message;
    DateTime FireTimeUtc;
    int Priority = 0;
    bool CountsTowardDailyLimit = true;
    std::string TapData;

    std::string ToString() const;
};

using Candidates = std::vector<NotificationCandidate>;

namespace OfflineNotificationPlanner {

inline constexpr std::chrono::minutes IranOffset{210};

/// What is to be scheduled, by fire time: nothing at night, and one daily-limited reminder a day.
std::vector<PlannedNotification> Plan(const Candidates& candidates, DateTime nowUtc, std::set<IranDay> usedDays = {});
/// Nothing for a reminder that is dropped.
std::optional<DateTime> TryFitQuietHours(QuietHoursPolicy policy, DateTime fireTimeUtc);
bool IsStillDue(const NotificationCandidate& candidate, DateTime fireTimeUtc, DateTime nowUtc);
bool IsInQuietHours(DateTime utc);
IranDay IranDate(DateTime utc);
double IranHour(DateTime utc);
DateTime IranTimeToUtc(IranDay iranDate, double hour);

}  // namespace OfflineNotificationPlanner

namespace NotificationRules {

inline constexpr std::array ComeBackDays{1, 3, 7, 30};
inline constexpr std::array SeasonEndDaysBefore{2, 1};
inline constexpr std::array ClanTagDaysBefore{3, 1};
inline constexpr std::chrono::hours OfferLead{2};
inline constexpr std::chrono::days BorrowedItemLead{1};

struct StreakWarning {
    DateTime fireTime, deadline;
};

DateTime DailyRewardReady(DateTime nowUtc, std::optional<DateTime> lastClaimUtc, std::optional<double> usualIranHour);
/// Nothing when the streak is lost already.
std::optional<StreakWarning> StreakAtRisk(DateTime lastClaimUtc, DateTime nowUtc);
inline bool IsPastHalfSeason(int reachedLevels, int finalLevel) {
    return finalLevel > 0 && finalLevel < 2 * reachedLevels;
}

}  // namespace NotificationRules

namespace NotificationText {

using Values = std::map<std::string, std::string>;  // by the names of the text's placeholders
std::string PersianNumber(std::int64_t number);

}  // namespace NotificationText

namespace UsualPlayHour {

/// The circular mean, so that 23 and 1 give midnight. Nothing when the hours are too scattered.
std::optional<double> Estimate(const std::vector<double>& sessionHours);
/// Keeps the last fourteen.
std::vector<double> Add(std::vector<double> sessionHours, double hour);

}  // namespace UsualPlayHour

}  // namespace inbox

/*
 * Turns reminder candidates into a dated plan, using only its arguments. Each candidate is first
 * fitted to the quiet hours and checked against its expiry. The daily-limited ones then compete
 * for free Iranian days by priority, and the result is sorted by fire time. Further rules time the
 * daily reward and the streak warning, and estimate the hour at which the player usually plays.
 */
#include "inbox/reminders/offline_notification_planner.h"

#include <numbers>

#include "engine/kernel/enums.h"
#include "engine/kernel/utf8.h"

namespace inbox {

using std::chrono::days;
using std::chrono::floor;

namespace {

/// "p3 2026-03-21 05:00Z"
std::string DescribeReminder(int priority, DateTime fireTimeUtc) {
    constexpr std::size_t kUpToMinutes = std::string_view("2026-03-21T05:00").size();
    std::string time = foundation::FormatDateTime(fireTimeUtc).substr(0, kUpToMinutes);
    std::ranges::replace(time, 'T', ' ');
    return fmt::format("p{} {}Z", priority, time);
}

}  // namespace

std::string NotificationCandidate::ToString() const {
    return "[" + DescribeReminder(Priority, FireTimeUtc) + " " + engine::EnumName(QuietHours) +
           (MovesToNextFreeDay ? " movable" : "") + "] " + Message;
}

std::string PlannedNotification::ToString() const {
    return "[" + DescribeReminder(Priority, FireTimeUtc) + "] " + Message;
}

namespace OfflineNotificationPlanner {
namespace {

using Hours = std::chrono::duration<double, std::chrono::hours::period>;
constexpr double kQuietFromHour = 1, kQuietUntilHour = 8, kMorningHour = 10;
constexpr days kHorizon{60};

PlannedNotification Planned(const NotificationCandidate& from, DateTime fireTimeUtc) {
    return {from.Title, from.Message, fireTimeUtc, from.Priority, from.CountsTowardDailyLimit, from.TapData};
}

// Moves a day at a time and keeps the hour, so the quiet-hours fit still holds. A reminder that
// may not move is dropped when its day is taken. Planned on 1 March, a moved one can reach 30
// April at the latest.
std::optional<DateTime> FindFreeTime(const NotificationCandidate& candidate, DateTime nowUtc,
                                     const std::set<IranDay>& taken) {
    DateTime time = candidate.FireTimeUtc;
    while (taken.contains(IranDate(time))) {
        time += days(1);
        if (!candidate.MovesToNextFreeDay || IranDate(time) > IranDate(nowUtc) + kHorizon) return std::nullopt;
    }
    return IsStillDue(candidate, time, nowUtc) ? std::optional(time) : std::nullopt;
}

}  // namespace

std::vector<PlannedNotification> Plan(const Candidates& candidates, DateTime nowUtc, std::set<IranDay> usedDays) {
    std::vector<PlannedNotification> plan;
    Candidates limited;
    for (NotificationCandidate candidate : candidates) {
        // Whether it is due is tested after the fit: a reminder for 07:00 that expires at 09:00
        // shifts to 10:00 and is dropped.
        const auto fitted = TryFitQuietHours(candidate.QuietHours, candidate.FireTimeUtc);
        if (!fitted || !IsStillDue(candidate, *fitted, nowUtc)) continue;
        candidate.FireTimeUtc = *fitted;
        if (candidate.CountsTowardDailyLimit)
            limited.push_back(std::move(candidate));
        else
            plan.push_back(Planned(candidate, *fitted));
    }
    // Priority is compared before time, so on one day a priority 2 at 18:00 beats a priority 3 at
    // 09:00. Equal pairs keep their input order.
    std::ranges::stable_sort(limited, {}, [](auto& one) { return std::pair(one.Priority, one.FireTimeUtc); });
    for (auto& candidate : limited) {
        const auto time = FindFreeTime(candidate, nowUtc, usedDays);
        if (!time) continue;
        usedDays.insert(IranDate(*time));
        plan.push_back(Planned(candidate, *time));
    }
    std::ranges::stable_sort(plan, {}, &PlannedNotification::FireTimeUtc);
    return plan;
}

std::optional<DateTime> TryFitQuietHours(QuietHoursPolicy policy, DateTime fireTimeUtc) {
    if (policy == QuietHoursPolicy::Ignore || !IsInQuietHours(fireTimeUtc)) return fireTimeUtc;
    if (policy == QuietHoursPolicy::Drop) return std::nullopt;
    // The quiet hours lie after midnight, so the morning is on the same Iranian date. 22:30Z on 21
    // March is 02:00 on the 22nd there and becomes 06:30Z on the 22nd.
    return IranTimeToUtc(IranDate(fireTimeUtc), kMorningHour);
}

bool IsStillDue(const NotificationCandidate& candidate, DateTime fireTimeUtc, DateTime nowUtc) {
    return fireTimeUtc > nowUtc && (!candidate.ExpiresAtUtc || fireTimeUtc < *candidate.ExpiresAtUtc);
}

bool IsInQuietHours(DateTime utc) { return IranHour(utc) >= kQuietFromHour && IranHour(utc) < kQuietUntilHour; }

IranDay IranDate(DateTime utc) { return floor<days>(utc + IranOffset); }

double IranHour(DateTime utc) { return Hours(utc + IranOffset - IranDate(utc)).count(); }

DateTime IranTimeToUtc(IranDay iranDate, double hour) {
    return iranDate + std::chrono::round<foundation::TimeSpan>(Hours(hour)) - IranOffset;
}

}  // namespace OfflineNotificationPlanner

DateTime NotificationRules::DailyRewardReady(DateTime nowUtc, std::optional<DateTime> lastClaimUtc,
                                             std::optional<double> usualIranHour) {
    using namespace OfflineNotificationPlanner;
    constexpr double kNoon = 12;
    DateTime time = IranTimeToUtc(IranDate(nowUtc) + days(1), usualIranHour.value_or(kNoon));
    if (!lastClaimUtc) return time;
    const DateTime earliest = floor<days>(*lastClaimUtc) + days(1);
    // A small usual hour can fall on the UTC day of the last claim. Claimed and planned on 21
    // March at 09:00Z with a usual hour of 2, the time is 22:30Z that day, so it moves to 22:30Z
    // on the 22nd.
    return time < earliest ? time + std::chrono::ceil<days>(earliest - time) : time;
}

std::optional<NotificationRules::StreakWarning> NotificationRules::StreakAtRisk(DateTime lastClaimUtc,
                                                                                DateTime nowUtc) {
    constexpr double kEveningHour = 20;
    const auto nextClaimDay = floor<days>(lastClaimUtc) + days(1);
    const DateTime deadline = nextClaimDay + days(1);
    // Claim days are UTC days. After a claim on 21 March the streak lasts until 00:00Z on the
    // 23rd, and the warning falls on the 22nd at 16:30Z. Between those two times it is still
    // returned, and the planner drops it.
    if (nowUtc >= deadline) return std::nullopt;
    return StreakWarning{OfflineNotificationPlanner::IranTimeToUtc(nextClaimDay, kEveningHour), deadline};
}

std::string NotificationText::PersianNumber(std::int64_t number) {
    return engine::utf8::PersianDigits(std::to_string(number));
}

std::optional<double> UsualPlayHour::Estimate(const std::vector<double>& sessionHours) {
    constexpr double kHoursADay = 24, kRadiansPerHour = 2 * std::numbers::pi / kHoursADay, kLeastAgreement = 0.2;
    double sines = 0, cosines = 0;
    for (const double hour : sessionHours) {
        sines += std::sin(hour * kRadiansPerHour);
        cosines += std::cos(hour * kRadiansPerHour);
    }
    // Each hour is a unit vector on a 24-hour circle, so the sum is as long as the count when all
    // agree and near zero for 6 and 18. The test for empty is needed because 0 < 0 is false and
    // would let an empty list through as hour 0.
    if (sessionHours.empty() || std::hypot(sines, cosines) < kLeastAgreement * double(sessionHours.size()))
        return std::nullopt;
    // atan2 gives -12 to 12 hours. For 22 and 23 that is -1.5, which becomes 22.5.
    return std::fmod(std::atan2(sines, cosines) / kRadiansPerHour + kHoursADay, kHoursADay);
}

std::vector<double> UsualPlayHour::Add(std::vector<double> sessionHours, double hour) {
    constexpr std::size_t kKeptSessions = 14;
    sessionHours.push_back(hour);
    if (sessionHours.size() > kKeptSessions)
        sessionHours.erase(sessionHours.begin(), sessionHours.end() - kKeptSessions);
    return sessionHours;
}

}  // namespace inbox

/*
 * Collects reminder candidates, has them planned and puts the plan on the device in place of the
 * earlier one. Features either push candidates under a key, which plans again at once, or register
 * a source that is asked when the game pauses. On a return to the front the play session is
 * recorded and the device's reminders are cancelled. Planning runs on server time, and only the
 * last step converts to the device's clock.
 */
#include "inbox/reminders/offline_notification_handler.h"

#include "engine/app/app.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/reminders_switch.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inbox/reminders/mobile_offline_notification.h"
#include "inbox/reminders/offline_notification_sources.h"

namespace inbox {

using engine::Preferences;
using foundation::TimeSpan;
using foundation::Utility::GetDateTimeUtc;
namespace RemindersSwitch = foundation::RemindersSwitch;

namespace {

constexpr auto kScheduledTimesKey = "offline_notif_scheduled_v2";
constexpr auto kUsedDaysKey = "offline_notif_used_days_v2";

// Both arrays are read by the same index, so they must stay equally long and in the same order.
// Planned on 1 March at 18:00, the reminders fall on 2, 4, 8 and 31 March at 18:00, before the
// planner moves any.
Candidates ComeBackCandidates(DateTime nowUtc) {
    constexpr std::array ComeBackTexts{"ComeBack1Day", "ComeBack3Days", "ComeBack7Days", "ComeBack30Days"};
    Candidates candidates;
    for (std::size_t index = 0; index < ComeBackTexts.size(); ++index) {
        const DateTime time = nowUtc + std::chrono::days(NotificationRules::ComeBackDays[index]);
        candidates.push_back(OfflineNotificationSources::Candidate(ComeBackTexts[index], time, Reminder::ComeBack));
    }
    return candidates;
}

void ComeToFront() {
    OfflineNotificationManager::RecordShownNotifications();
    OfflineNotificationSources::RecordPlaySession(GetDateTimeUtc());
}

}  // namespace

void OfflineNotificationManager::SetNotifications(const Candidates& candidates, DateTime serverNowUtc) {
    OfflineNotification::CancellAllNotifications();
    const DateTime deviceNow{TimeSpan(engine::UnixMillis())};
    std::vector<std::string> limitedTimes;
    for (auto& planned : Preview(candidates, serverNowUtc)) {
        // Only the remaining time is carried over to the device's clock. With the server at 12:00,
        // the device at 12:05 and a reminder planned for 14:00, it is set for 14:05, still two
        // hours away.
        const DateTime deviceTime = deviceNow + (planned.FireTimeUtc - serverNowUtc);
        OfflineNotification::SendNotification(planned.Title, planned.Message, deviceTime, planned.TapData);
        foundation::LogInfo("[OfflineNotification] scheduled {}", planned.ToString());
        if (planned.CountsTowardDailyLimit) limitedTimes.push_back(std::to_string(TicksOf(planned.FireTimeUtc)));
    }
    Preferences::Set(kScheduledTimesKey, engine::Join(limitedTimes, ","));
}

std::vector<PlannedNotification> OfflineNotificationManager::Preview(const Candidates& candidates,
                                                                     DateTime serverNowUtc) {
    Candidates all = RemindersSwitch::IsOn() ? ComeBackCandidates(serverNowUtc) : Candidates();
    all.insert(all.end(), candidates.begin(), candidates.end());
    return OfflineNotificationPlanner::Plan(all, serverNowUtc, UsedDays());
}

void OfflineNotificationManager::RecordShownNotifications() {
    Preferences::Remove(kUsedDaysKey);
    Preferences::Set(kScheduledTimesKey, "");
}

void OfflineNotificationManager::Forget() {
    OfflineNotification::CancellAllNotifications();
    Preferences::Remove(kUsedDaysKey);
    Preferences::Remove(kScheduledTimesKey);
}

std::set<IranDay> OfflineNotificationManager::UsedDays() {
    std::set<IranDay> days;
    for (auto& part : engine::Split(Preferences::Text(kUsedDaysKey), ','))
        if (const auto day = foundation::ParseDateTime(part + "T00:00:00Z"))
            days.insert(std::chrono::floor<std::chrono::days>(*day));
    return days;
}

std::vector<DateTime> OfflineNotificationManager::LastScheduledUtc() {
    std::vector<DateTime> times;
    for (auto& part : engine::Split(Preferences::Text(kScheduledTimesKey), ',')) {
        std::int64_t ticks = 0;
        // A part that is not a number leaves ticks at 0 and is skipped.
        std::from_chars(part.data(), part.data() + part.size(), ticks);
        if (ticks > 0) times.push_back(TimeOfTicks(ticks));
    }
    return times;
}

OfflineNotificationHandler::OfflineNotificationHandler() {
    OfflineNotificationSources::RegisterAll(*this);
    engine::App::paused.Add(this, &OfflineNotificationHandler::OnPause);
    foundation::WhenAccountEnds({this, &OfflineNotificationHandler::ClearForAccountChange});
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(
        this, [] { OfflineNotificationPermission::RequestPermissionOnce(); });
    // Once the switch reads off, IsRestricted is true and the normal cancel would do nothing, so
    // the one that ignores the switches is needed.
    foundation::Listen<RemindersSwitch::Changed>(this, [this] {
        if (RemindersSwitch::IsOn())
            SetNotifications();
        else
            MobileOfflineNotification::CancelAllIgnoringSwitch();
    });
    Start().Forget();
}

engine::Task<> OfflineNotificationHandler::Start() {
    co_await engine::NextFrame();
    if (OfflineNotificationRestriction::IsRestricted()) co_return;
    // ComeToFront empties the stored list of scheduled times, so it has to run before
    // SetNotifications writes the new one.
    ComeToFront();
    SetNotifications();
}

void OfflineNotificationHandler::OnPause(bool paused) {
    if (OfflineNotificationRestriction::IsRestricted()) return;
    if (paused) return Schedule(Sources::All);
    ComeToFront();
    OfflineNotification::CancellAllNotifications();
}

void OfflineNotificationHandler::Schedule(Sources sources) {
    if (OfflineNotificationRestriction::IsRestricted()) return;
    const DateTime now = GetDateTimeUtc();
    OfflineNotificationManager::SetNotifications(Collect(sources, now), now);
}

Candidates OfflineNotificationHandler::Collect(Sources sources, DateTime nowUtc) const {
    // With the player's switch off only the test source passes. Schedule returns early in that
    // case, so this shows in the previews alone.
    const auto isWanted = [on = RemindersSwitch::IsOn()](auto& key) { return on || key == TestSourceKey; };
    Candidates all;
    for (auto& [key, candidates] : candidatesBySource_)
        if (isWanted(key)) std::ranges::copy(candidates, std::back_inserter(all));
    if (sources == Sources::Pushed) return all;
    for (auto& [key, source] : onPauseSources_) {
        // A source that throws adds nothing, and the remaining ones are still asked.
        try {
            if (isWanted(key)) std::ranges::copy(source(nowUtc), std::back_inserter(all));
        } catch (const std::exception& error) {
            foundation::LogWarning("[OfflineNotification] source {} failed: {}", key, error.what());
        }
    }
    return all;
}

// An empty list withdraws the feature's reminders. The new plan leaves out the on-pause sources,
// so theirs are gone from the device until the next pause. While reminders are restricted, the
// candidates are only stored.
void OfflineNotificationHandler::SetCandidates(const std::string& sourceKey, Candidates candidates) {
    candidatesBySource_[sourceKey] = std::move(candidates);
    SetNotifications();
}

void OfflineNotificationHandler::SetOnPauseSource(const std::string& sourceKey, Source source) {
    if (source)
        onPauseSources_[sourceKey] = std::move(source);
    else
        onPauseSources_.erase(sourceKey);
}

// The on-pause sources stay registered, since they are functions that work out their candidates
// when asked.
void OfflineNotificationHandler::ClearForAccountChange() {
    candidatesBySource_.clear();
    OfflineNotificationManager::Forget();
    OfflineNotificationSources::Forget();
}

std::vector<PlannedNotification> OfflineNotificationHandler::PreviewOnPause() const {
    const DateTime now = GetDateTimeUtc();
    return OfflineNotificationManager::Preview(CandidatesOnPause(now), now);
}

void OfflineNotificationHandler::ResetForTesting() {
    candidatesBySource_.erase(TestSourceKey);
    OfflineNotificationManager::Forget();
    OfflineNotificationSources::Forget();
}

// An end at 18:00 gives a reminder at 16:00. Ends already past may be passed in, as the planner
// drops them. These reminders share one priority and cannot move, so of several on one day at most
// the earliest is kept.
void OfflineNotificationHandlerStarterPack::SetNotifications(const std::vector<DateTime>& finishTimesUtc) {
    Candidates candidates;
    for (const DateTime end : finishTimesUtc)
        candidates.push_back(OfflineNotificationSources::Candidate(
            "StarterPackEnding", end - NotificationRules::OfferLead, Reminder::StarterPack, end));
    OfflineNotificationHandler::Get().SetCandidates(SourceKey, std::move(candidates));
}

}  // namespace inbox

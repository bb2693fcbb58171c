#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "inbox/reminders/offline_notification_planner.h"

namespace inbox {

/// Adds the come-back reminders to the candidates, has them planned, and schedules the plan on the device.
struct OfflineNotificationManager {
    static void SetNotifications(const Candidates& candidates, DateTime serverNowUtc);
    static std::vector<PlannedNotification> Preview(const Candidates& candidates, DateTime serverNowUtc);
    static void RecordShownNotifications();
    static void Forget();
    static std::set<IranDay> UsedDays();
    static std::vector<DateTime> LastScheduledUtc();
};

/// Plans the reminders when the game goes to the background, and cancels them when the player is back.
class OfflineNotificationHandler final : public engine::Object, public foundation::Service {
public:
    using Source = std::function<Candidates(DateTime nowUtc)>;
    static constexpr auto TestSourceKey = "dev_test";

    OfflineNotificationHandler();
    static OfflineNotificationHandler& Get() { return foundation::ServiceLocator::Find<OfflineNotificationHandler>(); }

    /// Plans now, without the on-pause sources.
    void SetNotifications() { Schedule(Sources::Pushed); }
    /// Replaces what a feature has pushed under this key, and plans again.
    void SetCandidates(const std::string& sourceKey, Candidates candidates);
    /// The source is asked each time that the game goes to the background. An empty one removes the key.
    void SetOnPauseSource(const std::string& sourceKey, Source source);
    void ClearForAccountChange();

    // For the console and tests.
    Candidates CandidatesOnPause(DateTime nowUtc) const { return Collect(Sources::All, nowUtc); }
    std::vector<PlannedNotification> PreviewOnPause() const;
    void ResetForTesting();

private:
    enum class Sources { Pushed, All };

    engine::Task<> Start();
    void OnPause(bool paused);
    void Schedule(Sources sources);
    Candidates Collect(Sources sources, DateTime nowUtc) const;

    std::map<std::string, Candidates> candidatesBySource_;
    std::map<std::string, Source> onPauseSources_;
};

/// Reminds of the starter packs that are about to end.
struct OfflineNotificationHandlerStarterPack {
    static constexpr auto SourceKey = "starter_pack";
    static void SetNotifications(const std::vector<DateTime>& finishTimesUtc);
};

}  // namespace inbox

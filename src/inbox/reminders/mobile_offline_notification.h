#pragma once
#include "foundation/util/date_time.h"

namespace inbox {

/// Stored fire times and tap ids count in steps of 100 ns since the year 1.
std::int64_t TicksOf(foundation::DateTime time);
foundation::DateTime TimeOfTicks(std::int64_t ticks);

/// Schedules reminders on the device, unless they are restricted.
struct MobileOfflineNotification {
    static constexpr auto ChannelId = "offline_reminders";
    static constexpr auto SmallIconId = "notification_small_icon";

    /// The fire time is on the device's clock.
    static void SendNotification(const std::string& title, const std::string& message, foundation::DateTime fireTimeUtc,
                                 const std::string& tapData);
    static void CancellAllNotifications();
    /// Also when the server or the player has switched reminders off.
    static void CancelAllIgnoringSwitch();
    static void RequestPermission();
};
using OfflineNotification = MobileOfflineNotification;

/// The server's switch for reminders. It keeps its last value across runs.
struct LocalNotificationServerSwitch {
    static constexpr auto PrefsKey = "local_notification_server_active";
    static bool IsActive();
    static void Apply(bool active);
};

struct OfflineNotificationRestriction {
    /// By the server's switch, the player's, or the build.
    static bool IsRestricted();
    static bool IsPlayerRestricted();
};

struct OfflineNotificationPermission {
    /// Once for each installation.
    static void RequestPermissionOnce();
};

}  // namespace inbox

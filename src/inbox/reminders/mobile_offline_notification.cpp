/*
 * Puts reminders into the device's notification tray and decides whether that is allowed.
 * Scheduling, the normal cancel and the permission request first ask one combined test of the
 * server's stored switch, the player's switch and the build. Applying a new server value stores it
 * first and then, on a change from on to off, clears what is still scheduled by a path that skips
 * both switches.
 */
#include "inbox/reminders/mobile_offline_notification.h"

#include "engine/device/device.h"
#include "foundation/settings/reminders_switch.h"
#include "foundation/util/log.h"
#include "inbox/device/notification_tray.h"
#include "shop/util/restriction.h"

namespace inbox {

using engine::Preferences;

// DateTime counts milliseconds since 1970, so one second after 1970, a count of 1000, becomes
// 621'355'968'010'000'000 ticks.
constexpr std::int64_t kTicksPerMillisecond = 10'000;
constexpr std::int64_t kTicksAt1970 = 621'355'968'000'000'000;

std::int64_t TicksOf(foundation::DateTime time) {
    return kTicksAt1970 + time.time_since_epoch().count() * kTicksPerMillisecond;
}

foundation::DateTime TimeOfTicks(std::int64_t ticks) {
    return foundation::DateTime(foundation::TimeSpan((ticks - kTicksAt1970) / kTicksPerMillisecond));
}

void MobileOfflineNotification::SendNotification(const std::string& title, const std::string& message,
                                                 foundation::DateTime fireTimeUtc, const std::string& tapData) {
    if (OfflineNotificationRestriction::IsRestricted()) return;
    auto& tray = NotificationTray::Get();
    // The id is one more than the tray's scheduled count, so after two reminders the next is "3".
    // Cancelling single ones would let ids repeat.
    tray.Schedule({.channel = ChannelId,
                   .id = std::to_string(tray.Scheduled().size() + 1),
                   .title = title,
                   .text = message,
                   .icon = SmallIconId,
                   .intentData = tapData,
                   .fireTime = fireTimeUtc.time_since_epoch().count()});
}

void MobileOfflineNotification::CancellAllNotifications() {
    if (!OfflineNotificationRestriction::IsRestricted()) NotificationTray::Get().CancelScheduled();
}

void MobileOfflineNotification::CancelAllIgnoringSwitch() {
    if (!OfflineNotificationRestriction::IsPlayerRestricted()) NotificationTray::Get().CancelScheduled();
}

void MobileOfflineNotification::RequestPermission() {
    if (OfflineNotificationRestriction::IsRestricted()) return;
    engine::Device::Get().AskPermission(engine::Device::Permission::Notifications, [](bool) {});
}

bool LocalNotificationServerSwitch::IsActive() { return Preferences::Int(PrefsKey, 1) == 1; }

void LocalNotificationServerSwitch::Apply(bool active) {
    const bool wasActive = IsActive();
    Preferences::Set(PrefsKey, int(active));
    foundation::LogInfo("[OfflineNotification] server switch: {}", active ? "on" : "off");
    // The new value is already stored, so CancellAllNotifications would find reminders restricted
    // and do nothing.
    if (wasActive && !active) MobileOfflineNotification::CancelAllIgnoringSwitch();
}

bool OfflineNotificationRestriction::IsRestricted() {
    return !LocalNotificationServerSwitch::IsActive() || !foundation::RemindersSwitch::IsOn() || IsPlayerRestricted();
}

bool OfflineNotificationRestriction::IsPlayerRestricted() { return shop::IsRestrictedBuild(); }

void OfflineNotificationPermission::RequestPermissionOnce() {
    // Checked before the flag is set, so a restricted run does not use up the single request.
    if (OfflineNotificationRestriction::IsRestricted() || foundation::RemindersSwitch::WasPermissionAsked()) return;
    Preferences::Set(foundation::RemindersSwitch::kPermissionAskedKey, 1);
    MobileOfflineNotification::RequestPermission();
}

}  // namespace inbox

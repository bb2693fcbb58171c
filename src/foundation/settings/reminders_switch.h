#pragma once
#include "engine/device/store.h"
#include "foundation/services/event_manager.h"

/// What the settings and the local reminders both know. It belongs to the device, not to the account.
namespace foundation::RemindersSwitch {

inline constexpr auto kOnKey = "notification_reminders_on_v1";
inline constexpr auto kPermissionAskedKey = "offline_notif_permission_asked";

struct Changed : GameEvent {};

inline bool IsOn() { return engine::Preferences::Int(kOnKey, 1) == 1; }
inline bool WasPermissionAsked() { return engine::Preferences::Int(kPermissionAskedKey) == 1; }

inline void Set(bool on) {
    engine::Preferences::Set(kOnKey, int(on));
    Raise(Changed());
}

}  // namespace foundation::RemindersSwitch

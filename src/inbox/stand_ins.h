#pragma once

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace inbox {

struct LocalNotificationServerSwitch {
    static void Apply(bool) {}
};

}  // namespace inbox

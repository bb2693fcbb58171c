#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "inbox/taps/notification_tap_route.h"

namespace inbox {

/// Takes the player to the screen that a tapped notification is about. It keeps only the latest tap, and waits for the
/// ui::RedirectGate.
class NotificationTapRouter final : public engine::Object, public foundation::Service {
public:
    static constexpr auto HistoryKey = "notification_tap_history_v1";
    static constexpr double RoutingTimeoutSeconds = 20;

    NotificationTapRouter();
    static NotificationTapRouter& Get() { return foundation::ServiceLocator::Find<NotificationTapRouter>(); }
    /// A tap without an id is routed each time that it is handed in.
    void Tapped(const TapPayload& data, std::string tapId, const std::string& source);

private:
    struct PendingTap {
        NotificationTapRoute Route;
        std::string TapId;
    };

    void CheckLocalNotificationTap();
    engine::Task<> RoutePendingTaps();
    engine::Task<> RouteSafely(NotificationTapRoute route);

    std::optional<PendingTap> pending_;
    std::optional<engine::Task<>> routing_;
};

}  // namespace inbox

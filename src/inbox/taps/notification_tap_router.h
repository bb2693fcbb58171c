#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "inbox/taps/notification_tap_route.h"

namespace inbox {

/// For a popup that a tapped notification must not close, such as a lobby. The tap waits until it is gone.
void HoldNotificationTaps(engine::Object& popup);

/// Takes the player to the screen that a tapped notification is about. It keeps only the latest tap, and waits until
/// the home scene has settled: a tap never leads out of a match, a search, a lobby, or the way into one.
class NotificationTapRouter final : public engine::Object, public foundation::Service {
public:
    static constexpr auto MetaSceneName = "Meta";
    static constexpr auto HistoryKey = "notification_tap_history_v1";
    static constexpr double SettleSeconds = 0.75;
    static constexpr double RoutingTimeoutSeconds = 20;

    NotificationTapRouter();
    static NotificationTapRouter& Get() { return foundation::ServiceLocator::Find<NotificationTapRouter>(); }
    /// A tap without an id is routed each time that it is handed in.
    void Tapped(const TapPayload& data, std::string tapId, const std::string& source);
    void HoldWhileAlive(engine::Object& holder);

private:
    struct PendingTap {
        NotificationTapRoute Route;
        std::string TapId;
    };

    void CheckLocalNotificationTap();
    bool IsHeld() const;
    engine::Task<> RoutePendingTaps();
    engine::Task<> WaitUntilSettled();
    engine::Task<> RouteSafely(NotificationTapRoute route);

    std::optional<PendingTap> pending_;
    std::optional<engine::Task<>> routing_;
    std::vector<engine::Ref<engine::Object>> holders_;
};

}  // namespace inbox

#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"

namespace inbox {

struct TrayNotification {
    std::string channel;  // who posted it: the reminders or the push client
    std::string id;
    std::string title, text, icon;
    std::string intentData;
    std::int64_t fireTime = 0;  // Unix milliseconds on the device's clock
    FIELDS(channel, id, title, text, icon, intentData, fireTime)
};

/// Where a tray's notifications can be seen.
class TrayDisplay {
public:
    virtual ~TrayDisplay() = default;
    virtual void Show(const TrayNotification& notification) = 0;
    virtual void Clear() = 0;
    /// The ids of those that were clicked since the last call.
    virtual std::vector<std::string> TakeClicks() = 0;
};

/// The desktop's notifications (org.freedesktop.Notifications). Null without a session bus.
std::unique_ptr<TrayDisplay> MakeDesktopDisplay(std::string applicationName);

/// The device's notification centre: shows notifications while the game is not in use, keeps scheduled ones across
/// restarts, and reports taps. Without a display, as in tests, what is shown is only listed.
class NotificationTray final : public foundation::StateService<NotificationTray> {
public:
    NotificationTray();
    void UseDisplay(std::unique_ptr<TrayDisplay> display) { display_ = std::move(display); }

    /// False while the window is minimised or another one has the focus.
    bool IsGameInUse() const;
    /// Does nothing while the game is in use.
    void Show(TrayNotification notification);
    void ClearShown();
    const std::vector<TrayNotification>& Shown() const { return shown_; }

    void Schedule(TrayNotification notification);
    void CancelScheduled();
    const std::vector<TrayNotification>& Scheduled() const { return scheduled_; }

    /// The player has tapped this notification; the game may still be starting.
    void Tap(TrayNotification notification);
    /// The last tapped notification, once, if it is of that channel.
    std::optional<TrayNotification> TakeTapped(const std::string& channel);
    engine::Event<> tapped;

private:
    engine::Task<> Watch();
    void FireDue();
    void StoreScheduled() const;

    std::unique_ptr<TrayDisplay> display_;
    std::vector<TrayNotification> shown_, scheduled_;
    std::optional<TrayNotification> tapped_;
    bool focused_ = true;
};

}  // namespace inbox

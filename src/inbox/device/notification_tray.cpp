#include "inbox/device/notification_tray.h"

#include "engine/app/app.h"
#include "engine/device/store.h"
#include "engine/kernel/clock.h"
#include "foundation/util/log.h"

namespace inbox {
namespace {

constexpr auto kScheduledNotificationsKey = "notification_tray_scheduled";
constexpr double kTrayWatchSeconds = 0.2;
constexpr std::size_t kMostShownNotifications = 50;

}  // namespace

NotificationTray::NotificationTray() {
    try {
        engine::ReadValue(engine::Json::Parse(engine::Preferences::Text(kScheduledNotificationsKey, "[]")), scheduled_);
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("The scheduled notifications can't be read: {}", error.what());
    }
    engine::App::focused.Add(this, [this](bool focused) { focused_ = focused; });
    Watch().Forget();
}

engine::Task<> NotificationTray::Watch() {
    for (;;) {
        co_await engine::RealSeconds(kTrayWatchSeconds);
        FireDue();
        if (!display_) continue;
        for (const std::string& id : display_->TakeClicks())
            if (auto found = std::ranges::find(shown_, id, &TrayNotification::id); found != shown_.end()) Tap(*found);
    }
}

void NotificationTray::FireDue() {
    const auto isDue = [now = engine::UnixMillis()](auto& notification) { return notification.fireTime <= now; };
    for (auto& notification : scheduled_)
        if (isDue(notification)) Show(notification);
    if (std::erase_if(scheduled_, isDue) > 0) StoreScheduled();
}

bool NotificationTray::IsGameInUse() const { return !engine::App::paused.IsOn() && focused_; }

void NotificationTray::Show(TrayNotification notification) {
    if (IsGameInUse()) return;
    if (display_) display_->Show(notification);
    if (shown_.size() == kMostShownNotifications) shown_.erase(shown_.begin());
    shown_.push_back(std::move(notification));
}

/// A click may give the window its focus before it is reported, so what was shown stays known to the display.
void NotificationTray::ClearShown() {
    if (display_)
        display_->Clear();
    else
        shown_.clear();
}

void NotificationTray::Schedule(TrayNotification notification) {
    scheduled_.push_back(std::move(notification));
    StoreScheduled();
}

void NotificationTray::CancelScheduled() {
    scheduled_.clear();
    StoreScheduled();
}

void NotificationTray::StoreScheduled() const {
    engine::Preferences::Set(kScheduledNotificationsKey, engine::ToJson(scheduled_).Text());
}

void NotificationTray::Tap(TrayNotification notification) {
    std::erase_if(shown_, [&](auto& shown) { return shown.id == notification.id; });
    tapped_ = std::move(notification);
    tapped.Raise();
}

std::optional<TrayNotification> NotificationTray::TakeTapped(const std::string& channel) {
    if (!tapped_ || tapped_->channel != channel) return std::nullopt;
    return std::exchange(tapped_, std::nullopt);
}

}  // namespace inbox

#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace settings {

enum class NotificationCategory { DirectChat, FriendRequest, ClanChat, Inbox, Reminders, ClanJoinRequest };

/// The switches that the server keeps for the account: all but the reminders'.
class PushSettings {
public:
    using enum NotificationCategory;
    using Changes = std::map<NotificationCategory, bool>;
    static constexpr std::array Categories{DirectChat, ClanChat, ClanJoinRequest, FriendRequest, Inbox};

    /// Empty for the reminders.
    static std::string Key(NotificationCategory category);
    static bool IsPush(NotificationCategory category) { return !Key(category).empty(); }
    /// Nothing for what is no object. A key that is missing or no boolean keeps the fallback's flag.
    static std::optional<PushSettings> TryParse(const engine::Json& answer, const PushSettings& fallback);
    static engine::Json Body(const Changes& changes);

    bool Get(NotificationCategory category) const { return IsPush(category) && !off_.contains(category); }
    PushSettings With(const Changes& changes) const;
    int CountOn() const { return int(Categories.size() - off_.size()); }
    std::string ToString() const;

private:
    std::set<NotificationCategory> off_;  // all are on at first
};

enum class PushSettingsLoad { NotLoaded, Loading, Loaded, Failed };

/// The push switches in three layers: what the server has, what is on its way there, and what is not sent yet.
class PushSettingsSession {
public:
    PushSettingsLoad Load() const { return load_; }
    PushSettings Committed() const { return server_.With(sending_); }
    PushSettings Shown() const;
    bool AnySending() const { return !sending_.empty(); }
    bool CanChange(NotificationCategory category) const;

    /// False while a request is under way.
    bool StartLoading();
    void Loaded(PushSettings fromServer);
    void LoadFailed() { load_ = PushSettingsLoad::Failed; }
    /// Whether the shown value has changed.
    bool Change(NotificationCategory category, bool value);
    /// The edits, which count as being sent from now on.
    PushSettings::Changes TakePending();
    void Saved(const PushSettings::Changes& changes, PushSettings fromServer);
    void SaveFailed(const PushSettings::Changes& changes);

private:
    PushSettings server_;
    PushSettings::Changes sending_, pending_;
    PushSettingsLoad load_ = PushSettingsLoad::NotLoaded;
};

/// Which notifications the player wants. Edits of the push switches are sent together by SavePending, when the settings
/// close or the player leaves the game.
class NotificationSettings final : public foundation::StateService<NotificationSettings> {
public:
    NotificationSettings();

    PushSettingsLoad PushLoad() const { return push_.Load(); }
    PushSettings Push() const { return push_.Shown(); }
    bool AnyPushSending() const { return push_.AnySending(); }
    static bool RemindersOn();
    bool IsOn(NotificationCategory category) const;
    bool CanChange(NotificationCategory category) const;

    void Set(NotificationCategory category, bool on);
    void SetAll(bool on);
    void SetReminders(bool on);
    engine::Task<> LoadPush();
    engine::Task<> SavePending();
    /// For the next account. The reminders' switch stays.
    void Forget();

    engine::Event<> Changed, SaveFailed;

private:
    PushSettingsSession push_;
};

/// The six switches in one line.
namespace NotificationSummary {

inline constexpr int kRowCount = 6;
int CountOn(const PushSettings& push, bool remindersOn);
std::string Text(const PushSettings& push, bool remindersOn);
std::string ShortName(NotificationCategory category);

}  // namespace NotificationSummary

namespace NotificationOsPermission {

/// True too as long as the player has not been asked.
bool IsAllowed();
void OpenSettings();

}  // namespace NotificationOsPermission

}  // namespace settings

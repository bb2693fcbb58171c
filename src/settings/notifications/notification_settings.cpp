/*
 * Holds the player's notification switches and exchanges the push ones with the server. An edit
 * made through Set lands in pending_; SavePending moves it to sending_ and posts it, and the
 * answer is folded into server_. Push switches can be edited only after LoadPush has succeeded,
 * while the reminders bypass the session and go straight to RemindersSwitch. Changed is raised
 * after a step that alters the state, so that listeners can read everything anew.
 * NotificationSummary turns the same switches into one line of text.
 */
#include "settings/notifications/notification_settings.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/settings/reminders_switch.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "ui/toasts/toasts.h"

namespace settings {

using engine::Json;
using engine::Texts;
using foundation::LogInfo;
using foundation::LogWarning;
using Category = NotificationCategory;

namespace {

constexpr auto kNotificationSettingsPath = "/api/notification-settings/";
constexpr float kSaveFailedToastSeconds = 2;

struct GetNotificationSettingsRequest : net::Request<Json> {
    GetNotificationSettingsRequest() : Request(GET, kNotificationSettingsPath) {}
};

struct UpdateNotificationSettingsRequest : net::Request<Json> {
    explicit UpdateNotificationSettingsRequest(const PushSettings::Changes& changes)
        : Request(POST, kNotificationSettingsPath, PushSettings::Body(changes)) {}
};

/// When the answer is lost, the server's switches tell whether these changes were made.
engine::Task<net::Reply<Json>> Save(PushSettings::Changes changes) {
    // Only the wanted switches are compared, so a difference in another one does not make the save
    // look lost. The empty fallback has all switches on, so a key that the server leaves out is
    // read as on.
    const auto findSaved = [](const Json& stored, const PushSettings::Changes& wanted) {
        const auto settings = PushSettings::TryParse(stored, {});
        const bool isSaved = settings && std::ranges::all_of(wanted, [&](const auto& change) {
                                 return settings->Get(change.first) == change.second;
                             });
        return isSaved ? std::optional(stored) : std::nullopt;
    };
    return net::SendOnce(UpdateNotificationSettingsRequest(changes), GetNotificationSettingsRequest(), changes,
                         findSaved, net::WhoWaits::Nobody);
}

// Needs at least one name, since it takes the last one off first. A single name comes back as it
// is; A, B and C give A, the comma text, B, the "and" text, C.
std::string JoinNames(std::vector<std::string> names) {
    const std::string last = names.back();
    names.pop_back();
    if (names.empty()) return last;
    return engine::Join(names, Texts::Get("notifications.comma")) + Texts::Get("notifications.and") + last;
}

}  // namespace

// IsPush rests on this: a category without a key is not a push switch, reads as off in Get and is
// left out of Body. A new push category therefore needs a case here as well as an entry in
// Categories.
std::string PushSettings::Key(Category category) {
    switch (category) {
    case DirectChat: return "direct_chat";
    case ClanChat: return "clan_chat";
    case FriendRequest: return "friend_request";
    case Inbox: return "inbox";
    case ClanJoinRequest: return "clan_join_request";
    default: return "";
    }
}

// The fallback decides what a missing key means. LoadPush passes fresh settings, so the switch
// reads as on; SavePending passes Committed(), so it keeps the value that was just sent.
std::optional<PushSettings> PushSettings::TryParse(const Json& answer, const PushSettings& fallback) {
    if (!answer.IsMap()) return std::nullopt;
    Changes read;
    for (const Category category : Categories)
        read[category] = answer.Get(Key(category), fallback.Get(category));
    return fallback.With(read);
}

// Holds only the switches in the changes, so a save says nothing about the others.
Json PushSettings::Body(const Changes& changes) {
    Json body = Json::Object();
    for (auto [category, on] : changes)
        if (IsPush(category)) body.Set(Key(category), on);
    return body;
}

// Only categories that are off are stored, and the IsPush check keeps the reminders out of that
// set. CountOn depends on this: with DirectChat and Inbox off it gives 5 - 2 = 3.
PushSettings PushSettings::With(const Changes& changes) const {
    PushSettings changed = *this;
    for (auto [category, on] : changes) {
        if (on)
            changed.off_.erase(category);
        else if (IsPush(category))
            changed.off_.insert(category);
    }
    return changed;
}

std::string PushSettings::ToString() const {
    std::vector<std::string> flags;
    for (const Category category : Categories)
        flags.push_back(Key(category) + (Get(category) ? "=True" : "=False"));
    return engine::Join(flags, " ");
}

// Until a load has succeeded this gives the defaults, all on, so callers must check the load state
// before they present the values as the player's. During a reload the pending edits are hidden but
// kept.
PushSettings PushSettingsSession::Shown() const {
    return load_ == PushSettingsLoad::Loaded ? Committed().With(pending_) : PushSettings();
}

// A switch on its way to the server is locked until the answer comes. So no category is ever in
// pending_ and sending_ at once, and an answer cannot overwrite a newer edit of the same switch.
bool PushSettingsSession::CanChange(Category category) const {
    return load_ == PushSettingsLoad::Loaded && PushSettings::IsPush(category) && !sending_.contains(category);
}

// Loaded replaces the whole of server_, so a load is also refused while changes are being sent. A
// refused load is not queued; the caller has to ask again.
bool PushSettingsSession::StartLoading() {
    if (load_ == PushSettingsLoad::Loading || AnySending()) return false;
    load_ = PushSettingsLoad::Loading;
    return true;
}

void PushSettingsSession::Loaded(PushSettings fromServer) {
    server_ = std::move(fromServer);
    load_ = PushSettingsLoad::Loaded;
}

// Compares with the shown value, not the server's. An edit that is taken back therefore stays in
// pending_ with its old value until TakePending drops it.
bool PushSettingsSession::Change(Category category, bool value) {
    if (!CanChange(category) || Shown().Get(category) == value) return false;
    pending_[category] = value;
    return true;
}

PushSettings::Changes PushSettingsSession::TakePending() {
    auto changes = std::exchange(pending_, {});
    // Drops edits that ended where they began. If Inbox is on and is switched off and on again,
    // pending_ holds Inbox = true, which equals the committed value, so nothing is sent for it.
    // This must run before the insert below, because Committed() includes sending_ and would then
    // match every change.
    std::erase_if(changes, [&](auto& change) { return Committed().Get(change.first) == change.second; });
    sending_.insert(changes.begin(), changes.end());
    return changes;
}

void PushSettingsSession::Saved(const PushSettings::Changes& changes, PushSettings fromServer) {
    std::erase_if(sending_, [&](auto& change) { return changes.contains(change.first); });
    // The other switches may have been saved since this answer was given.
    PushSettings::Changes answered = changes;
    // Takes the server's word over the wanted value, so a switch that the server did not change
    // shows what it really holds.
    for (auto& [category, on] : answered)
        on = fromServer.Get(category);
    server_ = server_.With(answered);
}

// With server_ passed as the answer, the changes leave sending_ and server_ stays as it was, so
// the switches fall back to their last known values.
void PushSettingsSession::SaveFailed(const PushSettings::Changes& changes) { Saved(changes, server_); }

NotificationSettings::NotificationSettings() { foundation::WhenAccountEnds({this, &NotificationSettings::Forget}); }

bool NotificationSettings::RemindersOn() { return foundation::RemindersSwitch::IsOn(); }

bool NotificationSettings::IsOn(Category category) const {
    return category == Category::Reminders ? RemindersOn() : Push().Get(category);
}

bool NotificationSettings::CanChange(Category category) const {
    return category == Category::Reminders || push_.CanChange(category);
}

// The reminders take effect at once, whereas a push edit waits for SavePending. An edit that is
// refused or changes nothing raises no event.
void NotificationSettings::Set(Category category, bool on) {
    if (category == Category::Reminders) return SetReminders(on);
    if (push_.Change(category, on)) Changed.Raise();
}

// Switches that cannot be changed at the moment are skipped. Changed is raised once for each
// switch that does change, up to six times.
void NotificationSettings::SetAll(bool on) {
    SetReminders(on);
    for (const Category category : PushSettings::Categories)
        Set(category, on);
}

void NotificationSettings::SetReminders(bool on) {
    if (on == RemindersOn()) return;
    LogInfo("[NotificationSettings] reminders {}", on ? "on" : "off");
    foundation::RemindersSwitch::Set(on);
    Changed.Raise();
}

// The first Changed lets listeners show the loading state. A failed request and an answer that is
// no object both end in Failed, from which a new call may start again.
engine::Task<> NotificationSettings::LoadPush() {
    if (!push_.StartLoading()) co_return;
    Changed.Raise();
    auto response = co_await GetNotificationSettingsRequest().Send();
    if (const auto loaded = response ? PushSettings::TryParse(*response, {}) : std::nullopt) {
        push_.Loaded(*loaded);
        LogInfo("[NotificationSettings] from the server: {}", loaded->ToString());
    } else {
        push_.LoadFailed();
        LogWarning(response ? "[NotificationSettings] the server's answer is not an object"
                            : "[NotificationSettings] reading from the server failed: " + response.text);
    }
    Changed.Raise();
}

// Taking the edits first means that a second call during the save finds only newer edits, or
// nothing, and returns without a request.
engine::Task<> NotificationSettings::SavePending() {
    const auto changes = push_.TakePending();
    if (changes.empty()) co_return;
    Changed.Raise();
    auto response = co_await Save(changes);
    if (response) {
        // Not the shown values: an edit made meanwhile would count as saved.
        push_.Saved(changes, PushSettings::TryParse(*response, push_.Committed()).value_or(push_.Committed()));
        LogInfo("[NotificationSettings] saved, the server has: {}", push_.Committed().ToString());
        co_return Changed.Raise();
    }
    LogWarning("[NotificationSettings] saving to the server failed: {}", response.text);
    // The values must be put back before the events are raised, since listeners read the switches
    // in their handlers.
    push_.SaveFailed(changes);
    Changed.Raise();
    SaveFailed.Raise();
    ui::Toast(Texts::Get("notifications.save_failed"), kSaveFailedToastSeconds);
}

// Drops unsent edits along with the values and returns to NotLoaded, so the push switches stay
// locked until the next load succeeds.
void NotificationSettings::Forget() {
    push_ = {};
    Changed.Raise();
}

int NotificationSummary::CountOn(const PushSettings& push, bool remindersOn) {
    return push.CountOn() + int(remindersOn);
}

// Names whichever side is shorter to read. With one or two of the six off, it names those; with
// three or more off, it names the ones that are on, so there are never more than three names.
std::string NotificationSummary::Text(const PushSettings& push, bool remindersOn) {
    constexpr std::size_t kMostNamedOff = 2;
    std::vector<std::string> on, off;
    for (const Category category : PushSettings::Categories)
        (push.Get(category) ? on : off).push_back(ShortName(category));
    (remindersOn ? on : off).push_back(ShortName(Category::Reminders));
    if (on.empty()) return Texts::Get("notifications.all_off");
    if (off.empty()) return Texts::Get("notifications.all_on");
    if (off.size() <= kMostNamedOff)
        return Texts::Get(off.size() == 1 ? "notifications.one_off" : "notifications.some_off", {JoinNames(off)});
    return Texts::Get(on.size() == 1 ? "notifications.one_on" : "notifications.some_on", {JoinNames(on)});
}

std::string NotificationSummary::ShortName(Category category) {
    return Texts::Get("notifications.category." + engine::EnumName(category));
}

bool NotificationOsPermission::IsAllowed() {
    return !foundation::RemindersSwitch::WasPermissionAsked() ||
           engine::Device::Get().HasPermission(engine::Device::Permission::Notifications);
}

void NotificationOsPermission::OpenSettings() {
    if (!engine::Device::Get().OpenIntent("android.settings.APP_NOTIFICATION_SETTINGS", "", ""))
        LogWarning("[NotificationOsPermission] could not open the settings: the device has none");
}

}  // namespace settings

/*
 * Keeps the server's record of this device's push token in line with the signed-in player, and
 * passes incoming pushes on. Events such as a new token, the game being ready or a finished
 * deactivation lead to RegisterIfDue, which compares the stored registration with the wanted one
 * and sends a request only if they differ or the stored one is old. When an account leaves,
 * FCMDeviceDeactivation clears that stored registration, replaces the token and tells the server;
 * new registrations wait for it, up to a limit.
 */
#include "inbox/push/push_registration.h"

#include "engine/device/device.h"
#include "engine/kernel/clock.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "inbox/taps/notification_tap_router.h"
#include "net/http/main_server_request.h"
#include "social/chats/social_manager.h"

namespace inbox {

using engine::Task;
using FCMDeviceRegistration::Registration;
using namespace foundation;

namespace {

const std::string kPushLog = "[FirebaseNotificationController]: ";
constexpr double kPushStartDelaySeconds = 1;

struct RegisterFCMDeviceRequest : net::Request<> {
    RegisterFCMDeviceRequest(const std::string& token, const std::string& name, const std::string& deviceId)
        : Request(POST, "/api/fcm/",
                  {{"registration_id", token}, {"type", FCMDeviceRegistration::DeviceType}, {"active", true}}) {
        if (!name.empty()) Body().Set("name", name);
        if (!deviceId.empty()) Body().Set("device_id", deviceId);
        SetHandleError(false);
    }
};

/// It carries the token of the player who left, and outlives that account.
struct DeactivateFCMDeviceRequest : net::Request<> {
    DeactivateFCMDeviceRequest(const std::string& accessToken, const std::string& token)
        : Request(POST, "/api/fcm/",
                  {{"registration_id", token}, {"type", FCMDeviceRegistration::DeviceType}, {"active", false}}) {
        // The request must speak for the player who left, so the access token captured earlier is
        // set by hand in place of the usual one.
        WithoutToken();
        AppendHeader("Authorization", "Bearer " + accessToken);
    }
};

Registration StoredRegistration() { return {Data<FCMToken>(), Data<FCMTokenPlayer>(), Data<LastFCMTokenSendTime>()}; }

// The time is the present, so IsDue can get the stored registration's age by subtracting the two
// times.
Registration WantedRegistration(const std::string& token) { return {token, Data<UUID>(), engine::UnixSeconds()}; }

void StoreRegistration(const Registration& registration) {
    SetData<FCMToken>(registration.token);
    SetData<FCMTokenPlayer>(registration.player);
    SetData<LastFCMTokenSendTime>(int(registration.sentAt));
}

/// The social page hears of messages by itself, but only while it shows.
void CountUnreadMessages(const PushMessage& push) {
    using enum NotificationTapDestination;
    // The push's data is routed as a tap would be, only to learn which unread count it affects.
    // Nothing is opened.
    const NotificationTapDestination about = NotificationTapRoute::From(push.data).Destination;
    if (auto* chat = social::SocialManager::TryGetDirectChat(); chat && about == DirectChat) chat->CountUnread();
    if (about == Inbox && IsInboxActive()) AdvanceInboxRepositoryService::Get().RefreshUnreadCount();
}

}  // namespace

// The send time is left out: an old registration still belongs to the same token and player.
bool FCMDeviceRegistration::IsOurs(const Registration& stored, const Registration& wanted) {
    return stored.token == wanted.token && stored.player == wanted.player;
}

// An empty token is never due. Another token or player is due at once, which covers a cleared
// record too. Otherwise age decides: with 15 resend days, 1,295,999 seconds is too early and
// 1,296,000 is due.
bool FCMDeviceRegistration::IsDue(const Registration& stored, const Registration& wanted, int resendDays) {
    if (wanted.token.empty()) return false;
    const std::chrono::seconds age(wanted.sentAt - stored.sentAt);
    return !IsOurs(stored, wanted) || age >= std::chrono::days(resendDays);
}

// Status 400 alone isn't enough; the reply must also be a JSON map with the key "registration_id",
// so other bad requests count as ordinary failures.
bool FCMDeviceRegistration::SaysAlreadyRegistered(int status, const std::string& response) {
    const auto body = engine::Json::TryParse(response);
    return status == 400 && body && body->IsMap() && body->Has("registration_id");
}

FCMDeviceDeactivation::FCMDeviceDeactivation() {
    Listen<AccountIsLeaving>(this, [this] {
        if (const auto leaving = Capture()) Send(*leaving).Forget();
    });
}

// The stored token is taken, not the push client's current one, because the stored one is what was
// registered. Without an access token the request couldn't be authorized, so nothing is captured.
std::optional<FCMDeviceDeactivation::Leaving> FCMDeviceDeactivation::Capture() {
    const Registration stored = StoredRegistration();
    const bool isOwn = !stored.token.empty() && !stored.player.empty() && stored.player == Data<UUID>();
    if (!isOwn || Data<AccessToken>().empty()) return std::nullopt;
    return Leaving{Data<AccessToken>(), stored.token};
}

Task<> FCMDeviceDeactivation::Send(Leaving leaving) {
    // The record is cleared before the request goes out, so even if that fails, the next check
    // finds no matching registration and registers again. Send holds its own copy of the two
    // tokens, which clearing doesn't touch.
    StoreRegistration({});
    inFlightSince_ = engine::Loop::Get().real.now;
    ServiceLocator::Find<PushClient>().ReplaceToken();
    LogInfo("[FCMDeviceDeactivation] deactivating the device for the player who left");
    if (const auto response = co_await DeactivateFCMDeviceRequest(leaving.AccessToken, leaving.RegistrationId).Send())
        LogInfo("[FCMDeviceDeactivation] device deactivated for the player who left");
    else
        LogWarning("[FCMDeviceDeactivation] deactivating the device failed: {}: {}", response.status, response.text);
    // The reset must come before Settled: its listener RegisterIfDue asks IsInFlight and would
    // otherwise put the registration off again.
    inFlightSince_.reset();
    Settled.Raise();
}

// After MaxWaitSec the deactivation no longer counts, even without a reply, so a hanging request
// can't block registration for good.
bool FCMDeviceDeactivation::IsInFlight() const {
    return inFlightSince_ && engine::Loop::Get().real.now - *inFlightSince_ < MaxWaitSec;
}

FirebaseNotificationController::FirebaseNotificationController() {
    Listen<GameIsLoadedAndReady>(this, [this] {
        gameIsReady_ = true;
        RegisterIfDue();
    });
    // The next account starts afresh: it waits for its own ready event and may replace the token
    // once itself.
    WhenAccountEnds({this, [this] {
                         gameIsReady_ = false;
                         registering_ = false;  // its request was cancelled
                         hasReplacedToken_ = false;
                     }});
    ServiceLocator::Find<FCMDeviceDeactivation>().Settled.Add(this, &FirebaseNotificationController::RegisterIfDue);
    Start().Forget();
}

std::string FirebaseNotificationController::Describe(const std::string& token) {
    constexpr std::size_t kShownCharacters = 8;
    return token.empty() ? "" : fmt::format("{}… ({} chars)", token.substr(0, kShownCharacters), token.size());
}

// The handlers are added before the client starts, so that a token arriving early isn't missed.
// GetToken then covers one that was already there; if both deliver the same token, Received
// ignores the second.
Task<> FirebaseNotificationController::Start() {
    co_await engine::Seconds(kPushStartDelaySeconds);
    auto& client = ServiceLocator::Find<PushClient>();
    if (!client.CheckDependencies()) co_return LogWarning("{}the push service is not available", kPushLog);
    client.TokenReceived.Add(this, &FirebaseNotificationController::Received);
    client.MessageReceived.Add(this, &FirebaseNotificationController::HandleMessage);
    client.Start();
    Received(client.GetToken());
}

void FirebaseNotificationController::Received(const std::string& token) {
    if (token.empty() || token == token_) return;
    LogInfo("{}Received Registration Token: {}", kPushLog, Describe(token));
    token_ = token;
    RegisterIfDue();
}

void FirebaseNotificationController::HandleMessage(const PushMessage& message) {
    LogInfo("{}Received a new message from: {}, opened: {}", kPushLog, message.from, message.opened ? "True" : "False");
    // A push that wasn't opened only updates counts; an opened one goes to the router. An id such
    // as "42" is passed as "push:42", a missing one as an empty string.
    if (!message.opened) return CountUnreadMessages(message);
    NotificationTapRouter::Get().Tapped(message.data, message.id.empty() ? "" : "push:" + message.id, "push");
}

// The single gate to Register. It can be called at any time and as often as needed, since it
// checks again that the game is ready, no request is running, the player is signed in and a
// registration is due.
void FirebaseNotificationController::RegisterIfDue() {
    if (!gameIsReady_ || registering_) return;
    // This wait is a fallback; Settled normally triggers the check sooner, and a later call then
    // finds nothing due.
    if (ServiceLocator::Find<FCMDeviceDeactivation>().IsInFlight())
        return RetryAfter(FCMDeviceDeactivation::MaxWaitSec).Forget();
    if (Data<AccessToken>().empty()) return;
    if (FCMDeviceRegistration::IsDue(StoredRegistration(), WantedRegistration(token_), resendTokenDayInterval))
        Register(token_).Forget();
}

// The token is taken by value because token_ may change while the request is under way, and the
// result must be recorded for the token that was sent.
Task<> FirebaseNotificationController::Register(std::string registrationId) {
    registering_ = true;
    const std::string& deviceId = ServiceLocator::Find<ApplicationMetaDataContainer>().GetDeviceId();
    const auto response =
        co_await RegisterFCMDeviceRequest(registrationId, engine::Device::Get().Model(), deviceId).Send();
    // Cleared before the result is handled, because Registered calls RegisterIfDue, which returns
    // early while the flag is set.
    registering_ = false;
    if (response) co_return Registered(registrationId);
    // A token the server already holds is a success if this player registered it before, as on a
    // resend after 15 days. Otherwise the token is replaced, once per account: exchange returns
    // false the first time and true afterwards, so a second refusal goes to Failed instead of
    // swapping tokens endlessly.
    const bool isHeld = FCMDeviceRegistration::SaysAlreadyRegistered(response.status, response.text);
    if (isHeld && FCMDeviceRegistration::IsOurs(StoredRegistration(), WantedRegistration(registrationId)))
        co_return Registered(registrationId);
    if (isHeld && !std::exchange(hasReplacedToken_, true)) co_return ReplaceToken(registrationId);
    LogWarning("{}registering the device failed ({}): {}", kPushLog, response.status, response.text);
    Failed();
}

void FirebaseNotificationController::Registered(const std::string& registrationId) {
    failedAttempts_ = 0;
    StoreRegistration(WantedRegistration(registrationId));
    LogInfo("{}device registered: {}", kPushLog, Describe(registrationId));
    // Catches a token that arrived during the request, when RegisterIfDue turned it away. If the
    // token is unchanged, the record just stored makes this do nothing.
    RegisterIfDue();
}

// Nothing is registered directly here; Received does that when the client reports a new token.
void FirebaseNotificationController::ReplaceToken(const std::string& stale) {
    ServiceLocator::Find<PushClient>().ReplaceToken();
    LogInfo("{}new token {} in place of {}", kPushLog, Describe(token_), Describe(stale));
}

// The first failure waits 10 seconds and the second 60. The third schedules nothing and resets the
// count, so the next attempt needs another trigger, such as a new token.
void FirebaseNotificationController::Failed() {
    if (failedAttempts_ < retryDelaysSec.size())
        RetryAfter(retryDelaysSec[failedAttempts_++]).Forget();
    else
        failedAttempts_ = 0;
}

// Only the check is repeated, not the old request, so a token or account that changed during the
// wait is taken into account.
Task<> FirebaseNotificationController::RetryAfter(double seconds) {
    co_await engine::Seconds(seconds);
    RegisterIfDue();
}

}  // namespace inbox

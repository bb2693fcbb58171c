/*
 * Keeps a WebSocket to the push endpoint, identified by a stored random token, and turns packets
 * into tray notifications and MessageReceived events. Start hooks the socket's events before it
 * connects; a close leads to ReconnectLater, which waits and connects again. Without a stored
 * token nothing connects until GetToken makes one. A tapped push comes back through the tray as
 * the same event, marked as opened.
 */
#include "inbox/device/push_client.h"

#include "engine/device/store.h"
#include "engine/kernel/strings.h"
#include "inbox/device/notification_tray.h"
#include "inbox/taps/notification_tap_route.h"
#include "net/http/server_connection.h"

namespace inbox {
namespace {

constexpr auto kPushTokenKey = "push_token";
constexpr auto kPushSender = "push service";
// A multiple of three, so base64 turns it into 32 characters without padding.
constexpr int kPushTokenBytes = 24;
constexpr double kLongestPushReconnectSeconds = 120;

std::string NewPushToken() {
    std::random_device random;
    std::string bytes(kPushTokenBytes, '\0');
    std::ranges::generate(bytes, [&] { return char(random()); });
    return engine::ToBase64(bytes, engine::Base64Alphabet::Url);
}

}  // namespace

bool PushClient::CheckDependencies() const {
    auto* server = foundation::ServiceLocator::TryFind<net::ServerConnection>();
    return server && !server->GetBaseUrl().empty();
}

void PushClient::Start() {
    socket_ = engine::WsLink::Make();
    socket_->opened.Add(this, [this] { failedConnects_ = 0; });
    socket_->received.Add(this, [this](std::string text, bool) { HandlePacket(text); });
    // The wait belongs to waiting_, which Connect ends first, so a connection made for a new token
    // leaves no older retry pending.
    socket_->closed.Add(this, [this](const auto&) { ReconnectLater().StopWith(waiting_); });
    NotificationTray::Get().tapped.Add(this, &PushClient::ReportTap);
    Connect();
    // A tap may have come before the line above was listening, so the tray is asked once by hand.
    ReportTap();
}

std::string PushClient::GetToken() {
    if (engine::Secrets::Get(kPushTokenKey).empty()) {
        // Stored before Connect, which reads the token from there.
        engine::Secrets::Set(kPushTokenKey, NewPushToken());
        Connect();
        TokenReceived.Raise(engine::Secrets::Get(kPushTokenKey));
    }
    return engine::Secrets::Get(kPushTokenKey);
}

void PushClient::ReplaceToken() {
    engine::Secrets::Remove(kPushTokenKey);
    GetToken();
}

void PushClient::Connect() {
    waiting_.End();
    const std::string token = engine::Secrets::Get(kPushTokenKey);
    // GetToken may run before Start has made the socket; Start then connects with the stored
    // token.
    if (!socket_ || token.empty()) return;
    const std::string server = foundation::ServiceLocator::Find<net::ServerConnection>().GetBaseUrl();
    socket_->Open(server + "/push/", {.headers = {{"Push-Token", token}}});
}

engine::Task<> PushClient::ReconnectLater() {
    // Closes without an opening in between double the wait: 2, 4, 8 up to 64 seconds, then 128 is
    // cut to 120.
    co_await engine::RealSeconds(std::min(std::exp2(++failedConnects_), kLongestPushReconnectSeconds));
    Connect();
}

void PushClient::HandlePacket(const std::string& text) {
    const engine::Json packet = engine::Json::TryParse(text).value_or(engine::Json());
    // Text that is not JSON ends here too, as it became an empty value above.
    if (!packet["data"].IsMap()) return;
    PushMessage message{kPushSender, packet.Get("id", ""), {}};
    for (auto& [key, value] : packet["data"].Members())
        message.data[key] = value.IsString() ? value.String() : value.Text();
    NotificationTray::Get().Show({.channel = kChannel,
                                  .id = message.id,
                                  .title = packet.Get("title", ""),
                                  .text = packet.Get("body", ""),
                                  .icon = "",
                                  .intentData = NotificationTapData::Encode(message.data)});
    MessageReceived.Raise(message);
}

void PushClient::ReportTap() {
    if (const auto tap = NotificationTray::Get().TakeTapped(kChannel))
        MessageReceived.Raise({kPushSender, tap->id, NotificationTapData::Decode(tap->intentData), true});
}

}  // namespace inbox

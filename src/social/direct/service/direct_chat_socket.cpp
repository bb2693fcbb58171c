/*
 * Turns raw socket messages into typed events for the chat, and keeps the two short-lived states
 * that travel over the same connection: who is online and who is typing. Payloads are unwrapped
 * and checked first, so listeners of chat events get only usable ones. Typing works against the
 * clock: the owner has to call Tick for an idle player's stop signal to go out and for the peer's
 * expiry to be reported.
 */
#include "social/direct/service/direct_chat_socket.h"

#include "chat/runtime/direct_chat_presence.h"
#include "foundation/util/log.h"
#include "net/http/access_token_refresher.h"

namespace social {

using chat::DirectChatPresence;
using engine::Json;
using engine::Task;
using foundation::LogWarning;

namespace {

// The list [{"a":1}] and the bare {"a":1} both give {"a":1}; an empty list comes back as it is.
// The result points into the payload and must not outlive it.
const Json& UnwrapPayload(const Json& payload) { return payload.IsList() && payload.Size() > 0 ? payload[0] : payload; }

// Anything but a map gives nothing, silently; a map that doesn't fit the type is logged and gives
// nothing.
template <class T> std::optional<T> ReadPayload(const Json& payload, const std::string& typeName) {
    if (!UnwrapPayload(payload).IsMap()) return {};
    try {
        return engine::FromJson<T>(UnwrapPayload(payload));
    } catch (const engine::JsonError& error) {
        WarnOfFailure("Unreadable " + typeName, error);
        return {};
    }
}

// True also when no refresh was needed; the outcome of a refresh is not passed on.
Task<bool> RenewAccessToken() {
    if (auto& refresher = net::AccessTokenRefresher::Get(); refresher.NeedsRefresh()) co_await refresher.Refresh();
    co_return true;
}

// The token is read whenever a provider is called, so a renewed one is picked up without building
// new options.
net::BestSocketIOOptions ClientOptions(const std::function<std::string()>& token) {
    return {.Namespace = DirectChatSocket::Namespace,
            .Reconnection = true,
            .ReconnectionDelay = 0.5,
            .QueryProvider = [token] { return net::TextMap{{"token", token()}}; },
            .AuthProvider = [token] { return Json{{"token", token()}}; }};
}

void LogSocketRefusal(const Json& payload) {
    const auto refusal = ReadPayload<DirectChatErrorEvent>(payload, "DirectChatErrorEvent");
    if (!refusal) return;
    LogWarning("[DirectChat] /chat refused '{}': {} {}", refusal->event, refusal->error, refusal->message);
}

}  // namespace

// Once the owner of the token callback is gone, the token is empty and the callback is left alone.
DirectChatSocket::DirectChatSocket(TextProvider serverUrl, TextProvider accessToken)
    : connection_({.LogTag = "[DirectChat] ",
                   .ServerUrl = std::move(serverUrl),
                   .RenewTokens = [] { return RenewAccessToken(); },
                   .Client = ClientOptions(
                       [provider = std::move(accessToken)] { return provider.Alive() ? provider() : ""; })}) {
    connection_.Disconnected.Add(this, [this] { Disconnected.Raise(); });
    connection_.On("connected", {this, &DirectChatSocket::OnGreeting});
    connection_.On("chat_event", {this, &DirectChatSocket::OnChatEvent});
    connection_.On("resync_required", {this, &DirectChatSocket::OnResyncRequest});
    connection_.On("chat_error", {this, LogSocketRefusal});
    for (const char* name : DirectChatSocketEvents::Forwarded)
        connection_.On(name,
                       {this, [this, name](const Json& data) { EventReceived.Raise(name, UnwrapPayload(data)); }});
}

void DirectChatSocket::OnGreeting(const Json& payload) {
    // A greeting that can't be read is treated as one that asks for a resync, since events may
    // have been missed.
    const auto greeting = ReadPayload<DirectChatConnectedEvent>(payload, "DirectChatConnectedEvent")
                              .value_or(DirectChatConnectedEvent{.resyncRequired = true});
    // Must come before the resync: the service learns the player's id from the greeting, and the
    // inbox needs that id.
    Connected.Raise(greeting);
    if (greeting.resyncRequired) ResyncRequired.Raise();
}

void DirectChatSocket::OnChatEvent(const Json& payload) {
    const auto event = ReadPayload<DirectChatEvent>(payload, "DirectChatEvent");
    // Events without a type or with a conversation id of 0 or less go no further.
    if (event && !event->type.empty() && event->conversation_id > 0) ChatEventReceived.Raise(*event);
}

void DirectChatSocket::OnResyncRequest(const Json& payload) {
    const Json& scope = UnwrapPayload(payload);
    // No scope at all means everything, so it causes a resync, as does any text that mentions
    // conversations. Other scopes are ignored.
    const std::string text = scope.IsNull() ? "" : scope.Or(scope.Text());
    if (text.empty() || text.find("conversations") != text.npos) ResyncRequired.Raise();
}

// Presence

DirectChatFriendsPresence::DirectChatFriendsPresence(DirectChatEmit emit)
    : SocketPresence({DirectChatSocketEvents::PresenceSubscribe, DirectChatSocketEvents::PresenceSnapshot,
                      DirectChatSocketEvents::PresenceUpdate},
                     std::move(emit)) {}

int DirectChatFriendsPresence::StatusOf(int playerId, int serverStatus) const {
    using Entry = SocialUsersDataStructure;
    const auto online = IsOnline(playerId);
    // Live presence knows only online and offline, so it must not hide a match. Where it knows
    // nothing, the server's status stands.
    if (!online || serverStatus == Entry::kInMatch) return serverStatus;
    return *online ? Entry::kOnline : Entry::kOffline;
}

// Works from serverStatus and writes only status, so it can be repeated as presence changes.
void DirectChatFriendsPresence::Overlay(SocialUsers& friends) const {
    for (auto& entry : friends)
        entry.status = StatusOf(entry.profile.ID, entry.serverStatus);
}

// Typing

void DirectChatTyping::TextChanged(const std::string& text) {
    if (chat::IsBlankText(text)) return Stop();
    lastKeystroke_ = DirectChatNow();
    // The keystroke is already noted, which keeps Tick from stopping. The start signal is repeated
    // only once RefreshEvery has passed since the last one.
    if (typing_ && lastKeystroke_ - lastStart_ < RefreshEvery) return;
    typing_ = true;
    lastStart_ = lastKeystroke_;
    Signal(DirectChatSocketEvents::TypingStart);
}

void DirectChatTyping::Stop() {
    // Sends only if a start went out before, so it may be called at any time.
    if (std::exchange(typing_, false)) Signal(DirectChatSocketEvents::TypingStop);
}

void DirectChatTyping::Signal(const char* eventName) const {
    emit_(eventName, {{"conversation_id", conversationId_}, {"target_user_id", peerId_}});
}

// Ends the player's own typing after IdleStop without a keystroke. True just once per expiry, when
// the peer's typing has run out and the screen has to change.
bool DirectChatTyping::Tick() {
    if (DirectChatNow() - lastKeystroke_ >= IdleStop) Stop();
    if (!peerTypingUntil_ || IsPeerTyping()) return false;
    peerTypingUntil_.reset();
    return true;
}

// True if the signal was a start or stop from this peer in this conversation. A repeated start
// only moves the expiry; without a readable expires_at it lasts DefaultExpiry from now.
bool DirectChatTyping::Apply(const std::string& eventName, const Json& payload) {
    const Json& signal = UnwrapPayload(payload);
    if (DirectChatPresence::ReadId(signal, {"conversation_id"}) != conversationId_) return false;
    if (DirectChatPresence::ReadId(signal, {"player_id", "user_id", "sender_id"}) != peerId_) return false;
    if (eventName == DirectChatSocketEvents::TypingStart)
        peerTypingUntil_ = DirectChatPresence::ReadTime(signal["expires_at"]).value_or(DirectChatNow() + DefaultExpiry);
    else if (eventName == DirectChatSocketEvents::TypingStop)
        peerTypingUntil_.reset();
    else
        return false;
    return true;
}

// An empty optional compares as less than any time, so no separate check is needed.
bool DirectChatTyping::IsPeerTyping() const { return peerTypingUntil_ > DirectChatNow(); }

// Sends nothing, unlike Stop; the peer is not told.
void DirectChatTyping::Reset() {
    typing_ = false;
    peerTypingUntil_.reset();
}

}  // namespace social

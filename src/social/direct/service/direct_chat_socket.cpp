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

const Json& UnwrapPayload(const Json& payload) { return payload.IsList() && payload.Size() > 0 ? payload[0] : payload; }

template <class T> std::optional<T> ReadPayload(const Json& payload, const std::string& typeName) {
    if (!UnwrapPayload(payload).IsMap()) return {};
    try {
        return engine::FromJson<T>(UnwrapPayload(payload));
    } catch (const engine::JsonError& error) {
        WarnOfFailure("Unreadable " + typeName, error);
        return {};
    }
}

void LogSocketRefusal(const Json& payload) {
    const auto refusal = ReadPayload<DirectChatErrorEvent>(payload, "DirectChatErrorEvent");
    if (!refusal) return;
    LogWarning("[DirectChat] /chat refused '{}': {} {}", refusal->event, refusal->error, refusal->message);
}

}  // namespace

Task<> DirectChatSocket::OpenAsync() {
    if (client_) co_return;
    const std::string url = serverUrl_();
    if (engine::IsBlank(url)) co_return LogWarning("[DirectChat] No socket address yet; /chat stays closed.");
    CreateClient(url);
    const engine::Ref<net::BestSocketIOClient> opened = client_.get();
    if (!co_await opened->ConnectAsync() && opened) ScheduleRetry();
}

void DirectChatSocket::CreateClient(const std::string& url) {
    const auto token = [provider = accessToken_] { return provider.Alive() ? provider() : ""; };
    client_ = engine::Make<net::BestSocketIOClient>(
        url, net::BestSocketIOOptions{.Namespace = Namespace,
                                      .Reconnection = true,
                                      .ReconnectionDelay = 0.5,
                                      .QueryProvider = [token] { return net::TextMap{{"token", token()}}; },
                                      .AuthProvider = [token] { return Json{{"token", token()}}; }});
    auto* client = client_.get();  // owns the handlers, so that a dropped client is heard no more
    client->Disconnected.Add(client, [this](std::string) { Disconnected.Raise(); });
    client->Error.Add(client, [this](std::string message) { OnClientError(std::move(message)); });
    client->On("connected", {client, [this](const Json& payload) { OnGreeting(payload); }});
    client->On("chat_event", {client, [this](const Json& payload) { OnChatEvent(payload); }});
    client->On("resync_required", {client, [this](const Json& payload) { OnResyncRequest(payload); }});
    client->On("chat_error", {client, LogSocketRefusal});
    for (const char* name : DirectChatSocketEvents::Forwarded)
        client->On(name, {client, [this, name](const Json& data) { EventReceived.Raise(name, UnwrapPayload(data)); }});
}

void DirectChatSocket::Close() {
    retryScheduled_ = false;
    whileOpen_.End();
    client_.reset();
}

void DirectChatSocket::EmitAsync(const std::string& eventName, const Json& data) {
    if (IsConnected()) client_->EmitAsync(eventName, data);
}

void DirectChatSocket::OnGreeting(const Json& payload) {
    retryDelay_ = FirstRetryDelay;
    const auto greeting = ReadPayload<DirectChatConnectedEvent>(payload, "DirectChatConnectedEvent")
                              .value_or(DirectChatConnectedEvent{.resyncRequired = true});
    Connected.Raise(greeting);
    if (greeting.resyncRequired) ResyncRequired.Raise();
}

void DirectChatSocket::OnChatEvent(const Json& payload) {
    const auto event = ReadPayload<DirectChatEvent>(payload, "DirectChatEvent");
    if (event && !event->type.empty() && event->conversation_id > 0) ChatEventReceived.Raise(*event);
}

void DirectChatSocket::OnResyncRequest(const Json& payload) {
    const Json& scope = UnwrapPayload(payload);
    const std::string text = scope.IsNull() ? "" : scope.Or(scope.Text());
    if (text.empty() || text.find("conversations") != text.npos) ResyncRequired.Raise();
}

void DirectChatSocket::OnClientError(std::string message) {
    LogWarning("[DirectChat] /chat error: {}", message);
    if (!IsConnected()) ScheduleRetry();
}

void DirectChatSocket::ScheduleRetry() {
    if (std::exchange(retryScheduled_, true)) return;
    RetryAfter(whileOpen_, std::exchange(retryDelay_, std::min(LastRetryDelay, 2 * retryDelay_))).Forget();
}

Task<> DirectChatSocket::RetryAfter(engine::Lifetime&, double delay) {
    co_await engine::RealSeconds(delay);
    if (auto& refresher = net::AccessTokenRefresher::Get(); refresher.NeedsRefresh()) {
        co_await refresher.Refresh();
    }
    retryScheduled_ = false;
    if (IsConnected()) co_return;
    client_.reset();
    OpenAsync().Forget();
}

// Presence

void DirectChatFriendsPresence::Watch(const std::vector<int>& playerIds) {
    watched_ = {playerIds.begin(), playerIds.end()};
    std::erase_if(watched_, [](int id) { return id < 1; });
    std::erase_if(online_, [this](const auto& state) { return !watched_.contains(state.first); });
    Resubscribe();
}

void DirectChatFriendsPresence::Resubscribe() {
    if (watched_.empty()) return;
    emit_(DirectChatSocketEvents::PresenceSubscribe, {{"player_ids", Json::List(watched_.begin(), watched_.end())}});
}

void DirectChatFriendsPresence::Forget() {
    if (!std::exchange(online_, {}).empty()) Changed.Raise();
}

void DirectChatFriendsPresence::Apply(const std::string& eventName, const Json& payload) {
    if (!DirectChatSocketEvents::IsPresence(eventName)) return;
    bool changed = false;
    for (const int playerId : watched_) {
        const auto state = DirectChatPresence::TryRead(payload, playerId);
        if (!state || IsOnline(playerId) == state->online) continue;
        online_[playerId] = state->online;
        changed = true;
    }
    if (changed) Changed.Raise();
}

std::optional<bool> DirectChatFriendsPresence::IsOnline(int playerId) const {
    const auto found = online_.find(playerId);
    return found == online_.end() ? std::nullopt : std::optional(found->second);
}

int DirectChatFriendsPresence::StatusOf(int playerId, int serverStatus) const {
    using Entry = SocialUsersDataStructure;
    const auto online = IsOnline(playerId);
    if (!online || serverStatus == Entry::kInMatch) return serverStatus;
    return *online ? Entry::kOnline : Entry::kOffline;
}

void DirectChatFriendsPresence::Overlay(SocialUsers& friends) const {
    for (auto& entry : friends)
        entry.status = StatusOf(entry.profile.ID, entry.serverStatus);
}

// Typing

void DirectChatTyping::TextChanged(const std::string& text) {
    if (chat::IsBlankText(text)) return Stop();
    lastKeystroke_ = DirectChatNow();
    if (typing_ && lastKeystroke_ - lastStart_ < RefreshEvery) return;
    typing_ = true;
    lastStart_ = lastKeystroke_;
    Signal(DirectChatSocketEvents::TypingStart);
}

void DirectChatTyping::Stop() {
    if (std::exchange(typing_, false)) Signal(DirectChatSocketEvents::TypingStop);
}

void DirectChatTyping::Signal(const char* eventName) const {
    emit_(eventName, {{"conversation_id", conversationId_}, {"target_user_id", peerId_}});
}

bool DirectChatTyping::Tick() {
    if (DirectChatNow() - lastKeystroke_ >= IdleStop) Stop();
    if (!peerTypingUntil_ || IsPeerTyping()) return false;
    peerTypingUntil_.reset();
    return true;
}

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

bool DirectChatTyping::IsPeerTyping() const { return peerTypingUntil_ > DirectChatNow(); }

void DirectChatTyping::Reset() {
    typing_ = false;
    peerTypingUntil_.reset();
}

}  // namespace social

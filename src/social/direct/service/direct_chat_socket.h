#pragma once
#include "chat/runtime/chat_socket.h"
#include "chat/runtime/socket_presence.h"
#include "social/api/friendship_requests.h"
#include "social/direct/api/direct_chat_api.h"

/// The live connection of the direct chat, and the presence and typing signals that go over it.
namespace social {

struct DirectChatSocketEvents {
    static constexpr const char *TypingStart = "typing_start", *TypingStop = "typing_stop",
                                *PresenceSubscribe = "chat_presence_subscribe",
                                *PresenceSnapshot = "chat_presence_snapshot", *PresenceUpdate = "chat_presence_update";
    static constexpr std::array Forwarded{TypingStart, TypingStop, PresenceSnapshot, PresenceUpdate};
    static bool IsPresence(std::string_view name) { return name == PresenceSnapshot || name == PresenceUpdate; }
};

using DirectChatEmit = chat::SocketPresence::Emit;

class DirectChatSocket final : public chat::ChatObject {
public:
    static constexpr const char* Namespace = "/chat";
    using TextProvider = engine::Callback<std::string()>;

    DirectChatSocket(TextProvider serverUrl, TextProvider accessToken);

    bool IsConnected() const { return connection_.IsConnected(); }
    void OpenAsync() { connection_.Open(); }
    void Close() { connection_.Close(); }
    /// Without a connection the event is dropped.
    void EmitAsync(const std::string& eventName, const engine::Json& data) { connection_.Emit(eventName, data); }
    DirectChatEmit Emitter() { return {this, &DirectChatSocket::EmitAsync}; }

    engine::Event<const DirectChatEvent&> ChatEventReceived;
    engine::Event<const DirectChatConnectedEvent&> Connected;
    engine::Event<> ResyncRequired, Disconnected;
    engine::Event<const std::string&, const engine::Json&> EventReceived;  // presence and typing

private:
    void OnGreeting(const engine::Json& payload);
    void OnChatEvent(const engine::Json& payload);
    void OnResyncRequest(const engine::Json& payload);

    chat::ChatSocket connection_;
};

/// Who of the friends is online.
class DirectChatFriendsPresence final : public chat::SocketPresence {
public:
    explicit DirectChatFriendsPresence(DirectChatEmit emit);

    int StatusOf(int playerId, int serverStatus) const;
    void Overlay(SocialUsers& friends) const;
};

/// The typing signals of one conversation, in both directions.
class DirectChatTyping {
public:
    static constexpr foundation::TimeSpan RefreshEvery{3500}, IdleStop{4000}, DefaultExpiry{5000};

    DirectChatTyping(int conversationId, int peerId, DirectChatEmit emit)
        : conversationId_(conversationId), peerId_(peerId), emit_(std::move(emit)) {}

    void TextChanged(const std::string& text);
    void Stop();
    /// Call it often. True when the peer's typing has just expired.
    bool Tick();
    /// True when the event was about this peer's typing.
    bool Apply(const std::string& eventName, const engine::Json& payload);
    bool IsPeerTyping() const;
    /// Forgets both sides' typing, and sends nothing.
    void Reset();

private:
    void Signal(const char* eventName) const;

    int conversationId_, peerId_;
    DirectChatEmit emit_;
    bool typing_ = false;
    foundation::DateTime lastStart_, lastKeystroke_;
    std::optional<foundation::DateTime> peerTypingUntil_;
};

}  // namespace social

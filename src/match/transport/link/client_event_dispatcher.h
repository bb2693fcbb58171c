#pragma once
#include "foundation/util/date_time.h"
#include "match/transport/link/game_transport.h"

namespace match {

struct ClientId {
    std::string Value;
};

/// A call with its argument, for a transport that carries objects. The game's carry bytes.
struct RpcPacket {};
template <class T> struct RpcPacketImp : RpcPacket {
    std::string methodParameterType;
    T data{};
};

struct ConnectedEvent {
    std::string ServerEndpoint;
    foundation::DateTime ConnectedAt;
};
struct DisconnectedEvent {
    DisconnectedReason Reason;
    foundation::DateTime DisconnectedAt;
};
struct ConnectionFailedEvent {
    std::string Reason;
    foundation::DateTime FailedAt;
};
struct ClientMessageReceivedEvent {
    std::string_view Message;  // the packet; valid during the call
};

/// Follows one transport. It is an engine object too, and is no longer called once it has ended.
struct NetworkClientEventHandler {
    virtual ~NetworkClientEventHandler() = default;
    virtual void OnConnected(const ConnectedEvent&) {}
    virtual void OnDisconnected(const DisconnectedEvent&) {}
    virtual void OnMessageReceived(const ClientMessageReceivedEvent&) {}
    virtual void OnConnectionFailed(const ConnectionFailedEvent&) {}
};

/// Tells handlers what happens to a connection, on the main thread. One that fails doesn't stop the others.
class ClientEventDispatcher {
public:
    void Subscribe(NetworkClientEventHandler* handler);
    void Unsubscribe(NetworkClientEventHandler* handler);

    void NotifyConnected(const std::string& serverEndpoint) const;
    void NotifyDisconnected(DisconnectedReason reason) const;
    void NotifyConnectionFailed(const std::string& reason) const;
    void NotifyMessageReceived(std::string_view message) const;

private:
    template <class E>
    void NotifyEventHandlers(void (NetworkClientEventHandler::*method)(const E&), const E& event) const;

    std::vector<engine::Ref<NetworkClientEventHandler>> eventHandlers_;
};

}  // namespace match

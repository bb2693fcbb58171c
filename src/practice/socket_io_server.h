#pragma once
#include "practice/web_server.h"

namespace practice {

struct SocketIoClient;
using engine::Json;

/// The server's side of Socket.IO 4 over WebSocket. It is as strict as a real server: a client that breaks the
/// protocol loses its connection with all namespaces. All on the web server's thread.
class SocketIoServer {
public:
    /// One client in one namespace.
    class Member {
    public:
        std::string id, space;
        WebRequest request;  // the one that opened the connection
        Json auth;
        std::int64_t player = 0;  // set once the namespace has accepted the client
        std::string device;       // so is this, where it matters
        /// `onAck` gets the acknowledgement, or null when the connection ends first.
        void Emit(const std::string& event, Json::List arguments = {}, std::function<void(const Json&)> onAck = {});
        void Kick();

    private:
        friend struct SocketIoClient;
        std::weak_ptr<SocketIoClient> client_;
        std::map<std::uint64_t, std::function<void(const Json&)>> pendingAcks_;
        std::uint64_t nextAckId_ = 0;
    };
    using MemberPtr = std::shared_ptr<Member>;

    struct Space {
        /// Returns the reason, {"message": ...}, or nothing to accept the client.
        std::function<std::optional<Json>(Member&)> refuse;
        std::function<void(Member&)> joined;
        std::function<void(Member&, const std::string& cause)> left;
        /// A handler's result is the acknowledgement, if one is requested; a list is sent as several arguments.
        std::map<std::string, std::function<Json(Member&, const Json::List& arguments)>> events;
        std::vector<MemberPtr> members;
    };
    std::map<std::string, Space> spaces;
    /// Whether an event may be handled now. One that may not is dropped.
    std::function<bool(const Member&)> admits = [](const Member&) { return true; };
    double pingInterval = 25, pingTimeout = 20;

    explicit SocketIoServer(WebServer& web) : web_(web) {}
    /// Closes every connection, as a network failure would.
    void DropAll();
    /// Returns the HTTP status: 101 when the socket is accepted.
    int Connect(const WebRequest& request, const std::shared_ptr<WebSocket>& socket);

private:
    friend struct SocketIoClient;
    WebServer& web_;
    std::vector<std::weak_ptr<SocketIoClient>> clients_;
};

}  // namespace practice

#pragma once
#include "practice/web_server.h"

namespace practice {

struct SocketIoClient;
using engine::Json;

/// The server's side of Socket.IO 4 over WebSocket. It is as strict as players' real peers: a client that breaks the
/// protocol loses its connection with all namespaces. All on the web server's thread.
class SocketIoServer {
public:
    /// One client in one namespace.
    class Member {
    public:
        std::string id, space;
        WebRequest request;  // the one that opened the connection
        Json auth;
        std::int64_t player = 0;  // who it is, once the namespace has let it in
        /// `answer` hears the acknowledgement, or null when none can come any more.
        void Emit(const std::string& event, Json::List arguments = {}, std::function<void(const Json&)> answer = {});
        void Kick();

    private:
        friend struct SocketIoClient;
        std::weak_ptr<SocketIoClient> client_;
        std::map<std::uint64_t, std::function<void(const Json&)>> answers_;
        std::uint64_t last_ = 0;
    };
    using Place = std::shared_ptr<Member>;

    struct Space {
        std::function<std::optional<Json>(Member&)>
            refuse;  // gives the reason, {"message": ...}, or nothing to let it in
        std::function<void(Member&)> joined;
        std::function<void(Member&, const std::string& cause)> left;
        /// What a handler gives goes back to a client that asks for an acknowledgement; a list as several arguments.
        std::map<std::string, std::function<Json(Member&, const Json::List& arguments)>> events;
        std::vector<Place> members;
    };
    std::map<std::string, Space> spaces;
    double ping_interval = 25, ping_timeout = 20;

    explicit SocketIoServer(WebServer& web) : web_(web) {}
    /// Cuts every connection, as a network that breaks down.
    void DropAll();
    /// Gives the HTTP status: 101 when the socket is taken.
    int Connect(const WebRequest& request, const std::shared_ptr<WebSocket>& socket);

private:
    friend struct SocketIoClient;
    WebServer& web_;
    std::vector<std::weak_ptr<SocketIoClient>> clients_;
};

}  // namespace practice

#pragma once
#include "engine/kernel/callback.h"
#include "engine/kernel/json.h"

namespace engine {

/// A Socket.IO 4 client over WebSocket. One connection carries any number of namespaces; it is opened when there is one
/// to join, and closed when none is left. All callbacks run on the main thread.
/// Binary events are skipped.
class SocketIoPort {
public:
    struct Options {
        std::vector<std::pair<std::string, std::string>> headers, query;
        std::function<Json()> auth;           // called at each connect, so that a fresh token is sent
        std::function<void(Options&)> renew;  // run before each connection, to refresh headers and query
        bool reconnect = true;
        double firstWait = 1, longestWait = 5;
        double jitter = 0.5;  // each wait is longer or shorter by up to this share
        int attempts = -1;    // -1: for ever
        double connectTimeout = 20;
        std::string path = "/socket.io/";
        bool verify = true;
    };
    virtual ~SocketIoPort() = default;
    /// `url` is the server's root, such as "http://127.0.0.1:9001". Namespaces requested while no connection is open
    /// are
    /// joined on it.
    virtual void Connect(const std::string& url, Options options) = 0;
    /// Leaves all namespaces and closes the connection.
    virtual void Disconnect() = 0;

    /// Namespaces are joined by name; "/" is the main one. They are joined again after a lost connection, but not after
    /// the server refused one or disconnected the client from it.
    virtual void Join(const std::string& space = "/") = 0;
    virtual void Leave(const std::string& space) = 0;
    virtual bool Joined(const std::string& space = "/") const = 0;
    using Ack = Callback<void(bool inTime, const Json& arguments)>;
    /// An event is buffered while its namespace is being joined; without a Join it is dropped.
    virtual void Emit(const std::string& event, Json::List arguments, const std::string& space = "/") = 0;
    virtual void EmitAck(const std::string& event, Json::List arguments, Ack answer, double seconds = 10,
                         const std::string& space = "/") = 0;

    struct Message {
        std::string space, event;
        Json::List arguments;
        std::function<void(Json::List)> answer;  // sends the acknowledgement; empty unless one is requested
    };
    Event<const Message&> received;
    Event<std::string> joined;             // namespace
    Event<std::string, Json> refused;      // namespace and the server's reason: {"message", "data"}
    Event<std::string, std::string> left;  // namespace and cause: "io server disconnect", "transport close", ...
    Event<std::string> failed;             // a connection could not be opened, and the cause
    Event<int> reconnecting;               // attempt
    Event<> gaveUp;                        // lost or never open, with no retry left
    static std::unique_ptr<SocketIoPort> Make();
};

}  // namespace engine

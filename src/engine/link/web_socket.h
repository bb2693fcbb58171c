#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// One WebSocket connection. Everything arrives on the main thread, in order.
class WsLink {
public:
    struct Options {
        std::vector<std::pair<std::string, std::string>> headers;
        double connectTimeout = 15;
        double pingInterval = 15, silenceTimeout = 30;  // a connection that is silent for so long is lost
        bool verify = true;
        std::size_t mostBytes = 16u << 20;
        /// Replies to a text message on the network thread, so that heartbeats work while the game is busy. An empty
        /// result sends nothing.
        std::string (*reflex)(std::string_view message) = nullptr;
    };
    struct End {
        int code = 0;        // of the closing handshake; 0 if the connection was lost or never open
        int status = 0;      // the HTTP status with which the server refused to open it
        std::string reason;  // for the log
    };
    virtual ~WsLink() = default;  // closes it; no event is raised afterwards
    Event<> opened;
    Event<std::string, bool> received;  // the message, and whether it is binary
    Event<End> closed;                  // once
    /// "ws://" or "wss://" (or "http", "https"). An open connection is dropped for the new one.
    virtual void Open(const std::string& url, Options options) = 0;
    /// Messages are buffered until the connection is open.
    virtual void Send(std::string message, bool binary = false) = 0;
    virtual void Close(int code = 1000, const std::string& reason = "") = 0;
    virtual bool IsOpen() const = 0;
    static std::unique_ptr<WsLink> Make();
};

}  // namespace engine

#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// A message connection over UDP; reliable messages arrive in order. It opens only with the server's greeting, an empty
/// message, because a message sent earlier may be delayed for seconds.
class UdpPort {
public:
    /// Why a connection ended.
    enum class End {
        Closed,  // by this side
        ClosedByServer,
        Refused,  // the server closed it instead of replying to `hello`
        Lost,     // the server fell silent
        TimedOut,
        HostNotFound
    };
    struct Options {
        std::string hello;
        double connectTimeout = 5, silenceTimeout = 10;
        double pingInterval = 1;
        double tick = 0.01;  // how often it looks for messages that must be sent again
    };
    virtual ~UdpPort() = default;
    Event<> opened;
    Event<std::string> received;
    Event<End> closed;  // once
    /// `hello` is the first message that goes out. The link then opens only with the server's reply to it, which may
    /// be empty.
    virtual void Open(const std::string& host, int port, Options options) = 0;
    virtual void Send(std::string message, bool reliable = true) = 0;
    /// What was sent before still arrives.
    virtual void Close() = 0;
    virtual bool IsOpen() const = 0;
    virtual double RoundTrip() const = 0;  // seconds
    static std::unique_ptr<UdpPort> Make();
};

}  // namespace engine

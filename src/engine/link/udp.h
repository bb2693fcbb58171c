#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// A message link over UDP; reliable messages arrive in order. The server speaks first: the link counts as open with
/// its greeting, an empty message, because what is sent earlier may be lost for seconds.
class UdpPort {
public:
    struct Options {
        std::string hello;
        double connect_timeout = 5, silence_timeout = 10;
        double ping_interval = 1;
    };
    virtual ~UdpPort() = default;
    Event<> opened;
    Event<std::string> received;
    Event<bool, std::string> closed;  // whether this side asked for it, and the cause; once
    /// `hello` is the first message that goes out. The link then opens only with the server's answer to it, which may
    /// be empty; a server that closes it instead has "refused".
    virtual void Open(const std::string& host, int port, Options options) = 0;
    virtual void Send(std::string message, bool reliable = true) = 0;
    /// What was sent before still arrives.
    virtual void Close() = 0;
    virtual bool IsOpen() const = 0;
    virtual double RoundTrip() const = 0;  // seconds
    static std::unique_ptr<UdpPort> Make();
};

}  // namespace engine

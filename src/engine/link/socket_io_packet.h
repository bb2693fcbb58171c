#pragma once
#include <optional>

#include "engine/kernel/json.h"

namespace engine {

/// One packet of Socket.IO protocol 5, texts only, as client and server write it.
struct SocketIoPacket {
    enum Type { Connect, Disconnect, Event, Ack, Refused } type = Event;
    std::string space = "/";
    std::optional<std::uint64_t> id;  // of the acknowledgement that is asked for or given; 0 counts
    Json data;

    std::string Text() const;
    /// Nothing when it breaks the protocol: the connection is to be closed then.
    static std::optional<SocketIoPacket> Read(std::string_view text);
    /// Peers close the connection on an event named like one of the protocol's own.
    static bool Reserved(std::string_view event);
};

}  // namespace engine

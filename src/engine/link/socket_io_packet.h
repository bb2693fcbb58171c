#pragma once
#include <optional>

#include "engine/kernel/json.h"

namespace engine {

/// One packet of Socket.IO protocol 5, text only, as client and server write it.
struct SocketIoPacket {
    enum Type { Connect, Disconnect, Event, Ack, Refused } type = Event;
    std::string space = "/";
    std::optional<std::uint64_t> id;  // of the acknowledgement that is requested or given; 0 is a valid id
    Json data;

    std::string Text() const;
    /// Nothing for a packet that breaks the protocol; the caller then closes the connection.
    static std::optional<SocketIoPacket> Read(std::string_view text);
    /// For the header of a binary event or acknowledgement: how many binary frames follow it.
    static std::optional<std::size_t> AttachmentCount(std::string_view text);
    /// Peers close the connection on an event named like one of the protocol's own.
    static bool Reserved(std::string_view event);
};

}  // namespace engine

/*
 * Translates between a packet and its text frame, and refuses frames that break the protocol. Text
 * writes what Read takes apart: the message type 4, the packet type, namespace, id and JSON data.
 * Read rejects binary packets, so a caller that wants to skip them asks AttachmentCount first.
 */
#include "engine/link/socket_io_packet.h"

#include <algorithm>
#include <charconv>

namespace engine {

bool SocketIoPacket::Reserved(std::string_view event) {
    static constexpr std::string_view names[] = {"connect",       "connect_error", "disconnect",
                                                 "disconnecting", "newListener",   "removeListener"};
    return std::ranges::find(names, event) != std::end(names);
}

std::string SocketIoPacket::Text() const {
    std::string text = {'4', char('0' + type)};
    // Event "hi" with id 12 in "/chat" becomes 42/chat,12["hi"]. The main namespace is left out,
    // which Read takes as "/".
    if (space != "/") text += space + ",";
    if (id) text += std::to_string(*id);
    if (!data.IsNull()) text += data.Text();
    return text;
}

std::optional<std::size_t> SocketIoPacket::AttachmentCount(std::string_view text) {
    if (!text.starts_with("45") && !text.starts_with("46")) return {};
    std::size_t count = 0;
    const char* last = text.data() + text.size();
    auto [end, error] = std::from_chars(text.data() + 2, last, count);
    // "452-[...]" gives 2; a header without digits or dash gives nothing.
    if (error != std::errc() || end == last || *end != '-') return {};
    return count;
}

std::optional<SocketIoPacket> SocketIoPacket::Read(std::string_view text) {
    if (text.size() < 2 || text[0] != '4' || text[1] < '0' || text[1] > '4') return {};
    SocketIoPacket packet{.type = Type(text[1] - '0')};
    text.remove_prefix(2);
    if (text.starts_with('/')) {
        // "40/chat" has no comma, so the name reaches to the end. Both calls of min keep the
        // positions inside the text.
        auto end = std::min(text.find(','), text.size());
        packet.space = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    std::uint64_t id = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), id);
    // Without digits there is simply no id and `end` stays at the start, but an id too large for
    // 64 bits invalidates the packet.
    if (fault == std::errc::result_out_of_range) return {};
    if (fault == std::errc()) packet.id = id;
    text.remove_prefix(std::size_t(end - text.data()));
    if (!text.empty()) {
        auto data = Json::TryParse(text);
        if (!data || data->IsNull()) return {};
        packet.data = std::move(*data);
    }
    auto valid = [&] {
        const Json& data = packet.data;
        switch (packet.type) {
        case Connect: return data.IsNull() || data.IsMap();
        case Disconnect: return data.IsNull();
        case Event:
            if (!data.IsList() || data.Size() == 0) return false;
            return data[0].IsNumber() || (data[0].IsString() && !Reserved(data[0].String()));
        case Ack: return packet.id && data.IsList();
        case Refused: return data.IsMap() || data.IsString();
        }
        return false;
    };
    return valid() ? std::optional(std::move(packet)) : std::nullopt;
}

}  // namespace engine

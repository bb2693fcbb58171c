#pragma once
#include "hosted/wire/command_data.h"

namespace hosted {

/// Travels as "hh:mm:ss", with a fraction when it is not whole.
struct TimeOfDay {
    foundation::TimeSpan sinceMidnight{};

    /// Wraps around at midnight.
    static TimeOfDay Of(foundation::TimeSpan time);
};

}  // namespace hosted

template <> struct engine::JsonForm<hosted::TimeOfDay> {
    static void Read(const Json& from, hosted::TimeOfDay& to);
    static Json Write(const hosted::TimeOfDay& time);
};

namespace hosted {

struct ChatMessageSender {
    std::string profileName, avatarId;
    int logicalId = 0;
    std::string roleName;  // empty while the role is secret
    RoleList role = RoleList::Default;
    std::string uuid;
    FIELDS((profileName, "pn"), (avatarId, "ad"), (logicalId, "lg"), (roleName, "nn"), (role, "nr"), (uuid, "ru"))
};

struct ChatMessage {
    std::string message;
    TimeOfDay timeSpan;  // UTC on the wire
    ChatMessageSender sender;
    FIELDS((message, "m"), (timeSpan, "ts"), (sender, "sd"))
};
using ChatMessages = std::vector<ChatMessage>;

struct GroupChatCommandData : CommandDataOf<OpCode::ShowMessageGroup, "ShowMessageGroupCommand_Photon"> {
    ChatMessage msg;
    DERIVED_FIELDS(CommandData, msg)
    bool Fits(const TableShape& table) const { return table.Seat(msg.sender.logicalId); }
};

struct GetChatHistoryCommandData : CommandDataOf<OpCode::GetChatHistory, "GetChatHistoryCommand_Photon"> {
    ChatMessages chatHistory;
    DERIVED_FIELDS(CommandData, chatHistory)
};

}  // namespace hosted

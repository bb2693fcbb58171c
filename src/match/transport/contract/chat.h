/*
 * Describes a chat room as nested records: a history holds messages, and a message holds its text,
 * its time and its sender. Who joins brings the history along, and after that messages come singly
 * in the same ChatMessage form.
 */
#pragma once
#include "match/transport/contract/types.h"

namespace match {

// The match's chat room. Its requests are in session.h.

namespace Chat {
struct ChatMessageSender : Record {
    std::string ProfileName, AvatarId;
    int LogicalId = 0;
    RoleType RoleName{};
    FIELDS(ProfileName, AvatarId, LogicalId, RoleName)
};
struct ChatMessage : Record {
    std::string Message;
    foundation::TimeSpan TimeSpan{};
    ChatMessageSender Sender;
    FIELDS(Message, TimeSpan, Sender)
};
struct ChatHistory : Record {
    std::vector<ChatMessage> ChatMessages;
    FIELDS(ChatMessages)
};
}  // namespace Chat

struct JoinedChatResponse : Response {
    int JoinedPlayer = 0;
    std::string ChannelId;
    Chat::ChatHistory History;
    DERIVED_FIELDS(Response, JoinedPlayer, ChannelId, History)
};
struct SendMessageResponse : Response {
    Chat::ChatMessage Message;
    DERIVED_FIELDS(Response, Message)
};

}  // namespace match

/// "1.02:03:04.5": days, hours, minutes, seconds.
template <> struct engine::JsonForm<foundation::TimeSpan> {
    // The sign, the days and the fraction may be missing. Text of another form throws JsonError,
    // and the target then keeps its old value.
    static void Read(const Json& from, foundation::TimeSpan& to);
    // Leaves out days and fraction when they are zero.
    static Json Write(foundation::TimeSpan span);
};

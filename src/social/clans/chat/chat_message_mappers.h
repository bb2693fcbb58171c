#pragma once
#include "chat/application/chat_ports.h"
#include "social/clans/chat/chat_rest_records.h"

// From the server's records to the chat's messages. What is not to be shown gives none; what is malformed throws
// engine::JsonError.
namespace social::clans {

/// A notice's id in the timeline is this and its number.
inline constexpr const char* kNoticeIdPrefix = "notification:";

/// Tells a notification in the words of the clan's history.
struct ClanChatNotificationMapper {
    using Content = std::optional<chat::ClanEventChatContent>;
    /// A party is a name, or an object with "profile_name".
    static Content Map(const std::string& notificationType, const engine::Json& initiator, const engine::Json& target,
                       std::optional<std::int64_t> extendDuration);
};

class ChatRestMessageMapper {
public:
    explicit ChatRestMessageMapper(chat::ChatClientMessageIdProvider& ids) : ids_(ids) {}
    std::optional<chat::ChatMessage> Map(const ChatRestMessageDto& dto) const;
    /// Oldest first. A malformed message is logged and left out.
    chat::ChatMessages Map(const ChatRestHistoryDto& dto, chat::ChatHistoryDirection direction) const;

private:
    chat::ChatClientMessageIdProvider& ids_;
};

class ChatSocketMessageMapper {
public:
    explicit ChatSocketMessageMapper(chat::ChatClientMessageIdProvider& ids) : messages_(ids) {}
    std::optional<chat::ChatMessage> MapMessage(const ChatSocketEventEnvelopeDto& envelope,
                                                const std::string& expectedEventName) const;
    chat::ChatServerMessageId MapDeletedMessageId(const ChatSocketEventEnvelopeDto& envelope,
                                                  const std::string& expectedEventName) const;
    /// It has the server id that the history gives the same notification.
    std::optional<chat::ChatMessage> MapNotification(const ChatSocketNotificationEnvelopeDto& envelope,
                                                     const std::string& expectedEventName) const;

private:
    ChatRestMessageMapper messages_;
};

}  // namespace social::clans

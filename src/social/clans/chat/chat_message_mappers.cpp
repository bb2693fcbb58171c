/*
 * Turns the chat server's records into the chat's own messages, for pages of history and for
 * single socket events. Every message is built by ChatRestMessageMapper: a socket message is
 * handed to it as it came, and a socket notification is first rebuilt as a "notif" record, so one
 * set of rules decides ids, content and metadata. Notifications get their words from an action and
 * the strategy chosen for it. JsonError is caught only while a page of history is mapped; from the
 * socket methods it reaches the caller.
 */
#include "social/clans/chat/chat_message_mappers.h"

#include "foundation/util/log.h"
#include "social/clans/screens/page/clan_action_message_strategy_factory.h"
#include "social/clans/server/clan_notification_action_factory.h"

namespace social::clans {

using chat::ChatMessage;
using chat::IsBlankText;
using engine::Json;
using engine::JsonError;

namespace {

constexpr const char* kNotificationMessageType = "notif";
constexpr const char* kBlankMessageText = "ERRORRRRRR";

// Both shapes of a party come out alike, so the action factory sees one form: "Ana" and
// {"profile_name": "Ana"} both give {"profile_name": "Ana"}. A blank or missing name gives an
// empty Json.
Json CreateUserData(const Json& party) {
    const std::string name = party.Or(party.Get("profile_name", ""));
    return IsBlankText(name) ? Json() : Json{{"profile_name", name}};
}

// These types must have a sender.id, and they are the only ones that MapMessage lets through.
bool IsWrittenByMember(const ChatRestMessageDto& dto) {
    return dto.message_type == "text" || dto.message_type == "sticker";
}

// An empty result makes the caller drop the message. That happens to a sticker without a slug,
// which falls through to the last test and fails it by its type, to a notification without an id,
// and to an unknown type.
std::optional<chat::ChatMessageContent> MessageContentOf(const ChatRestMessageDto& dto) {
    const ChatRestMetadataDto& metadata = dto.metadata;
    // A blank text is replaced, not dropped, so the message keeps its id and its place in the
    // timeline.
    if (dto.message_type == "text")
        return chat::TextChatContent(IsBlankText(dto.message) ? kBlankMessageText : dto.message);
    if (dto.message_type == "sticker" && !IsBlankText(metadata.sticker_slug))
        return chat::StickerChatContent(metadata.sticker_slug);
    // ChatRestMessageMapper::Map dereferences metadata.id once there is content, so a notification
    // without an id must stop here.
    if (dto.message_type != kNotificationMessageType || !metadata.id) return std::nullopt;
    return ClanChatNotificationMapper::Map(metadata.notification_type, metadata.initiator, metadata.target,
                                           metadata.extend_duration);
}

// Only the client id is sure to be present. Blank values are left out, so a reader must expect the
// other keys to be missing.
chat::ChatMetadata MessageMetadataOf(const ChatRestMessageDto& dto, const chat::ChatClientMessageId& clientId) {
    using Entry = chat::ChatMessageMetadata;
    chat::ChatMetadata metadata{{"client_message_id", clientId.Value}};
    const auto add = [&](const char* key, const std::string& value) {
        if (!IsBlankText(value)) metadata.emplace_back(key, value);
    };
    add(Entry::SENDER_NAME_KEY, dto.sender.profile_name);
    add(Entry::SENDER_THEME_KEY, account::ProfileThemeReader::ReadThemeName(dto.sender.profile_theme));
    add(Entry::AVATAR_ID_KEY, dto.sender.avatar.current);
    add(chat::ChatSentTime::Key, dto.client_sent_time);
    return metadata;
}

std::optional<chat::ChatMessageReply> MessageReplyOf(const ChatRestReplyDto& quoted) {
    // reply_to is a plain member and exists for every message; a blank lookup_id is what tells
    // that nothing was quoted.
    if (IsBlankText(quoted.lookup_id)) return std::nullopt;
    const bool isSticker = quoted.message_type == "sticker";
    return chat::ChatMessageReply{.MessageId = chat::ChatServerMessageId(quoted.lookup_id),
                                  .AuthorId = quoted.sender,
                                  .Excerpt = isSticker ? "" : quoted.message,
                                  .IsSticker = isSticker};
}

// A wrong name throws here, whereas MapNotification answers a mismatch with none.
void CheckEventName(const ChatSocketEventEnvelopeDto& envelope, const std::string& expectedEventName) {
    if (envelope.event_name != expectedEventName)
        throw JsonError("Chat socket envelope event_name did not match its registered event channel.");
}

}  // namespace

// The factory makes an action from the type and the parties, and the strategy for that action
// writes the sentence. A type without an action, or a blank sentence, gives none. The kind stays
// Unknown because the finished sentence travels under "message".
ClanChatNotificationMapper::Content ClanChatNotificationMapper::Map(const std::string& notificationType,
                                                                    const Json& initiator, const Json& target,
                                                                    std::optional<std::int64_t> extendDuration) {
    const auto action = ClanNotificationActionFactory::Create(notificationType, CreateUserData(initiator),
                                                              CreateUserData(target), extendDuration, 0);
    if (!action) return std::nullopt;
    const std::string sentence = ClanActionMessageStrategyFactory::GetStrategy(*action).CreateMessage(*action).message;
    if (IsBlankText(sentence)) return std::nullopt;
    return chat::ClanEventChatContent{chat::ClanEventKind::Unknown, {{"message", sentence}}};
}

std::optional<ChatMessage> ChatRestMessageMapper::Map(const ChatRestMessageDto& dto) const {
    const bool isNotification = dto.message_type == kNotificationMessageType;
    // These checks run before the content is looked at, so a record of unknown type with a blank
    // lookup_id throws and is not quietly dropped. Notifications are exempt because their server
    // id is built from metadata.id.
    if (!isNotification && IsBlankText(dto.lookup_id))
        throw JsonError("A successful chat response must contain lookup_id.");
    if (IsWrittenByMember(dto) && !dto.sender.id) throw JsonError("A successful chat response must contain sender.id.");
    const auto content = MessageContentOf(dto);
    if (!content) return std::nullopt;

    const std::string& sentId = dto.metadata.client_message_id;
    // A client id in the record is kept; otherwise the provider gives one. This comes after the
    // content check, so dropped records use up no id.
    const auto clientId = IsBlankText(sentId) ? ids_.Create() : chat::ChatClientMessageId(sentId);
    // Notification 42 becomes "notification:42". The dereference relies on MessageContentOf having
    // refused a notification without an id.
    const chat::ChatServerMessageId serverId(isNotification ? kNoticeIdPrefix + std::to_string(*dto.metadata.id)
                                                            : dto.lookup_id);
    const chat::ChatMessageReactions reactions({dto.reactions.begin(), dto.reactions.end()}, dto.my_reaction);
    // Author 0 is left for notifications, which may have no sender; a text or sticker without
    // sender.id has already thrown.
    const auto message =
        ChatMessage::Confirmed(serverId, clientId, {dto.sender.id.value_or(0)}, *content,
                               MessageMetadataOf(dto, clientId), MessageReplyOf(dto.reply_to), reactions);
    // The record already holds the edited text, so EditText gets the message's own text again.
    // edited_at counts only as blank or not, and its value is not carried over. The AsText test
    // also guards the dereference below.
    const bool isEdited = message.AsText() && !IsBlankText(dto.edited_at);
    return isEdited ? message.EditText(*message.AsText()) : message;
}

chat::ChatMessages ChatRestMessageMapper::Map(const ChatRestHistoryDto& dto,
                                              chat::ChatHistoryDirection direction) const {
    // A response without the list is an error, while an empty list gives an empty page.
    if (!dto.results) throw JsonError("A successful chat history response must contain results.");
    chat::ChatMessages page;
    for (const ChatRestMessageDto& result : *dto.results) {
        // The try stands inside the loop so that a malformed record costs only itself. Other
        // exceptions still end the whole page.
        try {
            if (auto message = Map(result)) page.push_back(std::move(*message));
        } catch (const JsonError& error) {
            foundation::LogWarning("[ClanChat] A message of the history was skipped: {}", error.what());
        }
    }
    // Results come in the request's direction, so a Previous page arrives newest first: 9, 8, 7 is
    // turned into 7, 8, 9. A Next page is already in order.
    if (direction == chat::ChatHistoryDirection::Previous) std::ranges::reverse(page);
    return page;
}

std::optional<ChatMessage> ChatSocketMessageMapper::MapMessage(const ChatSocketEventEnvelopeDto& envelope,
                                                               const std::string& expectedEventName) const {
    CheckEventName(envelope, expectedEventName);
    if (!envelope.message) throw JsonError("A chat socket message event must contain message.");
    // Notifications are dropped on this path; MapNotification handles them from their own
    // envelope.
    return IsWrittenByMember(*envelope.message) ? messages_.Map(*envelope.message) : std::nullopt;
}

chat::ChatServerMessageId ChatSocketMessageMapper::MapDeletedMessageId(const ChatSocketEventEnvelopeDto& envelope,
                                                                       const std::string& expectedEventName) const {
    CheckEventName(envelope, expectedEventName);
    // Only lookup_id matters for a deletion, so the type and sender of the message are not
    // checked.
    if (!envelope.message || IsBlankText(envelope.message->lookup_id))
        throw JsonError("A message_deleted socket event must contain message.lookup_id.");
    return chat::ChatServerMessageId(envelope.message->lookup_id);
}

std::optional<ChatMessage> ChatSocketMessageMapper::MapNotification(const ChatSocketNotificationEnvelopeDto& envelope,
                                                                    const std::string& expectedEventName) const {
    const ChatSocketNotificationMetadataDto& notice = envelope.metadata;
    // Both names must match, because notification_type goes on to choose the words of the message.
    if (envelope.event_name != expectedEventName || notice.notification_type != expectedEventName) return std::nullopt;
    // The history's own rules then apply: without an id there is no message, and the client id
    // comes from the provider because none is set here. extend_duration is lifted out of the
    // notice's inner metadata to where the REST record has it.
    return messages_.Map(ChatRestMessageDto{.message_type = kNotificationMessageType,
                                            .metadata = {.id = notice.id,
                                                         .notification_type = notice.notification_type,
                                                         .extend_duration = notice.metadata.extend_duration,
                                                         .initiator = notice.initiator,
                                                         .target = notice.target}});
}

}  // namespace social::clans

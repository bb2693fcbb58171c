/*
 * Builds the chat's values and checks them. Text ids, metadata keys, and text and sticker contents
 * go through one blank check in their constructors, which throw instead of building a blank value.
 * Messages start in Pending or Confirmed and change by copying: each transition first looks at the
 * server id, throws when the state forbids the step, and leaves the original as it was. The
 * remaining functions derive texts from a message or a clock, such as sent times, the sender's
 * name and the quote for a reply.
 */
#include "chat/domain/chat_message.h"

#include "engine/device/device.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"

namespace chat {
namespace {

bool IsWhiteSpace(char32_t c) {
    // U+200B lies just outside both the range and this list, so a text of zero-width spaces alone
    // doesn't count as blank.
    constexpr std::u32string_view kSpaces = U" \t\n\v\f\r\x85\u00A0\u1680\u2028\u2029\u202F\u205F\u3000";
    return (c >= 0x2000 && c <= 0x200A) || kSpaces.find(c) != kSpaces.npos;
}

std::string NotBlank(std::string text, const char* complaint) {
    if (IsBlankText(text)) throw std::invalid_argument(complaint);
    return text;
}

}  // namespace

bool IsBlankText(std::string_view text) {
    // Read moves the position past the character it decodes, so the loop has no step of its own.
    // An empty text never enters it and is blank.
    for (std::size_t at = 0; at < text.size();)
        if (!IsWhiteSpace(engine::utf8::Read(text, at))) return false;
    return true;
}

ChatClientMessageId::ChatClientMessageId(std::string value)
    : Value(NotBlank(std::move(value), "Client message id cannot be empty.")) {}
ChatServerMessageId::ChatServerMessageId(std::string value)
    : Value(NotBlank(std::move(value), "Server message id cannot be empty.")) {}
// Only the key is checked. A value may be empty, so whoever reads one has to allow for that.
ChatMessageMetadata::ChatMessageMetadata(std::string key, std::string value)
    : Key(NotBlank(std::move(key), "Metadata key cannot be empty.")), Value(std::move(value)) {}
TextChatContent::TextChatContent(std::string text) : Text(NotBlank(std::move(text), "Text message cannot be empty.")) {}
StickerChatContent::StickerChatContent(std::string stickerId)
    : StickerId(NotBlank(std::move(stickerId), "Sticker id cannot be blank.")) {}

// Shifts the UTC time by the offset and writes the shifted clock with the offset behind it: 05:00
// with 210 becomes 08:30 and "+03:30". The sign is written apart from the absolute offset, because
// -210 / 60 and -210 % 60 would both carry a minus.
ChatMetadata ChatSentTime::At(foundation::DateTime time, int utcOffsetMinutes) {
    using namespace std::chrono;
    const auto local = time + minutes(utcOffsetMinutes);
    // floor rounds down even before 1970, so the clock below never gets a negative remainder.
    const year_month_day date(floor<days>(local));
    const hh_mm_ss clock(local - floor<days>(local));
    const int offset = std::abs(utcOffsetMinutes);
    return {ChatMessageMetadata(
        Key, fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}0000{}{:02}:{:02}", int(date.year()),
                         unsigned(date.month()), unsigned(date.day()), clock.hours().count(), clock.minutes().count(),
                         clock.seconds().count(), clock.subseconds().count(), utcOffsetMinutes < 0 ? '-' : '+',
                         offset / 60, offset % 60))};
}

ChatMetadata ChatSentTime::Now() {
    return At(foundation::Utility::GetDateTimeUtc(), engine::Device::Get().UtcOffsetMinutes());
}

ChatMessageReactions::ChatMessageReactions(const CountList& counts, std::string mine) {
    // Entries are filtered before they are stored, so a later count of 0 doesn't erase an earlier
    // 3 of the same reaction.
    for (auto& [reaction, count] : counts)
        if (count > 0 && !IsBlankText(reaction)) Counts[reaction] = count;
    if (!IsBlankText(mine)) Mine = std::move(mine);
}

ChatMessageReactions ChatMessageReactions::WithMyReaction(const std::string& reaction) const {
    auto counts = Counts;
    // With a:1, b:2 and Mine a, choosing b gives a:0, b:3, and the constructor drops a. A blank
    // choice is counted here, too, and dropped there. Without the check, choosing a Mine that has
    // no count would go to -1, back to 0, and vanish.
    if (counts.contains(Mine)) --counts[Mine];
    ++counts[reaction];
    return {CountList(counts.begin(), counts.end()), reaction};
}

ChatMessage ChatMessage::Pending(ChatClientMessageId clientMessageId, ChatParticipantId authorId,
                                 ChatMessageContent content, ChatMetadata metadata,
                                 std::optional<ChatMessageReply> reply) {
    return {.ClientMessageId = std::move(clientMessageId),
            .AuthorId = authorId,
            .Content = std::move(content),
            .Metadata = std::move(metadata),
            .Reply = std::move(reply)};
}

ChatMessage ChatMessage::Confirmed(ChatServerMessageId serverMessageId, ChatClientMessageId clientMessageId,
                                   ChatParticipantId authorId, ChatMessageContent content, ChatMetadata metadata,
                                   std::optional<ChatMessageReply> reply, ChatMessageReactions reactions) {
    auto message =
        Pending(std::move(clientMessageId), authorId, std::move(content), std::move(metadata), std::move(reply));
    // The server id and the state are set together, since the other methods take the id alone as
    // the sign of a confirmed message.
    message.ServerMessageId = std::move(serverMessageId);
    message.DeliveryState = ChatMessageDeliveryState::Confirmed;
    message.Reactions = std::move(reactions);
    return message;
}

ChatMessage ChatMessage::MarkFailed() const {
    // Only the server id is tested, so marking a failed message again is allowed and changes
    // nothing.
    if (ServerMessageId) throw std::logic_error("Confirmed messages cannot be marked as failed.");
    ChatMessage failed = *this;
    failed.DeliveryState = ChatMessageDeliveryState::Failed;
    return failed;
}

ChatMessage ChatMessage::EditText(TextChatContent content) const {
    if (!ServerMessageId) throw std::logic_error("Pending messages cannot be edited.");
    if (!AsText()) throw std::logic_error("Only text messages can be edited.");
    ChatMessage edited = *this;
    edited.Content = std::move(content);
    edited.IsEdited = true;
    return edited;
}

ChatMessage ChatMessage::WithReactions(ChatMessageReactions reactions) const {
    if (!ServerMessageId) throw std::logic_error("Only confirmed messages have reactions.");
    ChatMessage changed = *this;
    changed.Reactions = std::move(reactions);
    return changed;
}

// The pointer leads into this message's metadata and is good only while that stays unchanged. An
// entry with an empty value is found, too, and isn't null.
const std::string* ChatMessage::FindMetadata(std::string_view key) const {
    for (auto& entry : Metadata)
        if (entry.Key == key) return &entry.Value;
    return nullptr;
}

std::string SenderNameOf(const ChatMessage& message) {
    const std::string* name = message.FindMetadata(ChatMessageMetadata::SENDER_NAME_KEY);
    return name ? *name : std::to_string(message.AuthorId.Value);
}

// The quote copies its texts, so later edits of the message don't reach it. A sticker leaves the
// excerpt empty and sets IsSticker, from which the timeline makes a label.
ChatMessageReply ReplyQuoteOf(const ChatMessage& message) {
    return {.MessageId = message.ServerMessageId,
            .AuthorId = message.AuthorId.Value,
            .AuthorName = SenderNameOf(message),
            .Excerpt = message.AsText() ? message.AsText()->Text : "",
            .IsSticker = message.AsSticker() != nullptr};
}

std::string ClientSentTime() {
    std::string time = foundation::FormatDateTime(foundation::Utility::GetDateTimeUtc());
    // Puts four zeros before the closing Z, which turns milliseconds into seven digits: ".500Z"
    // becomes ".5000000Z".
    return time.insert(time.size() - 1, "0000");
}

}  // namespace chat

#pragma once
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/kernel/record.h"
#include "foundation/util/date_time.h"

/// The values of both chats. A text that is missing is empty. Bad values throw std::invalid_argument, transitions that
/// are not allowed std::logic_error.
namespace chat {

/// Empty, or nothing but Unicode white space.
bool IsBlankText(std::string_view text);

/// Made by the sender before a message goes out; the confirmation carries it back.
struct ChatClientMessageId {
    explicit ChatClientMessageId(std::string value);
    std::string Value;
    auto operator<=>(const ChatClientMessageId&) const = default;
};

struct ChatServerMessageId {
    explicit ChatServerMessageId(std::string value);
    std::string Value;
    auto operator<=>(const ChatServerMessageId&) const = default;
};

struct ChatParticipantId {
    int Value = 0;
    auto operator<=>(const ChatParticipantId&) const = default;
};

struct ChatMessageMetadata {
    // The keys that the timeline shows, besides ChatSentTime::Key.
    static constexpr const char* SENDER_NAME_KEY = "sender_name";
    static constexpr const char* SENDER_THEME_KEY = "sender_theme";
    static constexpr const char* AVATAR_ID_KEY = "avatar_id";

    ChatMessageMetadata(std::string key, std::string value);
    std::string Key, Value;
    bool operator==(const ChatMessageMetadata&) const = default;
};
using ChatMetadata = std::vector<ChatMessageMetadata>;

struct ChatSentTime {
    static constexpr const char* Key = "client_sent_time";
    /// One entry: "2026-03-21T08:30:00.0000000+03:30".
    static ChatMetadata At(foundation::DateTime time, int utcOffsetMinutes = 0);
    static ChatMetadata Now();
};

struct TextChatContent {
    explicit TextChatContent(std::string text);
    std::string Text;  // as it was typed
    bool operator==(const TextChatContent&) const = default;
};

struct StickerChatContent {
    explicit StickerChatContent(std::string stickerId);
    std::string StickerId;
    bool operator==(const StickerChatContent&) const = default;
};

enum class ClanEventKind {
    MemberJoined,
    MemberLeft,
    MemberKicked,
    TagRegistered,
    TagExtended,
    TagExpired,
    TagCanceled,
    InfoEdited,
    BecameOfficer,
    LevelReached,
    GameWon,
    SupporterRegistered,
    BecameLeader,
    DonationRequested,
    BannerBought,
    Unknown,  // its sentence is the parameter "message"
};

struct ClanEventChatContent {
    ClanEventKind Kind = ClanEventKind::Unknown;
    std::map<std::string, std::string> Parameters;
    bool operator==(const ClanEventChatContent&) const = default;
};

using ChatMessageContent = std::variant<TextChatContent, StickerChatContent, ClanEventChatContent>;

enum class ChatMessageDeliveryState { Pending, Failed, Confirmed };

/// The quote of the message that another one replies to.
struct ChatMessageReply {
    std::optional<ChatServerMessageId> MessageId;
    std::optional<int> AuthorId;
    std::string AuthorName, Excerpt;
    bool IsSticker = false, IsUnavailable = false;

    static ChatMessageReply Unavailable(std::optional<ChatServerMessageId> messageId) {
        return {.MessageId = std::move(messageId), .IsUnavailable = true};
    }
    bool operator==(const ChatMessageReply&) const = default;
    FIELDS(MessageId, AuthorId, AuthorName, Excerpt, IsSticker, IsUnavailable)
};

struct ChatMessageReactions {
    using CountList = std::vector<std::pair<std::string, int>>;

    ChatMessageReactions() = default;
    /// Drops blank reactions and counts below 1. Of a reaction that is listed twice, the last count holds.
    ChatMessageReactions(const CountList& counts, std::string mine);
    static ChatMessageReactions None() { return {}; }

    bool IsEmpty() const { return Counts.empty(); }
    ChatMessageReactions WithCounts(const CountList& counts) const { return {counts, Mine}; }
    /// Moves the player's own reaction; a blank one withdraws it.
    ChatMessageReactions WithMyReaction(const std::string& reaction) const;
    bool operator==(const ChatMessageReactions&) const = default;

    std::map<std::string, int> Counts;
    std::string Mine;
};

/// Made by Pending or Confirmed; each transition returns a changed copy. It has a server id exactly when confirmed.
struct ChatMessage {
    std::optional<ChatServerMessageId> ServerMessageId;
    ChatClientMessageId ClientMessageId;
    ChatParticipantId AuthorId;
    ChatMessageContent Content;
    ChatMessageDeliveryState DeliveryState = ChatMessageDeliveryState::Pending;
    bool IsEdited = false;
    ChatMetadata Metadata;
    std::optional<ChatMessageReply> Reply;
    ChatMessageReactions Reactions;

    static ChatMessage Pending(ChatClientMessageId clientMessageId, ChatParticipantId authorId,
                               ChatMessageContent content, ChatMetadata metadata = {},
                               std::optional<ChatMessageReply> reply = {});
    static ChatMessage Confirmed(ChatServerMessageId serverMessageId, ChatClientMessageId clientMessageId,
                                 ChatParticipantId authorId, ChatMessageContent content, ChatMetadata metadata = {},
                                 std::optional<ChatMessageReply> reply = {}, ChatMessageReactions reactions = {});

    ChatMessage MarkFailed() const;
    ChatMessage EditText(TextChatContent content) const;
    ChatMessage WithReactions(ChatMessageReactions reactions) const;

    // The content, or null when it is of another kind.
    const TextChatContent* AsText() const { return std::get_if<TextChatContent>(&Content); }
    const StickerChatContent* AsSticker() const { return std::get_if<StickerChatContent>(&Content); }
    const ClanEventChatContent* AsClanEvent() const { return std::get_if<ClanEventChatContent>(&Content); }
    /// The first value under the key, or null.
    const std::string* FindMetadata(std::string_view key) const;
    bool operator==(const ChatMessage&) const = default;
};
using ChatMessages = std::vector<ChatMessage>;

/// The name in the metadata, or else the author's id.
std::string SenderNameOf(const ChatMessage& message);
ChatMessageReply ReplyQuoteOf(const ChatMessage& message);

/// The server's now, as a message tells it: "2026-03-21T05:00:00.5000000Z".
std::string ClientSentTime();

}  // namespace chat

/// A message's id is stored as its text.
template <class Id>
requires(std::is_same_v<Id, chat::ChatServerMessageId> || std::is_same_v<Id, chat::ChatClientMessageId>)
struct engine::JsonForm<std::optional<Id>> {
    static void Read(const Json& from, std::optional<Id>& to) {
        to = chat::IsBlankText(from.String()) ? std::nullopt : std::optional(Id(from.String()));
    }
    static Json Write(const std::optional<Id>& from) { return from ? Json(from->Value) : Json(); }
};

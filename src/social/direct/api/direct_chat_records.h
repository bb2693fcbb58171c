/*
 * Carries the direct chat's data between JSON and the code that shows it: answers to calls, events
 * of the socket, and the message that is sent. The FIELDS list of a record binds its members to
 * JSON keys by their names, so a renamed member reads another key. Calls, conversations and socket
 * events share one message record, so the same mapper can turn it into a chat message wherever it
 * came from.
 */
#pragma once
#include "engine/kernel/strings.h"
#include "social/api/chat_requests.h"

/// What the direct chat's server sends and takes, named as in its JSON. A text that is missing is empty.
namespace social {

/// Message ids sort by age as text, and a missing one is before all others.
struct DirectChatMessageIds {
    // False for equal ids. Any id is after a missing one, and a missing one is after nothing.
    static bool IsAfter(const std::string& id, const std::string& other) { return id > other; }
    // A missing id is ruled out by itself: the empty text sorts before all others, so without the
    // test a message that has no id would pass as covered by any marker.
    static bool IsAtOrBefore(const std::string& id, const std::string& other) { return !id.empty() && id <= other; }
    static std::string Max(const std::string& left, const std::string& right) { return std::max(left, right); }
};

using DirectChatReactionCounts = std::map<std::string, int>;

// What a reply needs to draw its quote. For a sticker the mapper takes the excerpt as a caption
// and puts it behind the general word for stickers.
struct DirectChatReplyPreviewDto {
    std::string id, message_type, excerpt;
    std::optional<int> sender_id;
    engine::Json metadata;
    FIELDS(id, sender_id, message_type, excerpt, metadata)
};

struct DirectChatMessageDto {
    static constexpr const char *TextType = "text", *StickerType = "sticker";

    std::string id, client_msg_id, message_type, body, reply_to_id, my_reaction;
    int conversation_id = 0;
    std::optional<int> sender_id;  // nothing: the account is gone
    engine::Json metadata;
    bool is_reply = false, is_deleted = false;
    std::optional<DirectChatReplyPreviewDto> reply_preview;
    DirectChatReactionCounts reaction_counts;
    // The mapper treats a text as edited when edited_at is not blank, and uses client_sent_time
    // only where created_time is empty.
    std::string edited_at, client_sent_time, created_time;
    FIELDS(id, conversation_id, client_msg_id, sender_id, message_type, body, metadata, is_reply, reply_to_id,
           reply_preview, reaction_counts, my_reaction, edited_at, client_sent_time, created_time, is_deleted)

    bool IsSticker() const { return message_type == StickerType; }
    std::string SentStickerSlug() const { return ReadMetadata("sticker_slug"); }
    std::string StickerName() const { return ReadMetadata("sticker"); }
    // Null and blank values both become the empty text, so the mapper can go from one source of a
    // sticker's slug to the next by testing empty() alone.
    std::string ReadMetadata(std::string_view key) const {
        const std::string text = metadata[key].IsNull() ? "" : metadata[key].Or(metadata[key].Text());
        return engine::IsBlank(text) ? "" : text;
    }
};
using DirectChatMessages = std::vector<DirectChatMessageDto>;

using DirectChatAvatarDto = net::ChatAvatar;

struct DirectChatPeerDto {
    int id = 0, cup = 0;
    std::string zolvane_id, profile_name;
    DirectChatAvatarDto avatar;
    engine::Json profile_theme;
    FIELDS(kLenient, id, zolvane_id, avatar, profile_name, cup, profile_theme)
};

// Both peer and last_message may be nothing, so test them before use.
struct DirectChatConversationDto {
    int id = 0, unread_count = 0;
    std::string kind, updated_time;
    std::optional<DirectChatPeerDto> peer;  // nothing: the account is gone
    bool is_friend = false, muted = false;
    std::string last_read_id, last_delivered_id, peer_last_read_id, peer_last_delivered_id;
    std::optional<DirectChatMessageDto> last_message;
    FIELDS(id, kind, peer, is_friend, muted, unread_count, last_read_id, last_delivered_id, peer_last_read_id,
           peer_last_delivered_id, last_message, updated_time)
};

struct DirectChatErrorDto {
    std::string detail, code;
    FIELDS(kLenient, detail, code)
};

struct DirectChatSummaryDto {
    int total_unread = 0, unread_conversations = 0;
    FIELDS(total_unread, unread_conversations)
};

// One answer to a receipt renews two levels: this conversation's markers and unread count, and the
// totals inherited from the summary.
struct DirectChatReceiptResultDto : DirectChatSummaryDto {
    std::string last_read_id, last_delivered_id;
    int unread_count = 0;
    DERIVED_FIELDS(DirectChatSummaryDto, last_read_id, last_delivered_id, unread_count)
};

struct DirectChatReactionResultDto {
    std::string message_id, my_reaction;
    DirectChatReactionCounts reaction_counts;
    FIELDS(message_id, reaction_counts, my_reaction)
};

struct DirectChatReactionTypeDto {
    int id = 0, priority = 0;
    std::string name, slug, icon, visual_context;
    FIELDS(id, name, slug, icon, visual_context, priority)
};

struct DirectChatHideResultDto {
    std::vector<std::string> hidden;
    FIELDS(hidden)
};

struct DirectChatDeleteResultDto {
    std::vector<std::string> deleted;
    FIELDS(deleted)
};

struct DirectChatConfigurationDto {
    // A record made without any JSON allows all four features and has these limits.
    bool feature_enabled = true, stickers_enabled = true, reactions_enabled = true, editing_enabled = true;
    int max_message_length = 1000, max_metadata_bytes = 2048, hide_batch_limit = 100, report_text_max_length = 500;
    engine::Json client_content;
    FIELDS(feature_enabled, stickers_enabled, reactions_enabled, editing_enabled, max_message_length,
           max_metadata_bytes, hide_batch_limit, report_text_max_length, client_content)
};

// Has no FIELDS, so the call that sends it builds the JSON itself. The gateway fills Body for a
// text, or StickerId and StickerSlug for a sticker. An empty ReplyToId means that nothing is
// quoted.
struct DirectChatOutgoingMessage {
    std::string ClientMessageId, MessageType, Body, StickerId, StickerSlug, ReplyToId, ClientSentTime;
};

// The socket's payloads

struct DirectChatConnectedEvent {
    int data = 0;  // the player's id
    bool recovered = false, resyncRequired = false;
    std::int64_t recoveryWindowMs = 0;
    FIELDS(kLenient, data, recovered, resyncRequired, recoveryWindowMs)
};

// The kinds of event share this shape, so look at `type` before reading the rest: which members
// carry something depends on it.
struct DirectChatEvent {
    static constexpr const char *MessageCreated = "message_created", *MessageUpdated = "message_updated",
                                *MessageDeleted = "message_deleted", *ReactionChanged = "reaction_changed",
                                *Receipt = "receipt";

    std::string type, scope, message_id, reaction_type, last_read_id, last_delivered_id;
    int conversation_id = 0, player_id = 0;
    std::optional<DirectChatMessageDto> message;
    std::vector<std::string> message_ids;
    DirectChatReactionCounts reaction_counts;
    FIELDS(type, conversation_id, message, message_ids, scope, message_id, reaction_type, reaction_counts, player_id,
           last_read_id, last_delivered_id)

    bool Is(std::string_view wanted) const { return type == wanted; }
};

struct DirectChatErrorEvent {
    std::string event, error, message;
    bool ok = false;
    FIELDS(event, ok, error, message)
};

}  // namespace social

/*
 * Declares plain records whose FIELDS lists name the members to be read or written. They nest: a
 * history holds messages, a message holds its sender, metadata and quote, and one socket envelope
 * wraps that same message record while the other carries a notification in a shape of its own. The
 * records check nothing themselves; the mappers decide what a missing or blank value means.
 */
#pragma once
#include "engine/kernel/record.h"

// What the clan chat's server sends, over HTTP and over the socket. The members' names are the keys.
namespace social::clans {

struct ChatRestAssetVariantDto {
    std::string current;
    FIELDS(kLenient, current)
};

struct ChatRestSenderDto {
    // Optional, so that a missing id differs from 0; the mapper rejects a text or sticker without
    // it.
    std::optional<int> id;
    ChatRestAssetVariantDto avatar;
    std::string profile_name;
    engine::Json profile_theme;
    FIELDS(kLenient, id, avatar, profile_name, profile_theme)
};

struct ChatRestMetadataDto {
    std::optional<std::int64_t> id;  // of a notification
    // A blank client_message_id makes the mapper ask its provider for one.
    std::string client_message_id, sticker_slug, notification_type;
    std::optional<std::int64_t> extend_duration;  // seconds
    engine::Json initiator, target;               // a name, or a sender
    FIELDS(kLenient, id, client_message_id, sticker_slug, notification_type, extend_duration, initiator, target)
};

struct ChatRestReplyDto {
    // A blank lookup_id means that nothing is quoted.
    std::string lookup_id, message, message_type;
    std::optional<int> sender;
    FIELDS(kLenient, lookup_id, message, message_type, sender)
};

struct ChatRestMessageDto {
    ChatRestSenderDto sender;
    std::string lookup_id, message;
    std::string message_type;  // "text", "sticker" or "notif"
    ChatRestMetadataDto metadata;
    std::string client_sent_time, edited_at;
    ChatRestReplyDto reply_to;
    std::map<std::string, int> reactions;
    std::string my_reaction;
    FIELDS(kLenient, sender, lookup_id, message, message_type, metadata, client_sent_time, edited_at, reply_to,
           reactions, my_reaction)
};

struct ChatRestHistoryDto {
    // Optional, to tell a response without the list, which is an error, from an empty page.
    std::optional<std::vector<ChatRestMessageDto>> results;  // in the request's direction
    FIELDS(kLenient, results)
};

struct ChatRestReactionTypeDto {
    std::string name, slug, icon;
    FIELDS(kLenient, name, slug, icon)
};

struct ChatSocketEventEnvelopeDto {
    std::string event_name;
    std::optional<ChatRestMessageDto> message;
    FIELDS(kLenient, event_name, message)
};

struct ChatSocketNotificationDetailsDto {
    std::optional<std::int64_t> extend_duration;  // seconds
    FIELDS(kLenient, extend_duration)
};

// extend_duration sits one level deeper here than in ChatRestMetadataDto, so MapNotification has
// to move it.
struct ChatSocketNotificationMetadataDto {
    std::optional<std::int64_t> id;
    std::string notification_type;
    engine::Json initiator, target;
    ChatSocketNotificationDetailsDto metadata;
    FIELDS(kLenient, id, notification_type, initiator, target, metadata)
};

struct ChatSocketNotificationEnvelopeDto {
    std::string event_name;
    ChatSocketNotificationMetadataDto metadata;
    FIELDS(kLenient, event_name, metadata)
};

// What the client sends over the socket.
struct ChatSocketJoinRoomDto {
    std::string clan_id;
    FIELDS(clan_id)
};

}  // namespace social::clans

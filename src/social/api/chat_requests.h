#pragma once
#include "foundation/services/event_manager.h"
#include "foundation/util/date_time.h"
#include "net/http/main_server_request.h"
#include "net/socket/social_records.h"

/// The requests of the older one-to-one chat, and the paging envelopes of the direct chat.
namespace social {

struct ChatContact {
    int id = 0;
    std::string zolvane_id, profile_name, profile_theme;
    net::ChatAvatar avatar;
    FIELDS(kLenient, id, zolvane_id, profile_name, avatar)
    void AfterRead(const engine::Json& from);
};

struct GetChatsDto {
    std::string id, uuid, message;
    ChatContact sender, receiver;
    foundation::DateTime updated_time, created_time, client_sent_time;
    bool is_active = false, is_read = false, sender_delete = false, receiver_delete = false;
    FIELDS(kLenient, id, sender, receiver, uuid, is_active, updated_time, created_time, client_sent_time, message,
           is_read, sender_delete, receiver_delete)
};

struct GetChatsResponse {
    std::vector<GetChatsDto> getChats;
    int TotalDocs = 0;
    FIELDS(kLenient, (getChats, "result"), (TotalDocs, "total_docs"))
};

/// The query for a page of history. Raised as an event, it goes out on the social socket.
struct RequestToLoadOlderMessages : foundation::GameEvent {
    enum class directions { previous, next };

    RequestToLoadOlderMessages(std::string recipient, std::string messageId, directions direction, int limit)
        : offset(std::move(messageId)),
          direction(direction == directions::previous ? "previous" : "next"),
          recipient(std::move(recipient)),
          limit(std::to_string(limit)) {}

    std::string offset, direction, recipient, limit;
    FIELDS(offset, direction, recipient, limit)
};

struct ListChatsRequestAndResponse : net::Request<GetChatsResponse> {
    explicit ListChatsRequestAndResponse(const RequestToLoadOlderMessages& page)
        : Request(GET, Path("/api/social/chat/list?contact={}&offset={}&limit={}&direction={}", page.recipient,
                            page.offset, page.limit, page.direction)) {}
};

using GetConversationsResponse = std::vector<ChatContact>;
struct GetConversationsRequestAndResponse : net::Request<GetConversationsResponse> {
    GetConversationsRequestAndResponse() : Request(GET, "/api/social/chat/conversations/") {}
};

struct GetSummaryDto {
    ChatContact sender;
    int count = 0;
    FIELDS(kLenient, sender, count)
};
using GetSummaryResponse = std::vector<GetSummaryDto>;
struct GetSummaryRequestAndResponse : net::Request<GetSummaryResponse> {
    GetSummaryRequestAndResponse() : Request(GET, "/api/social/chat/summary/") {}
};

struct ReadChatResponse {
    std::vector<std::string> Ids;
    FIELDS(kLenient, (Ids, "chats"))
};
struct ReadChatsRequestAndResponse : net::Request<ReadChatResponse> {
    explicit ReadChatsRequestAndResponse(const std::vector<std::string>& chatIds)
        : Request(POST, "/api/social/chat/read/", {{"messages", engine::ToJson(chatIds)}}) {}
};

struct ReportChatResponse {
    ChatContact Reporter, Reported;
    std::string Message;
    FIELDS(kLenient, (Reporter, "Chat.reporter"), (Reported, "Chat.reported"), (Message, "Chat.message"))
};
struct ReportChatRequestAndResponse : net::Request<ReportChatResponse> {
    explicit ReportChatRequestAndResponse(const std::string& messageId)
        : Request(POST, Path("/api/social/chat/{}/report/", messageId)) {}
};

// The responses to both deletions are kept as they are.
using DeleteConversationResponse = engine::Json;
using DeleteChatsResponse = engine::Json;

struct DeleteConversationRequestAndResponse : net::Request<DeleteConversationResponse> {
    explicit DeleteConversationRequestAndResponse(int contact)
        : Request(DELETE, Path("/api/social/chat/delete_conversation/?contact={}", contact)) {}
};

struct DeleteChatsRequestAndResponse : net::Request<DeleteChatsResponse> {
    explicit DeleteChatsRequestAndResponse(const std::vector<int>& messages)
        : Request(DELETE, "/api/social/chat/delete_many/", {{"messages", engine::ToJson(messages)}}) {}
};

template <class Entry> struct DirectChatPageDto {
    std::string next, previous;
    std::vector<Entry> results;
    std::optional<int> total_unread, unread_conversations;
    FIELDS(next, previous, results, total_unread, unread_conversations)
};

struct DirectChatFeedCursor {
    std::string updated_after, after_id;
    FIELDS(kLenient, updated_after, after_id)
};

template <class Entry> struct DirectChatFeedDto {
    std::vector<Entry> results;
    bool has_more = false;
    std::optional<DirectChatFeedCursor> next;
    FIELDS(results, has_more, next)
};

}  // namespace social

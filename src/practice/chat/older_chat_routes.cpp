// The older chat's calls, about the same conversations. There a sticker is a text, and deleting only hides.
#include <limits>

#include "foundation/util/sticker_text.h"
#include "practice/chat/conversation.h"

namespace practice {
namespace {

using MessageId = Conversation::MessageId;
// Passed to Page as its limit to get the ids of a whole conversation.
constexpr int kAllMessages = std::numeric_limits<int>::max();

// Seeds first, so a player who has not opened either chat yet still gets the first conversations.
// The query sets no order for the rows.
std::vector<Conversation> ConversationsOf(Call& call) {
    SeedConversations(call.server, call.player);
    std::vector<Conversation> conversations;
    for (auto& row : call.store.Run("SELECT conversation FROM direct_members WHERE player = ?", {call.player}))
        conversations.emplace_back(call.server, row[0].Int(), call.player);
    return conversations;
}

// Finds the contact by walking through the player's conversations. Having none with that contact
// is no error: ListMessages then gives an empty list and DeleteConversation does nothing.
std::optional<Conversation> ConversationWithContact(Call& call) {
    for (const Conversation& conversation : ConversationsOf(call))
        if (conversation.peer == call.Number("contact", 0)) return conversation;
    return std::nullopt;
}

/// Refuses when the player is not in the message's conversation.
Conversation ConversationWithMessage(Call& call, MessageId message) {
    // The older calls name a message but no conversation, so the conversation is looked up from
    // the message.
    const auto found = call.store.Run("SELECT conversation FROM direct_messages WHERE id = ?", {message});
    if (found.empty()) throw Refusal(404, "message_not_found", "چنین پیامی نیست");
    return {call.server, found[0][0].Int(), call.player};
}

// A sticker named cat becomes the prefix, then cat, then a closing #. Other messages give their
// body, or an empty text when they have none.
std::string TextOf(const Json& message) {
    if (message["message_type"] != Json("sticker")) return message.Get("body", "");
    return fmt::format("{}{}#", foundation::kStickerPrefix, message["metadata"].Get("sticker", ""));
}

Json ListMessages(Call& call) {
    constexpr int kDefaultPage = 20, kLargestPage = 100;
    Json results = Json::Array();
    const auto conversation = ConversationWithContact(call);
    if (!conversation) return {{"result", results}, {"total_docs", 0}};

    const Json state = conversation->Describe();
    const Json own = call.players.Card(call.player);
    const int limit = std::clamp(call.Number("limit", kDefaultPage), 1, kLargestPage);
    // Here offset is a message id that Page goes on from, not a number of rows to skip.
    for (const MessageId id :
         conversation->Page(MessageIdOf(call.Query("offset")), call.Query("direction") == "next", limit)) {
        const Json message = conversation->Message(id);
        const bool isOwn = message["sender_id"] == Json(call.player);
        // An own message is read once the peer's mark has reached it, and a received one once the
        // player's own mark has. With a peer mark of 40, own message 38 counts as read and 41 does
        // not.
        const Json& readUpTo = state[isOwn ? "peer_last_read_id" : "last_read_id"];
        results.Add({{"id", message["id"]},
                     {"uuid", message["client_msg_id"]},
                     {"sender", isOwn ? own : state["peer"]},
                     {"receiver", isOwn ? state["peer"] : own},
                     {"is_active", true},
                     {"created_time", message["created_time"]},
                     {"client_sent_time", message["created_time"]},
                     {"updated_time", message.Has("edited_at") ? message["edited_at"] : message["created_time"]},
                     {"message", TextOf(message)},
                     {"is_read", MessageIdOf(readUpTo) >= id}});
    }
    // The total covers the whole conversation and not just this page, so all its ids are fetched
    // and counted.
    return {{"result", results}, {"total_docs", conversation->Page(0, /*ascending=*/false, kAllMessages).size()}};
}

Json ListContacts(Call& call) {
    Json contacts = Json::Array();
    for (const Conversation& conversation : ConversationsOf(call))
        if (const Json peer = conversation.Describe()["peer"]; !peer.IsNull()) contacts.Add(peer);
    return contacts;
}

// Conversations with nothing unread are left out, so Describe runs just for those in the answer.
Json CountUnread(Call& call) {
    Json summary = Json::Array();
    for (const Conversation& conversation : ConversationsOf(call))
        if (const int count = conversation.UnreadCount(); count > 0)
            summary.Add({{"sender", conversation.Describe()["peer"]}, {"count", count}});
    return summary;
}

// The ids may belong to different conversations, so each one is looked up and acknowledged by
// itself, as both delivered and read.
Json MarkRead(Call& call) {
    for (const MessageId message : call.Ids("messages"))
        ConversationWithMessage(call, message).Acknowledge(message, message);
    return {{"chats", call.body["messages"]}};
}

// The id in the path is a message's here, while in the newer routes it is a conversation's. Reason
// and text are passed empty, because this call reads neither.
Json Report(Call& call) {
    Conversation conversation = ConversationWithMessage(call, call.Id());
    conversation.Report(call.Id(), "", "");
    return {{"Chat",
             {{"reporter", call.players.Card(call.player)},
              {"reported", conversation.Describe()["peer"]},
              {"message", TextOf(conversation.Message(call.Id()))}}}};
}

Json DeleteConversation(Call& call) {
    if (auto conversation = ConversationWithContact(call))
        conversation->Hide(conversation->Page(0, /*ascending=*/false, kAllMessages));
    return Json::Object();
}

Json DeleteMessages(Call& call) {
    for (const MessageId message : call.Ids("messages"))
        ConversationWithMessage(call, message).Hide({message});
    return Json::Object();
}

}  // namespace

// The handlers query direct_members and direct_messages, so Conversation::CreateTables must have
// run before the first call. DirectChatRoutes does that.
void OlderChatRoutes(Server& on) {
    on.Get("/api/social/chat/list", ListMessages);
    on.Get("/api/social/chat/conversations/", ListContacts);
    on.Get("/api/social/chat/summary/", CountUnread);
    on.Post("/api/social/chat/read/", MarkRead);
    on.Post("/api/social/chat/{id}/report/", Report);
    on.On("DELETE", "/api/social/chat/delete_conversation/", DeleteConversation);
    on.On("DELETE", "/api/social/chat/delete_many/", DeleteMessages);
}

}  // namespace practice

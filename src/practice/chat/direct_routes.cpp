/*
 * Serves direct chat over HTTP and over the /chat socket space. A request becomes a Conversation
 * seen from the calling player's side, its input is checked against the flags and limits in
 * DirectChatRules, and the conversation's methods do the storing. A failed check throws Refusal,
 * which ends the handler. Lists can be read in pages by a cursor, or as a feed of changes after a
 * position of time and id. DirectChatRoutes is the entry point, and creates the tables before it
 * registers the handlers that query them.
 */
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/date_time.h"
#include "practice/chat/chat_presence.h"
#include "practice/chat/conversation.h"
#include "practice/short_text.h"
#include "practice/social/friends.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

using MessageId = Conversation::MessageId;
// Both change feeds must ask for this many rows, because FeedPage takes a page of this size as the
// sign that more may follow.
constexpr int kLargestChatPage = 100;

const Json& ChatSettings(const Call& call) { return DirectChatRules(call.server)["configuration"]; }

void RequireChatFeature(const Call& call, const char* flag, const char* code) {
    if (!ChatSettings(call)[flag].Bool()) throw Refusal(403, code, "فعلاً در دسترس نیست");
}

Conversation ConversationOf(Call& call) {
    RequireChatFeature(call, "feature_enabled", "chat_disabled");
    return {call.server, call.Id(), call.player};
}

// Counts characters, not bytes: each Read moves past one encoded character, so a Persian letter of
// two bytes adds one. A text of exactly the limit passes, and a missing member counts as an empty
// text.
std::string CheckedChatText(const Call& call, const char* member, const char* limit) {
    const std::string text = call.body.Get(member, "");
    int characters = 0;
    for (std::size_t at = 0; at < text.size(); ++characters)
        engine::utf8::Read(text, at);
    if (characters > ChatSettings(call)[limit].Int()) throw Refusal(400, "too_long", "متن خیلی بلند است");
    return text;
}

// Refuses the whole call when the list is too long instead of cutting it. The delete and hide
// routes both come through here, so hide_batch_limit bounds the two alike.
std::vector<MessageId> NamedMessages(const Call& call) {
    const Json& texts = call.body["message_ids"];
    if (!texts.IsList() || std::ssize(texts.Items()) > ChatSettings(call)["hide_batch_limit"].Int())
        throw Refusal(400, "invalid", "message_ids");
    std::vector<MessageId> messages;
    std::ranges::transform(texts.Items(), std::back_inserter(messages), MessageIdOf);
    return messages;
}

// A missing or unreadable time becomes the zero time point, which starts the feed from its
// beginning.
FeedPosition FeedPositionOf(const Call& call) {
    const auto time = foundation::ParseDateTime(call.Query("updated_after")).value_or(foundation::DateTime());
    return {time.time_since_epoch().count(), MessageIdOf(call.Query("after_id"))};
}

// The next position is that of the last change, or the caller's own when nothing changed, so a
// client can keep polling with it. This needs the changes in ascending order. With exactly 100
// changes has_more is true even if none are left, and the following page is then empty.
Json FeedPage(const Call& call, const std::vector<FeedPosition>& changes, std::function<Json(std::int64_t)> describe) {
    Json results = Json::Array();
    for (const FeedPosition& change : changes)
        results.Add(describe(change.id));
    const FeedPosition next = changes.empty() ? FeedPositionOf(call) : changes.back();
    return {{"results", results},
            {"has_more", changes.size() == kLargestChatPage},
            {"next", {{"updated_after", Timestamp(next.time)}, {"after_id", std::to_string(next.id)}}}};
}

// Seeds first, so that a new player's first conversations are counted too. Unread counts of 3, 0
// and 2 give a total of 5 in 2 conversations.
Json UnreadSummary(Call& call) {
    SeedConversations(call.server, call.player);
    int total = 0, conversations = 0;
    for (auto& row : call.store.Run("SELECT conversation FROM direct_members WHERE player = ?", {call.player})) {
        const int unread = Conversation(call.server, row[0].Int(), call.player).UnreadCount();
        total += unread;
        conversations += unread > 0;
    }
    return {{"total_unread", total}, {"unread_conversations", conversations}};
}

/// A page of the inbox. Its cursor is the number of conversations before it.
Json InboxPage(Call& call) {
    Json page = UnreadSummary(call);
    const int limit = std::clamp(call.Number("limit", kLargestChatPage), 1, kLargestChatPage);
    const int start = std::max(0, call.Number("cursor", 0));
    // The query value picks between two fixed strings and is not itself put into the SQL. The
    // conversation id breaks ties between equal times, so the order is fully determined.
    const std::string order =
        call.Query("direction") == "asc" ? "updated, conversation" : "updated DESC, conversation DESC";
    Json results = Json::Array();
    for (auto& row : call.store.Run(
             "SELECT conversation FROM direct_members WHERE player = ? ORDER BY " + order + " LIMIT ? OFFSET ?",
             {call.player, limit, start}))
        results.Add(Conversation(call.server, row[0].Int(), call.player).Describe());
    // A full page gives the next offset, such as 150 for start 100 and limit 50. A shorter page is
    // the last and gives null.
    page.Set("next", int(results.Size()) == limit ? Json(std::to_string(start + limit)) : Json());
    page.Set("results", results);
    return page;
}

Json InboxRoute(Call& call) {
    if (call.Query("updated_after").empty()) return InboxPage(call);
    SeedConversations(call.server, call.player);
    const FeedPosition after = FeedPositionOf(call);
    std::vector<FeedPosition> changes;
    // Row values compare by time first and by id on equal times. After (500, 7) come (500, 8) and
    // (501, 2), so conversations updated at the same moment are not lost between two pages.
    for (auto& row : call.store.Run("SELECT updated, conversation FROM direct_members WHERE player = ?"
                                    " AND (updated, conversation) > (?, ?) ORDER BY updated, conversation LIMIT ?",
                                    {call.player, after.time, after.id, kLargestChatPage}))
        changes.push_back({row[0].Int(), row[1].Int()});
    return FeedPage(call, changes, [&](auto id) { return Conversation(call.server, id, call.player).Describe(); });
}

Json OpenConversationRoute(Call& call) {
    RequireChatFeature(call, "feature_enabled", "chat_disabled");
    SeedConversations(call.server, call.player);
    const auto peer = call.body.Get<std::int64_t>("player_id", 0);
    if (!AreFriends(call.server, call.player, peer)) throw Refusal(403, "not_friends", "با هم دوست نیستید");
    return Conversation::Between(call.server, call.player, peer).Describe();
}

// With updated_after it returns changed messages in the feed's form. Otherwise it returns one page
// whose next is the last message's id, or null when the page is not full.
Json MessagesRoute(Call& call) {
    const Conversation conversation = ConversationOf(call);
    const auto describe = [&](MessageId message) { return conversation.Message(message); };
    if (!call.Query("updated_after").empty())
        return FeedPage(call, conversation.ChangesAfter(FeedPositionOf(call), kLargestChatPage), describe);

    const int limit = std::clamp(call.Number("limit", kLargestChatPage), 1, kLargestChatPage);
    const auto page = conversation.Page(MessageIdOf(call.Query("cursor")), call.Query("direction") == "asc", limit);
    Json::List results;
    std::ranges::transform(page, std::back_inserter(results), describe);
    return {{"results", results}, {"next", std::ssize(page) == limit ? MessageIdText(page.back()) : Json()}};
}

Json SendMessageRoute(Call& call) {
    Conversation conversation = ConversationOf(call);
    Conversation::Draft draft{.clientId = ShortText(call.Text("client_msg_id"), "client_msg_id"),
                              .clientTime = ShortText(call.body["client_sent_time"], "client_sent_time"),
                              .replyTo = MessageIdOf(call.body["reply_to_id"])};
    // A client that repeats a send with the same client_msg_id gets the earlier message back. This
    // comes before the body and sticker checks, so a repeat spends nothing, stores nothing and
    // triggers no second answer. An id of 0 means that none was found.
    if (const MessageId repeated = conversation.FindSent(draft.clientId)) return conversation.Message(repeated);
    if (call.Text("message_type") == "sticker")
        draft.sticker = OwnedStickerOf(call);
    else
        draft.body = CheckedMessageBody(call, "body");
    const MessageId message = conversation.Send(draft);
    LetPersonAnswer(call.server, conversation, message);
    return conversation.Message(message);
}

Json SetReactionRoute(Call& call) {
    RequireChatFeature(call, "reactions_enabled", "reactions_disabled");
    return ConversationOf(call).React(call.Id("message"), CheckedReaction(call));
}

Json ReceiptsRoute(Call& call) {
    Conversation conversation = ConversationOf(call);
    // Acknowledging comes first, so that both the state and the summary below are taken with the
    // new marks in place.
    conversation.Acknowledge(MessageIdOf(call.body["delivered_up_to"]), MessageIdOf(call.body["read_up_to"]));
    const Json state = conversation.Describe();
    Json result = UnreadSummary(call);
    for (const char* key : {"last_read_id", "last_delivered_id", "unread_count"})
        result.Set(key, state[key]);
    return result;
}

void MessageRoutes(Server& on) {
    const std::string messages = "/api/chat/conversations/{id}/messages/";
    on.Get(messages, MessagesRoute);
    on.Post(messages, SendMessageRoute);
    on.Post(messages + "delete/", [](Call& call) {
        ConversationOf(call).Delete(NamedMessages(call));
        return Json{{"deleted", call.body["message_ids"]}};
    });
    on.Post(messages + "hide/", [](Call& call) {
        ConversationOf(call).Hide(NamedMessages(call));
        return Json{{"hidden", call.body["message_ids"]}};
    });

    const std::string message = messages + "{message}/";
    // The editing flag and the conversation are checked before CheckedMessageBody, which spends
    // from the player's allowance, so those refusals cost nothing.
    on.On("PATCH", message, [](Call& call) {
        RequireChatFeature(call, "editing_enabled", "editing_disabled");
        Conversation conversation = ConversationOf(call);
        conversation.Edit(call.Id("message"), CheckedMessageBody(call, "body"));
        return conversation.Message(call.Id("message"));
    });
    on.On("DELETE", message, [](Call& call) {
        ConversationOf(call).Delete({call.Id("message")});
        return Json::Object();
    });
    on.On("PUT", message + "reaction/", SetReactionRoute);
    // An empty reaction stands for none. It does not go through CheckedReaction, which accepts
    // just the listed slugs, and does not ask for reactions_enabled.
    on.On("DELETE", message + "reaction/",
          [](Call& call) { return ConversationOf(call).React(call.Id("message"), ""); });
    on.Post(message + "report/", [](Call& call) {
        const std::string text = CheckedChatText(call, "text", "report_text_max_length");
        ConversationOf(call).Report(call.Id("message"), call.Text("reason"), text);
        return Json::Object();
    });
}

void ChatSocketEvents(Server& on) {
    auto& socket = on.Space("/chat");
    // No events are kept for a client that is away, so each one catches up from the feeds.
    socket.joined = [](Member& member) {
        member.Emit("connected", {Json{{"data", member.player}, {"recovered", false}, {"resyncRequired", true}}});
    };
    ServeChatPresence(on, "/chat", [&on](std::int64_t player) { return FriendsOf(on, player); });
    // The event name is captured by value, because the loop variable is gone when the handler
    // runs. The server is captured by reference and must outlive the handlers.
    for (const std::string event : {"typing_start", "typing_stop"})
        socket.events[event] = [&on, event](Member& member, const Json::List& arguments) {
            const auto id = arguments.empty() ? 0 : arguments[0].Get<std::int64_t>("conversation_id", 0);
            try {
                Conversation(on, id, member.player).SignalTyping(event);
            } catch (const Refusal& refusal) {
                // There is no HTTP response here to carry a refusal, so it goes back to this
                // member as an event that names the one refused.
                member.Emit("chat_error",
                            {Json{{"event", event}, {"error", refusal.code}, {"message", refusal.what()}}});
            }
            return Json();
        };
}

}  // namespace

// Text, stickers and edits are charged alike. CheckedMessageBody and OwnedStickerOf call this
// before their other checks, so a message refused for its content has been charged as well.
void SpendOnMessage(Server& server, std::int64_t sender) {
    constexpr double kCost = 2;
    if (!server.Spend(sender, kCost)) throw Refusal(429, "too_many_requests");
}

std::string CheckedMessageBody(const Call& call, const char* member) {
    SpendOnMessage(call.server, call.player);
    const std::string body = CheckedChatText(call, member, "max_message_length");
    if (engine::IsBlank(body)) throw Refusal(400, "invalid", "پیام خالی است");
    return body;
}

std::string OwnedStickerOf(Call& call) {
    SpendOnMessage(call.server, call.player);
    RequireChatFeature(call, "stickers_enabled", "stickers_disabled");
    const std::string wanted = call.Text("sticker_id");
    // The client may give a sticker's name or its id, but the name is returned in both cases, and
    // holdings are looked up by it. An unknown sticker and one the player does not hold end in the
    // same refusal.
    for (const Json& currency : call.server.Data("currencies.json").Items()) {
        const std::string& name = currency["name"].String();
        if (KindOfCurrency(currency) != HoldingKind::Sticker) continue;
        if ((name == wanted || currency["id"].Text() == wanted) && call.players.Amount(call.player, name) > 0)
            return name;
    }
    throw Refusal(403, "sticker_not_owned", "این استیکر را نداری");
}

std::string CheckedReaction(const Call& call) {
    const Json slug = call.Text("reaction_type");
    const auto isNamed = [&](const Json& type) { return type["slug"] == slug; };
    if (std::ranges::none_of(DirectChatRules(call.server)["reaction_types"].Items(), isNamed))
        throw Refusal(400, "invalid", "چنین واکنشی نیست");
    return slug.String();
}

void DirectChatRoutes(Server& on) {
    Conversation::CreateTables(on.store);
    on.Get("/api/chat/configuration/", [](Call& call) { return ChatSettings(call); });
    on.Get("/api/chat/reaction-types/", [](Call& call) { return DirectChatRules(call.server)["reaction_types"]; });
    on.Get("/api/chat/conversations/", InboxRoute);
    on.Post("/api/chat/conversations/", OpenConversationRoute);
    on.Get("/api/chat/conversations/summary/", UnreadSummary);
    on.Get("/api/chat/conversations/{id}/", [](Call& call) { return ConversationOf(call).Describe(); });
    on.Post("/api/chat/conversations/{id}/receipts/", ReceiptsRoute);
    on.Post("/api/chat/conversations/{id}/mute/", [](Call& call) {
        Conversation conversation = ConversationOf(call);
        // A body without muted counts as false and so lifts the mute.
        conversation.Mute(call.body.Get("muted", false));
        return conversation.Describe();
    });
    MessageRoutes(on);
    ChatSocketEvents(on);
}

}  // namespace practice

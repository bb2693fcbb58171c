/*
 * Keeps one-to-one conversations in the store and presents them as one member sees them. The
 * constructor checks the membership, and the public methods build on it: they check what the
 * player may do, write to the tables, call Touch to move the change to the end of the feeds, and
 * push events to the members. Reads go through one condition that leaves out deleted and hidden
 * messages, so the two members can get different results for the same id. Refusals thrown midway
 * rely on the rollback of the request's transaction.
 */
#include "practice/chat/conversation.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "practice/inbox/inbox.h"
#include "practice/social/friends.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

constexpr std::size_t kMessageIdDigits = 12;

// Of the conversation's messages, those that a player sees. It takes the conversation and the player.
const std::string kVisibleMessages =
    " FROM direct_messages WHERE conversation = ? AND NOT deleted"
    " AND NOT EXISTS (SELECT 1 FROM direct_hidden WHERE message = direct_messages.id AND player = ?)";

/// The time, made different for each change: a feed's cursor then never passes a change of the same millisecond.
std::int64_t NextChangeTime(Server& server) {
    // Takes the clock, or one more than the last time given if the clock has not passed it. If the
    // last was 1000 and it is still 1000, this gives 1001. The last time is kept in the store,
    // shared by all conversations.
    const auto time = std::max(server.Now(), server.store.Get(0, "direct chat clock").Or<std::int64_t>(0) + 1);
    server.store.Set(0, "direct chat clock", time);
    return time;
}

Json MessageIdTexts(const std::vector<std::int64_t>& messages) {
    Json texts = Json::Array();
    for (const std::int64_t message : messages)
        texts.Add(MessageIdText(message));
    return texts;
}

}  // namespace

const Json& DirectChatRules(const Server& server) { return server.Data("direct_chat.json"); }

Json MessageIdText(std::int64_t message) {
    const std::string digits = std::to_string(message);
    // 42 becomes "000000000042". An id must fit into the twelve digits.
    return message == 0 ? Json() : Json(std::string(kMessageIdDigits - digits.size(), '0') + digits);
}

std::int64_t MessageIdOf(const Json& text) {
    const std::string digits = text.Or(std::string());
    // The limit on the length also keeps the conversion from overflowing.
    return engine::IsDigits(digits) && digits.size() <= kMessageIdDigits ? std::stoll(digits) : 0;
}

void Conversation::CreateTables(Store& store) {
    // A conversation has two rows in direct_members, one for each side, with that side's own
    // positions and mute. The unique keys carry rules that the methods rely on: one conversation
    // for a pair, one message for a sender's client id, and one reaction and one report for a
    // player on a message.
    for (const char* table :
         {"direct_members (conversation INTEGER, player INTEGER, peer INTEGER, muted INTEGER DEFAULT 0,"
          " last_read INTEGER DEFAULT 0, last_delivered INTEGER DEFAULT 0, updated INTEGER,"
          " PRIMARY KEY (conversation, player), UNIQUE (player, peer))",
          "direct_messages (id INTEGER PRIMARY KEY, conversation INTEGER, sender INTEGER, client_id TEXT, body TEXT,"
          " sticker TEXT, reply_to INTEGER, client_time TEXT, created INTEGER, edited INTEGER DEFAULT 0,"
          " updated INTEGER, deleted INTEGER DEFAULT 0, UNIQUE (sender, client_id))",
          "direct_hidden (message INTEGER, player INTEGER, PRIMARY KEY (message, player))",
          "direct_reactions (message INTEGER, player INTEGER, slug TEXT, PRIMARY KEY (message, player))",
          "direct_reports (message INTEGER, player INTEGER, reason TEXT, text TEXT, PRIMARY KEY (message, player))"})
        store.Run(std::string("CREATE TABLE IF NOT EXISTS ") + table);
    store.Run("CREATE INDEX IF NOT EXISTS direct_messages_by_conversation ON direct_messages (conversation, id)");
}

Conversation Conversation::Between(Server& server, std::int64_t player, std::int64_t peer) {
    Store& store = server.store;
    const auto found =
        store.Run("SELECT conversation FROM direct_members WHERE player = ? AND peer = ?", {player, peer});
    if (!found.empty()) return {server, found[0][0].Int(), player};
    // Ids are counted by hand because two rows share each one. The first conversation gets 1.
    const Json id = store.Run("SELECT COALESCE(MAX(conversation), 0) + 1 FROM direct_members")[0][0];
    // Both rows are written together, so that either side can be opened and Describe finds the
    // other's positions.
    for (const auto& [one, other] : {std::pair(player, peer), std::pair(peer, player)})
        store.Run("INSERT INTO direct_members (conversation, player, peer, updated) VALUES (?, ?, ?, ?)",
                  {id, one, other, NextChangeTime(server)});
    return {server, id.Int(), player};
}

// The peer comes from the player's own row, so an id of somebody else's conversation is refused
// like one that doesn't exist.
Conversation::Conversation(Server& server, std::int64_t id, std::int64_t player)
    : id(id), player(player), server_(server), store_(server.store) {
    const auto found =
        store_.Run("SELECT peer FROM direct_members WHERE conversation = ? AND player = ?", {id, player});
    if (found.empty()) throw Refusal(404, "conversation_not_found", "چنین گفتگویی نیست");
    peer = found[0][0].Int();
}

// Reading

Json Conversation::Describe() const {
    const std::string query =
        "SELECT last_read, last_delivered, muted, updated FROM direct_members WHERE conversation = ? AND player = ?";
    const Json::List own = store_.Run(query, {id, player})[0];
    const Json::List other = store_.Run(query, {id, peer})[0];
    // The newest message that this player still sees, which may be older than the newest one of
    // the peer.
    const auto newest = Page(0, false, 1);
    return {{"id", id},
            {"kind", "direct"},
            {"peer", server_.players.Exists(peer) ? server_.players.Card(peer) : Json()},
            {"is_friend", AreFriends(server_, player, peer)},
            {"muted", own[2].Int() != 0},
            {"unread_count", UnreadCount()},
            {"last_read_id", MessageIdText(own[0].Int())},
            {"last_delivered_id", MessageIdText(own[1].Int())},
            {"peer_last_read_id", MessageIdText(other[0].Int())},
            {"peer_last_delivered_id", MessageIdText(other[1].Int())},
            {"last_message", newest.empty() ? Json() : Message(newest[0])},
            {"updated_time", Timestamp(own[3].Int())}};
}

// Counts the peer's messages after the player's read position. The values are bound in the order
// of the question marks: two for the visibility, then the sender, then two for the inner query.
int Conversation::UnreadCount() const {
    const std::string query = "SELECT COUNT(*)" + kVisibleMessages +
                              " AND sender = ? AND id >"
                              " (SELECT last_read FROM direct_members WHERE conversation = ? AND player = ?)";
    return int(store_.Run(query, {id, player, peer, id, player})[0][0].Int());
}

// Gives an invisible record for a message that is deleted, hidden by this player, in another
// conversation or nonexistent. Callers can't tell these apart, and neither can the client.
Conversation::Stored Conversation::Look(MessageId message) const {
    const auto found = store_.Run("SELECT sender, sticker" + kVisibleMessages + " AND id = ?", {id, player, message});
    if (found.empty()) return {};
    return {.sender = found[0][0].Int(), .isSticker = !found[0][1].String().empty(), .isVisible = true};
}

Conversation::Stored Conversation::RequireVisible(MessageId message) const {
    const Stored stored = Look(message);
    if (!stored.isVisible) throw Refusal(404, "message_not_found", "چنین پیامی نیست");
    return stored;
}

void Conversation::RequireOwn(MessageId message) const {
    if (RequireVisible(message).sender != player) throw Refusal(403, "not_sender", "این پیام تو نیست");
}

// Needed for sending, editing, reacting and typing. Reading, deleting, hiding and reporting stay
// possible after a friendship ends.
void Conversation::RequireWritable() const {
    if (!server_.players.Exists(peer)) throw Refusal(403, "peer_unavailable", "این حساب حذف شده است");
    if (!AreFriends(server_, player, peer)) throw Refusal(403, "not_friends", "با هم دوست نیستید");
}

Json Conversation::Message(MessageId message) const {
    const Stored stored = Look(message);
    Json record{{"id", MessageIdText(message)}, {"conversation_id", id}, {"is_deleted", !stored.isVisible}};
    // A message that is gone still gives a record with its id and the deleted mark, so that a
    // client that follows the changes can remove it.
    if (!stored.isVisible) return record;

    // The names must stay in the order of the columns in the query below.
    enum Column { kClientId, kBody, kSticker, kReplyTo, kClientTime, kCreated, kEdited };
    const Json::List row = store_.Run(
        "SELECT client_id, body, sticker, reply_to, client_time, created, edited FROM direct_messages WHERE id = ?",
        {message})[0];
    record.Set("client_msg_id", row[kClientId]);
    record.Set("sender_id", stored.sender);
    record.Set("message_type", stored.isSticker ? "sticker" : "text");
    record.Set("body", row[kBody]);
    record.Set("client_sent_time", row[kClientTime]);
    record.Set("created_time", Timestamp(row[kCreated].Int()));
    record.Set("reaction_counts", ReactionCounts(message));
    if (row[kEdited].Int() != 0) record.Set("edited_at", Timestamp(row[kEdited].Int()));
    if (stored.isSticker) {
        const Json currency = CurrencyNamed(server_, row[kSticker].String());
        record.Set("metadata", {{"sticker", row[kSticker]}, {"sticker_slug", currency["image"]["id"]}});
    }
    if (const MessageId quoted = row[kReplyTo].Int()) {
        record.Set("is_reply", true);
        record.Set("reply_to_id", MessageIdText(quoted));
        // The id of the quoted message stays even when the player no longer sees it; the preview
        // is then null.
        record.Set("reply_preview", ReplyPreview(quoted));
    }
    // This depends on the player, which is one reason why PushMessage builds a record for each
    // side.
    const auto mine =
        store_.Run("SELECT slug FROM direct_reactions WHERE message = ? AND player = ?", {message, player});
    if (!mine.empty()) record.Set("my_reaction", mine[0][0]);
    return record;
}

Json Conversation::ReplyPreview(MessageId message) const {
    constexpr int kExcerptUnits = 80;
    const Stored stored = Look(message);
    if (!stored.isVisible) return {};
    const Json body = store_.Run("SELECT body FROM direct_messages WHERE id = ?", {message})[0][0];
    return {{"id", MessageIdText(message)},
            {"sender_id", stored.sender},
            {"message_type", stored.isSticker ? "sticker" : "text"},
            {"excerpt", engine::utf8::Cut(body.String(), kExcerptUnits)}};
}

Json Conversation::ReactionCounts(MessageId message) const {
    Json counts = Json::Object();
    for (auto& row :
         store_.Run("SELECT slug, COUNT(*) FROM direct_reactions WHERE message = ? GROUP BY slug", {message}))
        counts.Set(row[0].String(), row[1]);
    return counts;
}

// Gives ids beyond the cursor, without the cursor itself. With messages 1 to 5, a cursor of 4 and
// a limit of 2, descending gives 3 and 2, and ascending gives 5.
std::vector<Conversation::MessageId> Conversation::Page(MessageId cursor, bool ascending, int limit) const {
    // Zero means the start in both directions. Ascending it works as it is, but descending nothing
    // would be below it.
    if (!ascending && cursor == 0) cursor = std::numeric_limits<MessageId>::max();
    const char* order = ascending ? " AND id > ? ORDER BY id LIMIT ?" : " AND id < ? ORDER BY id DESC LIMIT ?";
    std::vector<MessageId> page;
    for (auto& row : store_.Run("SELECT id" + kVisibleMessages + order, {id, player, cursor, limit}))
        page.push_back(row[0].Int());
    return page;
}

// Compares time and id as a pair, so that a reader can go on from the last position received.
// Deleted and hidden messages are included on purpose of the feed: their change is what the reader
// must learn. A message changed twice appears once, at its latest time.
std::vector<FeedPosition> Conversation::ChangesAfter(FeedPosition position, int limit) const {
    std::vector<FeedPosition> changes;
    for (auto& row : store_.Run("SELECT updated, id FROM direct_messages WHERE conversation = ?"
                                " AND (updated, id) > (?, ?) ORDER BY updated, id LIMIT ?",
                                {id, position.time, position.id, limit}))
        changes.push_back({row[0].Int(), row[1].Int()});
    return changes;
}

// Changing

Conversation::MessageId Conversation::FindSent(const std::string& clientId) const {
    const auto found = store_.Run("SELECT id, conversation FROM direct_messages WHERE sender = ? AND client_id = ?",
                                  {player, clientId});
    if (found.empty()) return 0;
    // Client ids are unique for a sender over all conversations, so a match elsewhere can't be
    // returned as a message of this one.
    if (found[0][1].Int() != id) throw Refusal(409, "client_msg_id_conflict", "این شناسه در گفتگوی دیگری آمده است");
    return found[0][0].Int();
}

// Stores the message, finds its id, and then tells both sides. The table rejects a client id that
// the sender has already used, so a repeated request has to be recognised with FindSent before
// this is called.
Conversation::MessageId Conversation::Send(const Draft& draft) {
    RequireWritable();
    // The original must be visible to the sender in this conversation.
    if (draft.replyTo && !Look(draft.replyTo).isVisible) throw Refusal(400, "reply_not_found", "پیام اصلی نیست");
    store_.Run(
        "INSERT INTO direct_messages (conversation, sender, client_id, body, sticker, reply_to, client_time, created)"
        " VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
        {id, player, draft.clientId, draft.body, draft.sticker, draft.replyTo, draft.clientTime,
         draft.sentAt.value_or(server_.Now())});
    const MessageId message = FindSent(draft.clientId);
    // The insert leaves the change time null, and ChangesAfter would never return such a row.
    Touch(message);
    // A draft with its own time enters the past without a message event or a notification.
    if (!draft.sentAt) PushMessage("message_created", message);
    // The mute that counts is the receiver's, so it is read from the other side. It stops the
    // notification but not the event.
    if (!draft.sentAt && !OtherSide().Describe()["muted"].Bool())
        SendPush(server_, peer,
                 {"chat_message",
                  server_.players.Profile(player).Get("profile_name", ""),
                  draft.sticker.empty() ? draft.body : "استیکر",
                  {{"conversation_id", id}}});
    Acknowledge(message, message);  // who writes has read what came before
    return message;
}

void Conversation::Edit(MessageId message, const std::string& body) {
    RequireWritable();
    RequireOwn(message);
    // A sticker's content is its currency name, which an edit of the body would not change.
    if (Look(message).isSticker) throw Refusal(400, "not_editable", "استیکر ویرایش نمی‌شود");
    store_.Run("UPDATE direct_messages SET body = ?, edited = ? WHERE id = ?", {body, server_.Now(), message});
    Touch(message);
    PushMessage("message_updated", message);
}

// Rows stay, emptied and marked, so that the change feed can report them. A refusal at a later
// message undoes the earlier ones with the transaction. An id that is listed twice is refused the
// second time, because it is no longer visible by then.
void Conversation::Delete(const std::vector<MessageId>& messages) {
    for (const MessageId message : messages) {
        RequireOwn(message);
        store_.Run("UPDATE direct_messages SET deleted = 1, body = '' WHERE id = ?", {message});
        Touch(message);
    }
    PushToBoth("message_deleted", {{"message_ids", MessageIdTexts(messages)}, {"scope", "everyone"}});
}

void Conversation::Hide(const std::vector<MessageId>& messages) {
    for (const MessageId message : messages) {
        // Skipping what is already out of sight lets a request be repeated; a second insert would
        // break the primary key.
        if (!Look(message).isVisible) continue;
        store_.Run("INSERT INTO direct_hidden VALUES (?, ?)", {message, player});
        Touch(message);
    }
    // Only the player's own connections are told, and of all the ids asked for, including those
    // skipped.
    Push(player, "message_deleted", {{"message_ids", MessageIdTexts(messages)}, {"scope", "me"}});
}

Json Conversation::React(MessageId message, const std::string& slug) {
    RequireWritable();
    RequireVisible(message);
    // Removing the old reaction first serves both cases: a new slug replaces it, and an empty one
    // leaves none.
    store_.Run("DELETE FROM direct_reactions WHERE message = ? AND player = ?", {message, player});
    if (!slug.empty()) store_.Run("INSERT INTO direct_reactions VALUES (?, ?, ?)", {message, player, slug});
    Touch(message);
    const Json mine = slug.empty() ? Json() : Json(slug);
    Json result{{"message_id", MessageIdText(message)}, {"reaction_counts", ReactionCounts(message)}};
    // Copied before my_reaction is added, because the event goes to both sides. It names the
    // player and the reaction instead.
    Json event = result;
    event.Set("player_id", player);
    event.Set("reaction_type", mine);
    PushToBoth("reaction_changed", event);
    result.Set("my_reaction", mine);
    return result;
}

void Conversation::Report(MessageId message, const std::string& reason, const std::string& text) {
    // The visibility check comes first, so an unseen message gives 404 whoever wrote it.
    if (RequireVisible(message).sender == player) throw Refusal(400, "cannot_report_own", "این پیام خودت است");
    if (!store_.Run("SELECT 1 FROM direct_reports WHERE message = ? AND player = ?", {message, player}).empty())
        throw Refusal(409, "already_reported", "این پیام را گزارش کرده‌ای");
    store_.Run("INSERT INTO direct_reports VALUES (?, ?, ?, ?)", {message, player, reason, text});
}

// Positions move only forward, and never past the newest message.
void Conversation::Acknowledge(MessageId delivered, MessageId read) {
    const auto newest = store_.Run("SELECT COALESCE(MAX(id), 0) FROM direct_messages WHERE conversation = ?", {id});
    // The read position is limited first, since it is the lower bound for the delivered one: what
    // is read is also delivered. With a newest message of 50, a read of 60 and a delivered of 40
    // both become 50.
    read = std::min(read, newest[0][0].Int());
    delivered = std::clamp(delivered, read, newest[0][0].Int());
    // MAX keeps an older acknowledgement from moving a position back: at 45, a read of 30 leaves
    // 45. The returned values are the stored ones, and the receipt carries these rather than what
    // was asked.
    const Json::List positions = store_.Run(
        "UPDATE direct_members SET last_read = MAX(last_read, ?), last_delivered = MAX(last_delivered, ?)"
        " WHERE conversation = ? AND player = ? RETURNING last_read, last_delivered",
        {read, delivered, id, player})[0];
    Touch();
    PushToBoth("receipt", {{"player_id", player},
                           {"last_read_id", MessageIdText(positions[0].Int())},
                           {"last_delivered_id", MessageIdText(positions[1].Int())}});
}

void Conversation::Mute(bool muted) {
    store_.Run("UPDATE direct_members SET muted = ? WHERE conversation = ? AND player = ?", {int(muted), id, player});
    // No event is pushed for this; the new state shows in Describe.
    Touch();
}

// Nothing is stored and the feeds don't move, so a peer who is not connected never learns of it.
void Conversation::SignalTyping(const std::string& event) const {
    RequireWritable();
    server_.Push(peer, event, {{"conversation_id", id}, {"player_id", player}}, "/chat");
}

// Moves the conversation for both members, even when only one of them made a change that concerns
// the other little. Without a message the id is 0, and the second update matches no row.
void Conversation::Touch(MessageId message) {
    const std::int64_t time = NextChangeTime(server_);
    store_.Run("UPDATE direct_members SET updated = ? WHERE conversation = ?", {time, id});
    store_.Run("UPDATE direct_messages SET updated = ? WHERE id = ?", {time, message});
}

// Takes the event by value, because it adds its own members and PushToBoth sends the same event
// twice.
void Conversation::Push(std::int64_t to, const std::string& type, Json event) const {
    event.Set("type", type);
    event.Set("conversation_id", id);
    server_.Push(to, "chat_event", event, "/chat");
}

void Conversation::PushToBoth(const std::string& type, const Json& event) const {
    Push(player, type, event);
    Push(peer, type, event);
}

void Conversation::PushMessage(const std::string& type, MessageId message) const {
    Push(player, type, {{"message", Message(message)}});
    // Built from the peer's view, since visibility, the quoted preview and my_reaction can differ
    // between the two.
    Push(peer, type, {{"message", OtherSide().Message(message)}});
}

}  // namespace practice

/*
 * Keeps a clan's chat in the database and tells the connected members about its changes. A room
 * object holds no messages itself: the first one for a clan seeds the chat, and later ones work on
 * the same rows. Edits, deletions and reactions check the message with RequireMessage or
 * RequireOwn and reach the readers through Push. Notices are stored among the messages as type
 * notif, so one order by id covers both.
 */
#include "practice/clans/clan_chat_room.h"

#include "practice/chat/conversation.h"
#include "practice/inbox/inbox.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

constexpr std::int64_t kStoryMinuteMillis = 60'000;
constexpr const char* kJoinedRoomKey = "joined_clan";  // in a connection's auth, which is emptied on admission

Json ClanChatSender(Server& server, std::int64_t player) {
    const Json card = server.players.Card(player);
    Json sender;
    for (const char* key : {"id", "zolvane_id", "profile_name", "avatar", "profile_theme"})
        sender.Set(key, card[key]);
    return sender;
}

}  // namespace

ClanChatRoom::ClanChatRoom(Server& server, std::int64_t clan) : clan(clan), server_(server), store_(server.store) {
    // RETURNING gives a row only when the insert took place, so Seed runs for the first object of
    // a clan and not for later ones. The row stays when a clan is disbanded, so its emptied chat
    // is not seeded again.
    if (!store_.Run("INSERT OR IGNORE INTO clan_chats VALUES (?) RETURNING clan", {clan}).empty()) Seed();
}

void ClanChatRoom::CreateTables(Store& store) {
    store.Run("CREATE TABLE IF NOT EXISTS clan_chats (clan INTEGER PRIMARY KEY)");
    // AUTOINCREMENT keeps the id of a deleted message from being used again, so a larger id was
    // stored later, and reports left behind by a deletion never point to a new message.
    store.Run(
        "CREATE TABLE IF NOT EXISTS clan_messages (id INTEGER PRIMARY KEY AUTOINCREMENT, clan INTEGER, sender INTEGER,"
        " type TEXT, body TEXT, client_id TEXT, sent INTEGER, edited INTEGER DEFAULT 0, reply_to INTEGER DEFAULT 0,"
        " UNIQUE (clan, sender, client_id))");
    store.Run(
        "CREATE TABLE IF NOT EXISTS clan_reactions (message INTEGER, player INTEGER, reaction TEXT,"
        " PRIMARY KEY (message, player))");
    store.Run(
        "CREATE TABLE IF NOT EXISTS clan_reports (message INTEGER, player INTEGER, PRIMARY KEY (message, player))");
}

void ClanChatRoom::Seed() {
    ClanBook book(server_);
    const Json& stories = server_.Data("clan_chat.json")["stories"];
    const Json& lines = stories[std::size_t(clan) % stories.Size()];
    const std::int64_t storyBegin = server_.Now() - lines[0]["minutes_ago"].Int() * kStoryMinuteMillis;
    auto notices = book.NoticesOf(clan);
    std::ranges::reverse(notices);

    const auto isOlder = [&](const ClanNotice& notice) { return notice.createdTime * 1000 < storyBegin; };
    for (const ClanNotice& notice : notices)
        if (isOlder(notice)) StoreNotice(notice);
    const auto members = book.MembersOf(clan);
    // The owner comes first in MembersOf, so a story is told only where a simulated player owns
    // the clan. That also guarantees TellStory at least one simulated member, without which its
    // remainder would divide by zero.
    if (!members.empty() && server_.players.IsPracticePerson(members.front().player)) TellStory(lines);
    for (const ClanNotice& notice : notices)
        if (!isOlder(notice)) StoreNotice(notice);
}

void ClanChatRoom::TellStory(const Json& lines) {
    const auto people = SimulatedMembers();
    const auto personAt = [&](const Json& index) { return people[std::size_t(index.Int()) % people.size()]; };
    MessageId last = 0;
    for (const Json& line : lines.Items()) {
        // While the draft is built, last still holds the previous line's id. A quoting line
        // therefore replies to the line before it, and the client ids differ: story-0, then
        // story-41 if the first message got id 41.
        last = Send({.sender = personAt(line["by"]),
                     .clientId = "story-" + std::to_string(last),
                     .text = line.Get("text", ""),
                     .sticker = line.Get("sticker", ""),
                     .replyTo = line.Get("quotes", false) ? last : 0,
                     .sentAt = server_.Now() - line["minutes_ago"].Int() * kStoryMinuteMillis});
        if (line.Has("reaction")) React(personAt(line["by"].Int() + 1), last, line["reaction"].String());
    }
}

// The body freezes the notice's description as it is now. The id in client_id, together with the
// UNIQUE constraint, makes a second storing do nothing, as when a new room seeds itself and
// Announce then brings the same notice. Seconds become the milliseconds that messages use.
void ClanChatRoom::StoreNotice(const ClanNotice& notice) {
    Json metadata = ClanBook(server_).Describe(notice);
    metadata.Set("extend_duration", notice.metadata["extend_duration"]);
    store_.Run(
        "INSERT OR IGNORE INTO clan_messages (clan, sender, type, body, client_id, sent)"
        " VALUES (?, 0, 'notif', ?, ?, ?)",
        {clan, metadata.Text(), "notice-" + std::to_string(notice.id), notice.createdTime * 1000});
}

// Changes

ClanChatRoom::MessageId ClanChatRoom::Send(const Draft& draft) {
    // A client that sends again after losing the answer gets the stored id, and nobody is pushed
    // or notified a second time.
    const auto repeated = store_.Run("SELECT id FROM clan_messages WHERE clan = ? AND sender = ? AND client_id = ?",
                                     {clan, draft.sender, draft.clientId});
    if (!repeated.empty()) return repeated[0][0].Int();
    const bool isSticker = !draft.sticker.empty();
    const auto stored = store_.Run(
        "INSERT INTO clan_messages (clan, sender, type, body, client_id, sent, reply_to) VALUES (?, ?, ?, ?, ?, ?, ?)"
        " RETURNING id",
        {clan, draft.sender, isSticker ? "sticker" : "text", isSticker ? draft.sticker : draft.text, draft.clientId,
         draft.sentAt.value_or(server_.Now()), draft.replyTo});
    Push("message_created", stored[0][0].Int());
    // A draft with sentAt belongs to an invented past and raises no notifications.
    if (!draft.sentAt && draft.notifies) NotifyMembers(draft);
    return stored[0][0].Int();
}

/// Those who are connected too: the chat stays connected while the player is in another window.
void ClanChatRoom::NotifyMembers(const Draft& draft) const {
    const PushNotice notice{"clan_chat", server_.players.Profile(draft.sender).Get("profile_name", ""),
                            draft.sticker.empty() ? draft.text : "استیکر"};
    for (const ClanMembership& member : ClanBook(server_).MembersOf(clan))
        if (member.player != draft.sender) SendPush(server_, member.player, notice);
}

void ClanChatRoom::Edit(std::int64_t player, MessageId message, const std::string& text) {
    if (RequireOwn(player, message).type != "text")
        throw Refusal(400, "invalid", "فقط متن ویرایش می‌شود");
    store_.Run("UPDATE clan_messages SET body = ?, edited = ? WHERE id = ?", {text, server_.Now(), message});
    Push("message_updated", message);
}

void ClanChatRoom::Delete(std::int64_t player, MessageId message) {
    RequireOwn(player, message);
    // Push has to come before the deletion, because Describe reads the message and would throw
    // once the row is gone.
    Push("message_deleted", message);
    store_.Run("DELETE FROM clan_messages WHERE id = ?", {message});
    store_.Run("DELETE FROM clan_reactions WHERE message = ?", {message});
}

void ClanChatRoom::React(std::int64_t player, MessageId message, const std::string& reaction) {
    RequireMessage(message);
    const Json::List row{message, player, reaction};
    // A row comes back when the player already had this very reaction, which is thereby withdrawn.
    // Otherwise the primary key of message and player makes the insert replace a different one:
    // "a" then "b" leaves "b", while "a" twice leaves none.
    const auto withdrawn = store_.Run(
        "DELETE FROM clan_reactions WHERE message = ? AND player = ? AND reaction = ? RETURNING message", row);
    if (withdrawn.empty()) store_.Run("INSERT OR REPLACE INTO clan_reactions VALUES (?, ?, ?)", row);
    Push("message_updated", message);
}

void ClanChatRoom::Report(std::int64_t player, MessageId message) {
    if (RequireMessage(message).sender == player) throw Refusal(400, "invalid", "پیام خودت است");
    if (store_.Run("INSERT OR IGNORE INTO clan_reports VALUES (?, ?) RETURNING message", {message, player}).empty())
        throw Refusal(400, "already_reported", "قبلاً گزارش شده است");
}

void ClanChatRoom::Announce(const ClanNotice& notice) {
    const bool isDisbanded = notice.type == ClanNotice::kDisbanded;
    if (isDisbanded)
        store_.Run("DELETE FROM clan_messages WHERE clan = ?", {clan});
    else
        StoreNotice(notice);

    const Json envelope{{"event_name", notice.type}, {"metadata", ClanBook(server_).Describe(notice)}};
    // Memberships are read as they are now, so after a disbanding nobody counts as a member and
    // the connections are kicked without the event. Connections returns a list of its own, so Kick
    // can't upset this loop.
    for (const auto& connection : Connections()) {
        const bool isMember = IsMember(connection->player);
        const bool isKicked = notice.type == "user_kicked" && notice.target == connection->player;
        if (isMember || isKicked) connection->Emit(notice.type, {envelope});
        if (!isMember) connection->Kick();
    }
}

// Reading

std::vector<ClanChatRoom::MessageId> ClanChatRoom::Page(MessageId cursor, bool isAscending, int limit) const {
    const char* query = isAscending ? "SELECT id FROM clan_messages WHERE clan = ? AND id > ? ORDER BY id LIMIT ?"
                                    : "SELECT id FROM clan_messages WHERE clan = ? AND id < ? ORDER BY id DESC LIMIT ?";
    // No id is below 0, so a descending page needs the largest number as its start. With ids 5, 6
    // and 7 and a limit of 2, cursor 0 gives 7 and 6, and cursor 6 then gives 5. Ascending, 0
    // already lies before the first id.
    if (!isAscending && cursor == 0) cursor = std::numeric_limits<MessageId>::max();
    std::vector<MessageId> page;
    for (const auto& row : store_.Run(query, {clan, cursor, limit}))
        page.push_back(row[0].Int());
    return page;
}

Json ClanChatRoom::Describe(MessageId message, std::int64_t reader) const {
    // Calling value() throws for a message that isn't in this clan, so callers pass ids that they
    // have just stored, checked or read from Page.
    const Stored stored = Find(message).value();
    Json json{{"lookup_id", MessageIdText(message)},
              {"clan_id", clan},
              {"message_type", stored.type},
              {"client_sent_time", Timestamp(stored.sentAt)}};
    if (stored.type == "notif") {
        json.Set("metadata", Json::Parse(stored.body));
        return json;
    }
    json.Set("sender", ClanChatSender(server_, stored.sender));
    json.Set("message", stored.type == "text" ? stored.body : "");
    Json& metadata = json.Set("metadata", {{"client_message_id", stored.clientId}});
    if (stored.type == "sticker") metadata.Set("sticker_slug", CurrencyNamed(server_, stored.body)["image"]["id"]);
    if (stored.editedAt) json.Set("edited_at", Timestamp(stored.editedAt));
    // A replyTo of 0, a quoted message deleted since and an id from another clan all find nothing,
    // and the reply then goes out without reply_to.
    if (const auto quoted = Find(stored.replyTo))
        json.Set("reply_to", {{"lookup_id", MessageIdText(stored.replyTo)},
                              {"message", quoted->body},
                              {"message_type", quoted->type},
                              {"sender", quoted->sender}});

    Json counts = Json::Object();
    for (const auto& row : store_.Run("SELECT player, reaction FROM clan_reactions WHERE message = ?", {message})) {
        counts.Set(row[1].String(), counts.Get(row[1].String(), 0) + 1);
        if (row[0].Int() == reader) json.Set("my_reaction", row[1]);
    }
    json.Set("reactions", counts);
    return json;
}

std::optional<ClanChatRoom::Stored> ClanChatRoom::Find(MessageId message) const {
    const auto rows = store_.Run(
        "SELECT sender, type, body, client_id, sent, edited, reply_to FROM clan_messages WHERE id = ? AND clan = ?",
        {message, clan});
    if (rows.empty()) return std::nullopt;
    const Json::List& row = rows[0];
    return Stored{row[0].Int(), row[1].String(), row[2].String(), row[3].String(),
                  row[4].Int(), row[5].Int(),    row[6].Int()};
}

ClanChatRoom::Stored ClanChatRoom::RequireMessage(MessageId message) const {
    const auto stored = Find(message);
    // Notices answer like missing messages, so they can't be edited, deleted, reacted to or
    // reported.
    if (!stored || stored->type == "notif") throw Refusal(404, "not_found", "چنین پیامی نیست");
    return *stored;
}

ClanChatRoom::Stored ClanChatRoom::RequireOwn(std::int64_t player, MessageId message) const {
    Stored stored = RequireMessage(message);
    if (stored.sender != player) throw Refusal(403, "access_denied", "این پیام مال تو نیست");
    return stored;
}

// Who is there

void ClanChatRoom::Admit(Member& connection) const { connection.auth = Json{{kJoinedRoomKey, clan}}; }

std::vector<SocketIoServer::MemberPtr> ClanChatRoom::Connections() const {
    auto connections = server_.Space(kSpace).members;
    // Drops connections that have joined no room or, since then, another clan's. The space's own
    // list stays as it is, because this works on a copy.
    std::erase_if(connections,
                  [this](const auto& connection) { return connection->auth[kJoinedRoomKey] != Json(clan); });
    return connections;
}

std::vector<std::int64_t> ClanChatRoom::SimulatedMembers() const {
    std::vector<std::int64_t> simulated;
    for (const ClanMembership& member : ClanBook(server_).MembersOf(clan))
        if (server_.players.IsPracticePerson(member.player)) simulated.push_back(member.player);
    return simulated;
}

bool ClanChatRoom::IsMember(std::int64_t player) const {
    const auto membership = ClanBook(server_).MembershipOf(player);
    return membership && membership->clan == clan;
}

void ClanChatRoom::Push(const std::string& event, MessageId message) const {
    // The message is described anew for each connection because my_reaction depends on who reads
    // it.
    for (const auto& connection : Connections())
        if (IsMember(connection->player))
            connection->Emit(event, {Json{{"event_name", event}, {"message", Describe(message, connection->player)}}});
}

}  // namespace practice

/*
 * Stores clans, their members, join requests, tags and notices in SQLite tables, and fills them
 * once from clans.json. Queries select whole rows, which the Read functions turn into records by
 * column position, so they depend on the column order in CreateTables. That must run before a
 * ClanBook is constructed, since the constructor may populate the tables. Clan events are written
 * with Note and handed out later by TakeUnannouncedNotices. Tags outlive their clans: clan 0 in a
 * tag row means that its letters are released.
 */
#include "practice/clans/clan_book.h"
#include "practice/inbox/inbox.h"

namespace practice {
namespace {

using ClanRow = Json::List;
constexpr std::int64_t kClanDaySeconds = 86400;
constexpr const char* kPopulatedKey = "clans_populated";

ClanRecord ReadClan(const ClanRow& row) { return {row[0].Int(), row[1].String(), row[2].String(), row[3].Int()}; }

ClanMembership ReadMembership(const ClanRow& row) {
    return {row[0].Int(), row[1].Int(), row[2].Int(), row[3].Int() != 0, row[4].Int() != 0};
}

ClanBook::JoinRequest ReadJoinRequest(const ClanRow& row) {
    return {row[0].Int(), row[1].Int(), row[2].Int(), row[3].Int()};
}

// Leaves out the fifth column, is_expiry_noted, which SettleTags reads from the row itself.
ClanTagRecord ReadTag(const ClanRow& row) { return {row[0].Int(), row[1].Int(), row[2].String(), row[3].Int()}; }

ClanNotice ReadNotice(const ClanRow& row) {
    return {.id = row[0].Int(),
            .clan = row[1].Int(),
            .type = row[2].String(),
            .initiator = row[3].Int(),
            .target = row[4].Int(),
            .metadata = Json::Parse(row[5].String()),
            .createdTime = row[6].Int()};
}

template <class T> std::vector<T> ReadAll(const std::vector<ClanRow>& rows, T (*read)(const ClanRow&)) {
    std::vector<T> all;
    for (const ClanRow& row : rows)
        all.push_back(read(row));
    return all;
}

template <class T> std::optional<T> ReadFirst(const std::vector<ClanRow>& rows, T (*read)(const ClanRow&)) {
    if (rows.empty()) return std::nullopt;
    return read(rows.front());
}

}  // namespace

ClanBook::ClanBook(Server& server) : server_(server), store_(server.store) {
    // The mark and the clans are written in one transaction, so a failure on the way leaves no
    // half-filled world that counts as populated.
    if (store_.Get(0, kPopulatedKey).IsNull()) store_.InTransaction([this] { Populate(); });
}

void ClanBook::CreateTables(Store& store) {
    const auto create = [&](const std::string& table, const std::string& columns) {
        store.Run("CREATE TABLE IF NOT EXISTS " + table + " (id INTEGER PRIMARY KEY AUTOINCREMENT, " + columns + ")");
    };
    create("clans", "name TEXT, join_state TEXT, avatar INTEGER");
    // The unique player column keeps a player in at most one clan.
    create("clan_members", "clan INTEGER, player INTEGER UNIQUE, is_owner INTEGER, shows_tag INTEGER");
    create("clan_requests", "clan INTEGER, player INTEGER, created INTEGER, UNIQUE (clan, player)");
    create("clan_tags", "clan INTEGER, letters TEXT UNIQUE, expiration INTEGER, is_expiry_noted INTEGER");
    create("clan_notices",
           "clan INTEGER, type TEXT, initiator INTEGER, target INTEGER, metadata TEXT, "
           "created INTEGER, is_announced INTEGER");
    create("clan_visits", "clan INTEGER, due INTEGER");
}

void ClanBook::Populate() {
    store_.Set(0, kPopulatedKey, true);
    const Json& world = server_.Data("clans.json");
    for (const Json& clan : world["clans"].Items())
        Populate(clan);
    for (const Json& letters : world["released_tags"].Items())
        Save(ClanTagRecord{.letters = letters.String()});
    // Taking the notices marks them as announced, so later callers do not get them as news.
    TakeUnannouncedNotices();  // they are history
}

void ClanBook::Populate(const Json& clan) {
    const auto& members = clan["members"].Items();
    const std::int64_t owner = members.at(0).Int();
    const std::int64_t id = Found({0, clan["name"].String(), clan["join_state"].String(), clan["avatar"].Int()}, owner);
    // Members join two days apart. With 5 of them the clan starts 10 days ago and the last one
    // joins 2 days ago. The notices are written from oldest to newest, since NoticesOf sorts by id
    // and not by time.
    std::int64_t time = NowSeconds() - std::ssize(members) * 2 * kClanDaySeconds;
    if (clan.Has("tag")) {
        Save(ClanTagRecord{0, id, clan["tag"].String(), NowSeconds() + clan["tag_days"].Int() * kClanDaySeconds});
        Note({.clan = id, .type = "tag_submitted", .initiator = owner, .createdTime = time});
    }
    for (std::size_t i = 1; i < members.size(); ++i) {
        time += 2 * kClanDaySeconds;
        AddMember(id, members[i].Int());
        Note({.clan = id, .type = "user_joined", .initiator = members[i].Int(), .createdTime = time});
    }
}

// Clans

std::optional<ClanRecord> ClanBook::Find(std::int64_t clan) {
    return ReadFirst(store_.Run("SELECT * FROM clans WHERE id = ?", {clan}), ReadClan);
}

std::vector<ClanRecord> ClanBook::All() {
    return ReadAll(
        store_.Run("SELECT * FROM clans ORDER BY (SELECT COUNT(*) FROM clan_members WHERE clan = clans.id) DESC, id"),
        ReadClan);
}

std::int64_t ClanBook::Found(ClanRecord clan, std::int64_t owner) {
    store_.Run("INSERT INTO clans VALUES (NULL, ?, ?, ?)", {clan.name, clan.joinState, clan.avatar});
    // Read right after the insert, because AddMember below inserts a row too and would change the
    // result.
    clan.id = store_.Run("SELECT last_insert_rowid()")[0][0].Int();
    ClanMembership founder = AddMember(clan.id, owner);
    founder.isOwner = true;
    Save(founder);
    return clan.id;
}

void ClanBook::Save(const ClanRecord& clan) {
    store_.Run("UPDATE clans SET name = ?, join_state = ?, avatar = ? WHERE id = ?",
               {clan.name, clan.joinState, clan.avatar, clan.id});
}

void ClanBook::Disband(std::int64_t clan) {
    store_.Run("DELETE FROM clans WHERE id = ?", {clan});
    // The tag row stays, so that its letters show up in ReleasedTags.
    store_.Run("UPDATE clan_tags SET clan = 0 WHERE clan = ?", {clan});
    for (const std::string table : {"clan_members", "clan_requests", "clan_notices", "clan_visits"})
        store_.Run("DELETE FROM " + table + " WHERE clan = ?", {clan});
}

// Members

std::optional<ClanMembership> ClanBook::MembershipOf(std::int64_t player) {
    return ReadFirst(store_.Run("SELECT * FROM clan_members WHERE player = ?", {player}), ReadMembership);
}

std::vector<ClanMembership> ClanBook::MembersOf(std::int64_t clan) {
    // The owner comes first, and the others follow in the order they were added.
    return ReadAll(store_.Run("SELECT * FROM clan_members WHERE clan = ? ORDER BY is_owner DESC, id", {clan}),
                   ReadMembership);
}

bool ClanBook::IsFull(std::int64_t clan) {
    return std::ssize(MembersOf(clan)) >= Rules()["clan_type"]["max_member_count"].Int();
}

ClanMembership ClanBook::AddMember(std::int64_t clan, std::int64_t player) {
    // Clears the request to this clan, while requests to other clans stay. The player must not be
    // in a clan yet, because the player column is unique. The row is read back to get its new id.
    store_.Run("DELETE FROM clan_requests WHERE clan = ? AND player = ?", {clan, player});
    store_.Run("INSERT INTO clan_members VALUES (NULL, ?, ?, 0, 1)", {clan, player});
    return MembershipOf(player).value();
}

void ClanBook::Save(const ClanMembership& member) {
    store_.Run("UPDATE clan_members SET is_owner = ?, shows_tag = ? WHERE id = ?",
               {int(member.isOwner), int(member.showsTag), member.id});
}

// Takes the id of the membership row, not the player's.
void ClanBook::RemoveMember(std::int64_t member) { store_.Run("DELETE FROM clan_members WHERE id = ?", {member}); }

// Requests to join

std::vector<ClanBook::JoinRequest> ClanBook::Requests() {
    return ReadAll(store_.Run("SELECT * FROM clan_requests ORDER BY id"), ReadJoinRequest);
}

void ClanBook::AddRequest(std::int64_t clan, std::int64_t player) {
    // A repeated request is ignored because the pair of clan and player is unique, so the first
    // one keeps its id and time.
    store_.Run("INSERT OR IGNORE INTO clan_requests VALUES (NULL, ?, ?, ?)", {clan, player, NowSeconds()});
    const std::string name = server_.players.Profile(player).Get("profile_name", "");
    for (auto& member : MembersOf(clan))
        if (member.isOwner)
            SendPush(server_, member.player,
                     {"clan_join_request", name, "می‌خواهد عضو اتحادت شود"});
}

void ClanBook::RemoveRequest(std::int64_t request) { store_.Run("DELETE FROM clan_requests WHERE id = ?", {request}); }

// Tags

std::optional<ClanTagRecord> ClanBook::TagOf(std::int64_t clan) {
    return ReadFirst(store_.Run("SELECT * FROM clan_tags WHERE clan = ?", {clan}), ReadTag);
}

std::optional<ClanTagRecord> ClanBook::ActiveTagOf(std::int64_t clan) {
    const auto tag = TagOf(clan);
    // A tag that expires this very second is no longer active, which agrees with the <= in
    // SettleTags.
    return tag && tag->expiration > NowSeconds() ? tag : std::nullopt;
}

std::optional<ClanTagRecord> ClanBook::TagNamed(const std::string& letters) {
    return ReadFirst(store_.Run("SELECT * FROM clan_tags WHERE letters = ?", {letters}), ReadTag);
}

std::vector<ClanTagRecord> ClanBook::ReleasedTags() {
    return ReadAll(store_.Run("SELECT * FROM clan_tags WHERE clan = 0 ORDER BY letters"), ReadTag);
}

void ClanBook::Save(const ClanTagRecord& tag) {
    // Works by letters and not by id, so a tag that was released or has expired is taken over in
    // its old row. Clearing is_expiry_noted lets the next expiry be noted again.
    store_.Run(
        "INSERT INTO clan_tags VALUES (NULL, ?1, ?2, ?3, 0) "
        "ON CONFLICT (letters) DO UPDATE SET clan = ?1, expiration = ?3, is_expiry_noted = 0",
        {tag.clan, tag.letters, tag.expiration});
}

const Json& ClanBook::TagType(std::size_t letterCount) const {
    // The function returns a reference, so the null for an unlisted length must outlive the call.
    static const Json kNone;
    for (const Json& type : Rules()["tag_types"].Items())
        if (type["characters_count"] == Json(letterCount)) return type;
    return kNone;
}

// With an expiration of 1000 and a reliefe_period of 600 seconds it gives 1600. A length without a
// tag type adds nothing.
std::int64_t ClanBook::ReservationEnd(const ClanTagRecord& tag) const {
    return tag.expiration + TagType(tag.letters.size()).Get<std::int64_t>("reliefe_period", 0);
}

void ClanBook::SettleTags() {
    constexpr std::size_t kIsExpiryNoted = 4;
    // An expired tag is noted once, dated to its expiration and not to now, and stays with its
    // clan until the reservation ends. One that expired at 1000 and is reserved until 1600 is
    // still held at 1599. From 1600 on a run sets its clan to 0, after which this query passes it
    // over.
    for (const auto& row : store_.Run("SELECT * FROM clan_tags WHERE clan != 0 AND expiration <= ?", {NowSeconds()})) {
        const ClanTagRecord tag = ReadTag(row);
        if (!row[kIsExpiryNoted].Int()) Note({.clan = tag.clan, .type = "tag_expired", .createdTime = tag.expiration});
        const std::int64_t holder = NowSeconds() < ReservationEnd(tag) ? tag.clan : 0;
        store_.Run("UPDATE clan_tags SET clan = ?, is_expiry_noted = 1 WHERE id = ?", {holder, tag.id});
    }
}

Json ClanBook::BadgeOf(std::int64_t player) {
    const auto member = MembershipOf(player);
    // Without a clan, with the tag hidden or with no active tag, the badge is null.
    const auto tag = member && member->showsTag ? ActiveTagOf(member->clan) : std::nullopt;
    if (!tag) return Json();
    return {{"id", member->clan}, {"tag", tag->letters}, {"role", member->Role()}};
}

// Notices

void ClanBook::Note(ClanNotice notice) {
    // A time of 0 means now. Populate gives its own times to date events back.
    const std::int64_t time = notice.createdTime ? notice.createdTime : NowSeconds();
    store_.Run("INSERT INTO clan_notices VALUES (NULL, ?, ?, ?, ?, ?, ?, 0)",
               {notice.clan, notice.type, notice.initiator, notice.target, notice.metadata.Text(), time});
}

std::vector<ClanNotice> ClanBook::NoticesOf(std::int64_t clan) {
    return ReadAll(store_.Run("SELECT * FROM clan_notices WHERE clan = ? ORDER BY id DESC", {clan}), ReadNotice);
}

std::vector<ClanNotice> ClanBook::TakeUnannouncedNotices() {
    auto notices = ReadAll(store_.Run("SELECT * FROM clan_notices WHERE NOT is_announced ORDER BY id"), ReadNotice);
    // Marks the rows that were just read, so that they are handed out once. No notice may be added
    // between the two statements, or it would be marked without being returned.
    if (!notices.empty()) store_.Run("UPDATE clan_notices SET is_announced = 1 WHERE NOT is_announced");
    return notices;
}

Json ClanBook::Describe(const ClanNotice& notice) {
    // Player id 0 stands for nobody and gives null instead of a card.
    const auto cardOf = [this](std::int64_t player) { return player ? server_.players.Card(player) : Json(); };
    return {{"id", notice.id},
            {"notification_type", notice.type},
            {"initiator", cardOf(notice.initiator)},
            {"target", cardOf(notice.target)},
            {"metadata", notice.metadata},
            {"created_time", notice.createdTime}};
}

}  // namespace practice

#pragma once
#include "practice/server.h"

namespace practice {

struct ClanRecord {
    std::int64_t id = 0;
    std::string name;
    std::string joinState;  // "open", "close" or "request_only"
    std::int64_t avatar = 0;
};

struct ClanMembership {
    std::int64_t id = 0, clan = 0, player = 0;
    bool isOwner = false;
    bool showsTag = true;
    const char* Role() const { return isOwner ? "owner" : "member"; }
};

struct ClanTagRecord {
    std::int64_t id = 0;
    std::int64_t clan = 0;  // 0 once it is released
    std::string letters;
    std::int64_t expiration = 0;  // seconds since 1970
};

/// Something that happened in a clan.
struct ClanNotice {
    /// The one type that the clients don't know: the clan and its memberships are gone.
    static constexpr const char* kDisbanded = "clan_disbanded";

    std::int64_t id = 0, clan = 0;
    std::string type;                        // "user_joined", "user_kicked", "tag_expired" and so on
    std::int64_t initiator = 0, target = 0;  // players; 0 for none
    Json metadata = Json::Object();
    std::int64_t createdTime = 0;  // seconds since 1970
};

/// The clans in the server's database. It checks no rights; the routes do. The first use fills it from
/// resources/practice/clans.json.
///
///     if (auto own = ClanBook(server).MembershipOf(call.player)) Post(own->clan, message);
class ClanBook {
public:
    explicit ClanBook(Server& server);
    static void CreateTables(Store& store);

    /// resources/practice/clan_rules.json: prices, times and avatars.
    const Json& Rules() const { return server_.Data("clan_rules.json"); }
    std::int64_t NowSeconds() const { return server_.Now() / 1000; }

    // Clans
    std::optional<ClanRecord> Find(std::int64_t clan);
    std::vector<ClanRecord> All();  // the largest first
    std::int64_t Found(ClanRecord clan, std::int64_t owner);
    void Save(const ClanRecord& clan);
    void Disband(std::int64_t clan);

    // Members
    std::optional<ClanMembership> MembershipOf(std::int64_t player);
    std::vector<ClanMembership> MembersOf(std::int64_t clan);  // the owner first
    bool IsFull(std::int64_t clan);
    /// Also withdraws the player's request to this clan.
    ClanMembership AddMember(std::int64_t clan, std::int64_t player);
    void Save(const ClanMembership& member);
    void RemoveMember(std::int64_t member);

    // Requests to join
    struct JoinRequest {
        std::int64_t id = 0, clan = 0, player = 0, createdTime = 0;
    };
    std::vector<JoinRequest> Requests();  // to all clans, the oldest first
    void AddRequest(std::int64_t clan, std::int64_t player);
    void RemoveRequest(std::int64_t request);

    // Tags
    std::optional<ClanTagRecord> TagOf(std::int64_t clan);  // also an expired one that may still be renewed
    std::optional<ClanTagRecord> ActiveTagOf(std::int64_t clan);
    std::optional<ClanTagRecord> TagNamed(const std::string& letters);
    std::vector<ClanTagRecord> ReleasedTags();
    /// Adds the tag, or changes the one with these letters.
    void Save(const ClanTagRecord& tag);
    /// The entry of "tag_types" for so many letters, or null.
    const Json& TagType(std::size_t letterCount) const;
    std::int64_t ReservationEnd(const ClanTagRecord& tag) const;
    /// Notes the tags that have expired, and releases those that were not renewed in time.
    void SettleTags();
    /// The "clan" of a player's card: {"id", "tag", "role"}. Null unless the player shows a tag that is active.
    Json BadgeOf(std::int64_t player);

    // Notices
    /// Without a time it is now. ClanNews tells its listeners once the request has succeeded.
    void Note(ClanNotice notice);
    std::vector<ClanNotice> NoticesOf(std::int64_t clan);  // the newest first
    std::vector<ClanNotice> TakeUnannouncedNotices();      // the oldest first
    /// {"id", "notification_type", "initiator", "target", "metadata", "created_time"}, with the players' cards.
    Json Describe(const ClanNotice& notice);

private:
    void Populate();
    void Populate(const Json& clan);

    Server& server_;
    Store& store_;
};

}  // namespace practice

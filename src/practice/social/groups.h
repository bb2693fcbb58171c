#pragma once
#include "engine/kernel/record.h"
#include "practice/social/friends.h"

/// The players' groups. They begin as resources/practice/groups.json has them; group_rules.json has the rest.
namespace practice::groups {

enum class Role { Member, Admin, Owner };

struct Membership {
    std::int64_t id = 0;  // the player's
    std::string role = "member", nickname = "";
    int xp = 0;
    int heard = 0;  // the messages of others since joining; the client subtracts those that it has shown
    FIELDS(id, role, nickname, xp, heard)

    Role Rank() const { return role == "owner" ? Role::Owner : role == "admin" ? Role::Admin : Role::Member; }
};

struct Invitation {
    std::int64_t player = 0, inviter = 0, time = 0;
    FIELDS(player, inviter, time)
};

struct Group {
    std::int64_t id = 0;
    std::string name, info, image, banner = "1", joinMemberState = "request_only", createdTime;
    int minimumCup = 0, xp = 0, gems = 0, activeMatches = 0;
    bool hasLobby = false;    // that waits for players
    int discountPercent = 0;  // off a share of a lobby's price, until discountEnd
    std::int64_t discountEnd = 0;
    bool isSearchable = false, hideMembers = false;
    std::vector<Membership> members;
    std::vector<Invitation> invitations;
    std::vector<std::int64_t> applicants, packages;
    FIELDS(kSnakeCase, id, name, info, (image, "image.current"), banner, joinMemberState, createdTime, minimumCup,
           (xp, "level_score"), gems, activeMatches, hasLobby, discountPercent, discountEnd, isSearchable, hideMembers,
           members, invitations, applicants, packages)

    Membership* Find(std::int64_t player);  // or null
    /// Refuses a player who has a lower role, or none.
    Membership& Require(std::int64_t player, Role least = Role::Member);
};

const Json& Rules(const Server& server);
/// The page that the request names of a list, with its link to the next one.
Json PageOfList(Call& call, const Json::List& all, std::size_t pageSize);

std::vector<Group> AllGroups(Server& server);
Group LoadGroup(Server& server, std::int64_t id);  // refuses when there is none
void SaveGroup(Server& server, const Group& group);
std::vector<Group> GroupsOf(Server& server, std::int64_t player);

std::size_t LevelIndex(const Server& server, int xp);
Json LevelDocument(const Server& server, std::size_t index);  // null beyond the last
/// Some levels make the group's lobbies cheaper for a while after they are reached.
int LobbyDiscountPercent(Server& server, const Group& group);
Json InventoryOf(const Server& server, const Group& group);

/// Stores a line in the group's chat and sends it to all members as that event. The caller saves the group.
void Announce(Server& server, Group& group, const std::string& event, std::int64_t about, const std::string& text,
              const Json& gift = {});
/// Lets a simulated player act after the delay of that name, if it is still possible then.
void Later(Server& server, const std::string& delay, std::function<void()> act);

void GroupRoutes(Server& on);
void GroupChatRoutes(Server& on);
void GroupTreasuryRoutes(Server& on);

}  // namespace practice::groups

#include "practice/social/groups.h"
#include "practice/search.h"

#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"

namespace practice::groups {
namespace {

constexpr const char* kGroupRecord = "groups";  // the server's, with all groups by id
constexpr std::size_t kMaxNameBytes = 120, kMaxInfoBytes = 480;

Json StoredGroups(Server& server) {
    Json stored = server.store.Get(0, kGroupRecord);
    if (!stored.IsNull()) return stored;
    for (const Json& group : server.Data("groups.json").Items())
        stored.Set(group["id"].Text(), group);
    return stored;
}

std::string NameOf(Server& server, std::int64_t player) { return server.players.Card(player).Get("profile_name", ""); }

int CapacityOf(const Server& server, const Group& group) {
    return Rules(server)["type"].Get("members_limit", 0) +
           Rules(server)["levels"][LevelIndex(server, group.xp)].Get("additional_member_reward", 0);
}

void RequireOption(const Server& server, const Group& group, const char* option) {
    if (std::int64_t(LevelIndex(server, group.xp)) + 1 < Rules(server)["option_levels"][option].Int())
        throw Refusal(403, "level_too_low", "گروه هنوز به سطح لازم نرسیده است");
}

Json MembersOf(Server& server, const Group& group) {
    Json members = Json::Array();
    for (const Membership& member : group.members) {
        const Json card = server.players.Card(member.id);
        const std::size_t level = LevelIndex(server, member.xp);
        members.Add({{"user", card},
                     {"role", member.role},
                     {"status", card["status"]},
                     {"xp", member.xp},
                     {"nickname", member.nickname},
                     {"level", LevelDocument(server, level)},
                     {"next_level", LevelDocument(server, level + 1)}});
    }
    return members;
}

int StatusOf(const Group& group) {
    constexpr int kInMatch = 0, kReadyToPlay = 1, kIdle = 2;
    return group.activeMatches > 0 ? kInMatch : group.hasLobby ? kReadyToPlay : kIdle;
}

/// The group as the caller may see it.
Json Describe(Call& call, Group group) {
    Server& server = call.server;
    const bool isMember = group.Find(call.player);
    const std::size_t level = LevelIndex(server, group.xp);
    const Json gems{{"amount", group.gems}, {"currency", {{"name", "gem"}}}};
    const int discount = isMember ? LobbyDiscountPercent(server, group) : 0;
    return {{"id", group.id},
            {"name", group.name},
            {"info", group.info},
            {"image", {{"current", group.image}}},
            {"banner", {{"data", {{"image", {{"current", group.banner}}}}}}},
            {"type", Rules(server)["type"]},
            {"created_time", group.createdTime},
            {"join_member_state", group.joinMemberState},
            {"minimum_cup", group.minimumCup},
            {"is_searchable", group.isSearchable},
            {"hide_members", group.hideMembers},
            {"status", StatusOf(group)},
            {"active_matches", group.activeMatches},
            {"xp", group.xp},
            {"level_score", group.xp},
            {"level", LevelDocument(server, level)},
            {"next_level", LevelDocument(server, level + 1)},
            {"has_discount", discount > 0},
            {"discount", {{"discount", discount / 100.0}, {"expiration_time", Timestamp(group.discountEnd)}}},
            {"capacity", CapacityOf(server, group)},
            {"members_count", group.members.size()},
            {"owner", call.players.Card(group.members.front().id)},
            {"members", isMember || !group.hideMembers ? MembersOf(server, group) : Json::Array()},
            {"inventory", isMember ? InventoryOf(server, group) : Json::Array()},
            {"wallet", isMember ? Json::Array({gems}) : Json::Array()}};
}

void RequireRoomFor(Server& server, std::int64_t player) {
    if (std::ssize(GroupsOf(server, player)) >= Rules(server)["groups_per_player"].Int())
        throw Refusal(400, "too_many_groups", "بیش از این نمی‌شود عضو گروه شد");
}

void RequireAdmissible(Server& server, Group& group, std::int64_t player) {
    if (group.Find(player)) throw Refusal(409, "already_member", "از قبل عضو این گروه است");
    if (std::ssize(group.members) >= CapacityOf(server, group)) throw Refusal(400, "group_full", "گروه پر است");
    RequireRoomFor(server, player);
}

bool RemoveInvitation(Group& group, std::int64_t player) {
    return std::erase_if(group.invitations, [&](const Invitation& one) { return one.player == player; }) > 0;
}

void Admit(Server& server, Group& group, std::int64_t player) {
    RequireAdmissible(server, group, player);
    RemoveInvitation(group, player);
    std::erase(group.applicants, player);
    group.members.push_back({.id = player});
    Announce(server, group, "new_member", player, NameOf(server, player) + " به گروه پیوست");
}

/// Loads a group, changes it and saves it.
template <class Change> Json Edit(Server& server, std::int64_t groupId, Change change) {
    Group group = LoadGroup(server, groupId);
    change(group);
    SaveGroup(server, group);
    return Json::Object();
}

void AcceptInvitation(Server& server, Group& group, std::int64_t player) {
    if (!RemoveInvitation(group, player)) throw Refusal(404, "not_found", "این دعوت دیگر نیست");
    Admit(server, group, player);
}

void AcceptApplicant(Server& server, Group& group, std::int64_t player) {
    if (!std::ranges::count(group.applicants, player)) throw Refusal(404, "not_found", "این درخواست دیگر نیست");
    Admit(server, group, player);
    server.Push(player, "group_request_accepted", {{"group", {{"id", group.id}, {"name", group.name}}}});
}

void Apply(Server& server, Group& group, std::int64_t player) {
    RequireAdmissible(server, group, player);
    if (std::ranges::count(group.invitations, player, &Invitation::player)) return Admit(server, group, player);
    if (group.joinMemberState == "close") throw Refusal(403, "group_closed", "گروه بسته است");
    if (server.players.Card(player).Get("cup", 0) < group.minimumCup)
        throw Refusal(403, "not_enough_cups", "جام کافی برای این گروه نداری");
    if (group.joinMemberState == "open") return Admit(server, group, player);
    const std::int64_t owner = group.members.front().id;
    if (!std::ranges::count(group.applicants, player)) {
        group.applicants.push_back(player);
        server.Push(owner, "group_join_request",
                    {{"group", {{"id", group.id}}}, {"user", server.players.Card(player)}});
    }
    if (server.players.IsPracticePerson(owner))
        Later(server, "answer_after_seconds", [&server, player, id = group.id] {
            Edit(server, id, [&](Group& now) { AcceptApplicant(server, now, player); });
        });
}

/// An account begins in a few groups and with an invitation, the first time it asks for any.
void WelcomeNewcomer(Server& server, std::int64_t player) {
    constexpr int kUnreadAtFirst = 3;
    if (!server.store.Get(player, "knows groups").IsNull()) return;
    server.store.Set(player, "knows groups", true);
    const Json& first = server.Data("new_player.json")["groups"];
    for (Group& group : AllGroups(server)) {
        const bool hasRoom = !group.Find(player) && std::ssize(group.members) < CapacityOf(server, group);
        if (hasRoom && std::ranges::count(first.Items(), Json(group.id)))
            group.members.push_back({.id = player, .heard = kUnreadAtFirst});
        else if (hasRoom && Rules(server)["first_invitation"] == Json(group.id))
            group.invitations.push_back({player, group.members.front().id, server.Now()});
        else
            continue;
        SaveGroup(server, group);
    }
}

std::string CheckedText(const Json& text, std::size_t maxBytes) {
    if (!text.IsString() || text.String().size() > maxBytes) throw Refusal(400, "invalid", "این متن پذیرفته نیست");
    return engine::Trimmed(text.String());
}

std::string CheckedName(const Json& name) {
    if (engine::IsBlank(name.Or(std::string()))) throw Refusal(400, "invalid", "نام گروه نباید خالی باشد");
    return engine::SingleParagraph(CheckedText(name, kMaxNameBytes));
}

/// The picture of the package of that type for which `matches` holds, among those that the group has bought.
template <class Matches> std::string OwnedPicture(const Server& server, const Group& group, int type, Matches matches) {
    for (const Json& package : Rules(server)["shop"].Items())
        if (package["type"] == Json(type) && matches(package) &&
            std::ranges::count(group.packages, package["id"].Int()))
            return package["image"].String();
    throw Refusal(403, "not_owned", "گروه این را ندارد");
}

std::string CheckedAvatar(const Server& server, const Group& group, const std::string& image) {
    for (int number = 1; number <= Rules(server)["free_avatars"].Int(); ++number)
        if (image == std::to_string(number)) return image;
    return OwnedPicture(server, group, 0, [&](const Json& package) { return package["image"] == Json(image); });
}

Json CreateRoute(Call& call) {
    constexpr std::int64_t kFirstId = 1000;
    Server& server = call.server;
    RequireRoomFor(server, call.player);
    Group group;
    group.id = call.store.Get(0, "last group").Or(kFirstId) + 1;
    group.name = CheckedName(call.body["name"]);
    group.info = CheckedText(call.body.Get("info", ""), kMaxInfoBytes);
    group.image = CheckedAvatar(server, group, call.Text("avatar_id"));
    group.createdTime = Timestamp(server.Now());
    group.members = {{.id = call.player, .role = "owner"}};
    call.players.Take(call.player, "gem", Rules(server)["type"]["cost"]["amount"].Int());
    for (const std::int64_t player : call.Ids("player_ids")) {
        if (!AreFriends(server, call.player, player))
            throw Refusal(403, "not_friends", "فقط دوستانت را می‌توانی بیاوری");
        RequireAdmissible(server, group, player);
        group.members.push_back({.id = player});
    }
    call.store.Set(0, "last group", group.id);
    Announce(server, group, "new_member", call.player, NameOf(server, call.player) + " گروه را ساخت");
    SaveGroup(server, group);
    Later(server, "applicant_after_seconds", [&server, id = group.id] {
        Edit(server, id, [&](Group& now) { Apply(server, now, server.players.People().back()); });
    });
    return Describe(call, group);
}

void UpdateAccess(const Server& server, Group& group, const Json& changes) {
    const bool isSearchable = changes.Get("is_searchable", group.isSearchable);
    const bool hideMembers = changes.Get("hide_members", group.hideMembers);
    if (isSearchable && !group.isSearchable) RequireOption(server, group, "searchable_option");
    if (hideMembers && !group.hideMembers) RequireOption(server, group, "hide_members");
    group.isSearchable = isSearchable;
    group.hideMembers = hideMembers;
    group.minimumCup = std::max(0, changes.Get("minimum_cup", group.minimumCup));
    group.joinMemberState = changes.Get("join_member_state", group.joinMemberState);
    if (!std::ranges::count(std::array{"open", "close", "request_only"}, group.joinMemberState))
        throw Refusal(400, "invalid", "چنین نوعی نیست");
}

Json UpdateRoute(Call& call) {
    const Json& changes = call.body;
    Group group = LoadGroup(call.server, call.Id());
    group.Require(call.player, Role::Admin);
    if (changes.Has("name") && changes["name"] != Json(group.name)) {
        group.name = CheckedName(changes["name"]);
        call.players.Take(call.player, "coin", Rules(call.server)["type"]["change_name_cost"]["amount"].Int());
    }
    if (changes.Has("info")) group.info = CheckedText(changes["info"], kMaxInfoBytes);
    const Json& image = changes["image"];  // in the older form just its id
    if (!image.IsNull())
        group.image = CheckedAvatar(call.server, group, image.IsString() ? image.String() : image.Get("current", ""));
    if (changes.Has("banner"))
        group.banner = OwnedPicture(call.server, group, 2, [&](auto& sold) { return sold["id"] == changes["banner"]; });
    UpdateAccess(call.server, group, changes);
    SaveGroup(call.server, group);
    return {{"code", "updated"}, {"group", Describe(call, group)}};
}

// There is no event for a group's end, so each other member hears of being removed.
Json DeleteRoute(Call& call) {
    Group group = LoadGroup(call.server, call.Id());
    group.Require(call.player, Role::Owner);
    for (const Membership& member : group.members)
        if (member.id != call.player)
            call.server.Push(member.id, "group_kicked",
                             {{"group_id", group.id},
                              {"user", {{"id", member.id}}},
                              {"message", {{"type", "system"}, {"message", "گروه حذف شد"}}}});
    Json stored = StoredGroups(call.server);
    stored.Remove(std::to_string(call.Id()));
    call.store.Set(0, kGroupRecord, stored);
    for (const char* record : {"group chat ", "group gifts "})
        call.store.Set(0, record + std::to_string(call.Id()), Json());
    return Json::Object();
}

/// The member whom the body names, who must rank below the caller.
Membership& Subordinate(Call& call, Group& group, const char* key, Role least) {
    const Role own = group.Require(call.player, least).Rank();
    Membership* other = group.Find(IdOf(call.body[key]));
    if (!other) throw Refusal(404, "not_found", "او دیگر عضو گروه نیست");
    if (other->Rank() >= own) throw Refusal(403, "permission_denied", "اجازهٔ این کار را نداری");
    return *other;
}

void RemoveMember(Group& group, std::int64_t player) {
    std::erase_if(group.members, [&](const Membership& member) { return member.id == player; });
}

// The player's other devices hear of it too.
void Leave(Call& call, Group& group) {
    if (group.Require(call.player).Rank() == Role::Owner) throw Refusal(400, "owner", "سازنده باید گروه را حذف کند");
    Announce(call.server, group, "member_left", call.player, NameOf(call.server, call.player) + " از گروه رفت");
    RemoveMember(group, call.player);
}

// The one who is removed hears of it too.
void Kick(Call& call, Group& group) {
    const std::int64_t player = Subordinate(call, group, "player_id", Role::Admin).id;
    Announce(call.server, group, "group_kicked", player, NameOf(call.server, player) + " از گروه اخراج شد");
    RemoveMember(group, player);
}

void Promote(Call& call, Group& group) {
    Membership& member = Subordinate(call, group, "player_id", Role::Owner);
    const auto admins = std::ranges::count(group.members, Role::Admin, &Membership::Rank);
    if (member.Rank() == Role::Admin || admins >= Rules(call.server)["type"]["admin_limit"].Int())
        throw Refusal(400, "cannot_promote", "بیش از این نمی‌شود ارتقا داد");
    member.role = "admin";
}

void Demote(Call& call, Group& group) {
    Membership& member = Subordinate(call, group, "player_id", Role::Owner);
    if (member.Rank() != Role::Admin) throw Refusal(400, "not_admin", "او ادمین نیست");
    member.role = "member";
}

void SetNickname(Call& call, Group& group) {
    const bool isOwn = IdOf(call.body["member"]) == call.player;
    Membership& member =
        isOwn ? group.Require(call.player, Role::Admin) : Subordinate(call, group, "member", Role::Admin);
    RequireOption(call.server, group, "nickname_level");
    member.nickname = CheckedText(call.body["nickname"], kMaxNameBytes);
}

void Invite(Call& call, Group& group) {
    Server& server = call.server;
    group.Require(call.player, Role::Admin);
    const std::int64_t player = Addressee(call);
    RequireAdmissible(server, group, player);
    const bool isInvited = RemoveInvitation(group, player);
    group.invitations.push_back({player, call.player, server.Now()});
    if (!isInvited)
        server.Push(player, "group_invited",
                    {{"group", {{"id", group.id}}}, {"inviter", call.players.Card(call.player)}});
    if (server.players.IsPracticePerson(player))
        Later(server, "answer_after_seconds", [&server, player, id = group.id] {
            Edit(server, id, [&](Group& now) { AcceptInvitation(server, now, player); });
        });
}

void AddActions(Server& on) {
    const auto add = [&on](const std::string& action, void (*change)(Call&, Group&)) {
        on.Post("/api/social/group/{id}/" + action + "/", [change](Call& call) {
            return Edit(call.server, call.Id(), [&](Group& group) { change(call, group); });
        });
    };
    add("leave", Leave);
    add("kick", Kick);
    add("promote", Promote);
    add("demote", Demote);
    add("set_nickname", SetNickname);
    add("invite", Invite);
    add("send_join_request", Invite);  // an older form of it
    add("accept_invitation", [](Call& call, Group& group) { AcceptInvitation(call.server, group, call.player); });
    add("decline_invitation", [](Call& call, Group& group) { RemoveInvitation(group, call.player); });
    add("accept_join_request", [](Call& call, Group& group) {
        group.Require(call.player, Role::Admin);
        AcceptApplicant(call.server, group, IdOf(call.body["requesting_player_id"]));
    });
    add("decline_join_request", [](Call& call, Group& group) {
        group.Require(call.player, Role::Admin);
        std::erase(group.applicants, IdOf(call.body["requesting_player_id"]));
    });
}

Json ListOwnGroups(Call& call) {
    WelcomeNewcomer(call.server, call.player);
    Json list = Json::Array();
    for (const Group& group : GroupsOf(call.server, call.player))
        list.Add(Describe(call, group));
    return list;
}

Json ListInvitations(Call& call) {
    WelcomeNewcomer(call.server, call.player);
    Json list = Json::Array();
    for (const Group& group : AllGroups(call.server))
        for (const Invitation& invitation : group.invitations)
            if (invitation.player == call.player)
                list.Add({{"group", Describe(call, group)},
                          {"inviter", call.players.Card(invitation.inviter)},
                          {"created_time", Timestamp(invitation.time)}});
    return list;
}

Json ListApplicants(Call& call) {
    Group group = LoadGroup(call.server, call.Id());
    group.Require(call.player, Role::Admin);
    Json list = Json::Array();
    for (const std::int64_t player : group.applicants)
        list.Add({{"user", call.players.Card(player)}});
    return list;
}

Json Search(Call& call) {
    const std::string wanted = call.Query("name");
    Json found = Json::Array();
    for (const Group& group : AllGroups(call.server))
        if (group.isSearchable && IsFound(group.name, wanted)) found.Add(Describe(call, group));
    return {{"results", found}};
}

}  // namespace

Membership* Group::Find(std::int64_t player) {
    const auto member = std::ranges::find(members, player, &Membership::id);
    return member == members.end() ? nullptr : &*member;
}

Membership& Group::Require(std::int64_t player, Role least) {
    Membership* member = Find(player);
    if (!member || member->Rank() < least) throw Refusal(403, "", "اجازهٔ این کار را نداری");
    return *member;
}

const Json& Rules(const Server& server) { return server.Data("group_rules.json"); }

std::vector<Group> AllGroups(Server& server) {
    const Json stored = StoredGroups(server);
    std::vector<Group> all;
    for (const auto& [id, group] : stored.Members())
        all.push_back(engine::FromJson<Group>(group));
    return all;
}

Group LoadGroup(Server& server, std::int64_t id) {
    const Json stored = StoredGroups(server)[std::to_string(id)];
    if (stored.IsNull()) throw Refusal(404, "not_found", "این گروه دیگر وجود ندارد");
    return engine::FromJson<Group>(stored);
}

void SaveGroup(Server& server, const Group& group) {
    Json stored = StoredGroups(server);
    stored.Set(std::to_string(group.id), engine::ToJson(group));
    server.store.Set(0, kGroupRecord, stored);
}

std::vector<Group> GroupsOf(Server& server, std::int64_t player) {
    std::vector<Group> all = AllGroups(server);
    std::erase_if(all, [&](Group& group) { return !group.Find(player); });
    return all;
}

void Later(Server& server, const std::string& delay, std::function<void()> act) {
    server.ActAfter(Rules(server)[delay].Number(), std::move(act));
}

void GroupRoutes(Server& on) {
    on.Get("/api/social/group/", ListOwnGroups);
    on.Post("/api/social/group/", CreateRoute);
    on.Get("/api/social/group/types/", [](Call& call) { return Json::Array({Rules(call.server)["type"]}); });
    on.Get("/api/social/group/search/", Search);
    on.Get("/api/social/group/received_invitations/", ListInvitations);
    on.Get("/api/social/group/{id}/", [](Call& call) { return Describe(call, LoadGroup(call.server, call.Id())); });
    on.On("DELETE", "/api/social/group/{id}/", DeleteRoute);
    on.On("PUT", "/api/social/group/{id}/", UpdateRoute);
    on.Post("/api/social/group/{id}/update_settings/", UpdateRoute);
    on.Get("/api/social/group/{id}/received_join_request/", ListApplicants);
    on.Get("/api/social/group/{id}/send_join_request/", [](Call& call) {
        Edit(call.server, call.Id(), [&](Group& group) { Apply(call.server, group, call.player); });
        return Describe(call, LoadGroup(call.server, call.Id()));
    });
    AddActions(on);
    GroupChatRoutes(on);
    GroupTreasuryRoutes(on);
}

}  // namespace practice::groups

/*
 * Answers the routes for browsing, founding, editing, joining and leaving clans.
 * ServeClanMembership, at the end, ties each path to a function that takes a ClanCall, which
 * carries the request and reaches the stored clans through its book. A function that changes
 * something first checks the caller and the input and throws a Refusal or returns an error at the
 * first failure. Only then does it change the book, and after that it notes the event for the
 * clan. Records are copies, so an edit counts only once it is passed to Save.
 */
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "practice/addresses.h"
#include "practice/clans/clan_call.h"

namespace practice {
namespace {

/// Each clan has all avatars. The id of its entry for one is made of both ids.
constexpr std::int64_t kEntriesPerClan = 1000;

// What the client reads

Json ClanConfiguration(ClanCall& clans) {
    // Address placeholders in the rules are filled in here, so the assets that ClanInventory
    // copies out carry this server's URLs.
    return WithAddresses(clans.book.Rules()["configuration"], clans.call.server);
}

// Entries are not stored but worked out from the configuration and the clan's avatar. Asset 12 of
// clan 7 gets the id 7 * 1000 + 12 = 7012. Asset ids must stay below kEntriesPerClan, or two clans
// would share an entry id: asset 1012 of clan 6 would be 7012 too.
Json ClanInventory(ClanCall& clans, const ClanRecord& clan) {
    const Json configuration = ClanConfiguration(clans);
    Json entries = Json::Array();
    for (const Json& asset : configuration["initial_assets"].Items()) {
        const std::int64_t id = asset["id"].Int();
        entries.Add({{"id", clan.id * kEntriesPerClan + id}, {"is_selected", id == clan.avatar}, {"asset", asset}});
    }
    return entries;
}

// The "id" is that of the membership, not of the player. Kicking a member and handing over the
// clan expect this same id back.
Json DescribeClanMember(ClanCall& clans, const ClanMembership& member) {
    return {{"id", member.id},
            {"role", member.Role()},
            {"tag_state", member.showsTag ? "show" : "hidden"},
            {"member", clans.call.players.Card(member.player)}};
}

/// As in a list: "members" is their number.
Json SummarizeClan(ClanCall& clans, const ClanRecord& clan) {
    Json inventory = ClanInventory(clans, clan);
    // Only the chosen avatar stays. If the clan's avatar is no longer among the configured assets,
    // the list is empty.
    std::erase_if(inventory.MutableItems(), [](const Json& entry) { return !entry["is_selected"].Bool(); });
    const auto tag = clans.book.ActiveTagOf(clan.id);
    return {{"id", clan.id},
            {"clan_type", clans.book.Rules()["clan_type"]["id"]},
            {"name", clan.name},
            {"clan_id", PublicClanId(clan.id)},
            {"clan_join_state", clan.joinState},
            {"members", clans.book.MembersOf(clan.id).size()},
            {"inventory", inventory},
            {"tag", tag ? clans.Describe(*tag) : Json()}};
}

Json DescribeClan(ClanCall& clans, const ClanRecord& clan) {
    Json described = SummarizeClan(clans, clan);
    // Replaces the number that SummarizeClan put under "members". The reference points into the
    // described clan, so the members added below land there.
    Json& members = described.Set("members", Json::Array());
    for (const auto& member : clans.book.MembersOf(clan.id))
        members.Add(DescribeClanMember(clans, member));
    return described;
}

// Relies on every membership pointing to a stored clan: value() throws when the book finds none.
ClanRecord CallersClan(ClanCall& clans) { return clans.book.Find(clans.RequireMembership().clan).value(); }

/// A search looks at names, tags and IDs.
Answer ListClans(ClanCall& clans) {
    auto found = clans.book.All();
    // A clan drops out only when its name, its public ID and its active tag all miss the search.
    // Without an active tag, the first two decide.
    std::erase_if(found, [&](const ClanRecord& clan) {
        const auto tag = clans.book.ActiveTagOf(clan.id);
        return !clans.IsSought(clan.name) && !clans.IsSought(PublicClanId(clan.id)) &&
               !(tag && clans.IsSought(tag->letters));
    });
    return clans.Page(found.size(), [&](std::size_t index) { return SummarizeClan(clans, found[index]); });
}

/// Members who don't own the clan see none.
Answer ListJoinRequests(ClanCall& clans) {
    const ClanMembership own = clans.RequireMembership();
    auto requests = clans.book.Requests();
    // Ownership is tested inside the filter, so a plain member gets an empty page and not a
    // refusal.
    std::erase_if(requests, [&](const auto& request) { return !own.isOwner || request.clan != own.clan; });
    return clans.Page(requests.size(), [&](std::size_t index) {
        return Json{{"id", requests[index].id}, {"player", clans.call.players.Card(requests[index].player)}};
    });
}

Answer ListClanNotices(ClanCall& clans) {
    const auto notices = clans.book.NoticesOf(clans.RequireMembership().clan);
    return clans.Page(notices.size(), [&](std::size_t index) { return clans.book.Describe(notices[index]); });
}

// Founding and editing

std::string ReadClanName(const ClanCall& clans, const std::string& member) {
    constexpr int kShortest = 3, kLongest = 20;
    // A missing member reads as an empty name and fails the length check below. Spaces at the ends
    // are cut off first, so they can't help a short name to pass.
    const std::string name = engine::Trimmed(clans.call.body.Get(member, ""));
    // Not size(), which counts bytes: a Persian letter takes two in UTF-8, so a name of 15 letters
    // would count as 30 and be refused. Both limits are allowed lengths.
    const int length = engine::utf8::Units(name);
    if (length < kShortest || length > kLongest)
        throw Refusal(400, "invalid_length", "نام اتحاد باید ۳ تا ۲۰ حرف باشد");
    return name;
}

/// Why a name can't be had; empty when it can.
std::string ObjectionToClanName(ClanCall& clans, const std::string& name) {
    // The objection is returned and not thrown because the callers report it differently:
    // FoundClan as an error of the field "name", RenameClan as a refusal with the code
    // "invalid_name".
    if (name.find_first_of("<>{}\\\n\r\t") != name.npos) return "نام اتحاد نویسهٔ غیرمجاز دارد";
    for (const ClanRecord& clan : clans.book.All())
        if (engine::EqualsIgnoringCase(clan.name, name)) return "اتحادی با این نام وجود دارد";
    return "";
}

// The state decides which way in works: "open" lets JoinOpenClan through, "request_only" lets
// AskToJoinClan through, and "close" neither. The refusal carries the name of the offending member
// as its detail.
std::string ReadJoinState(const ClanCall& clans, const std::string& member) {
    const std::string state = clans.call.Text(member);
    if (state != "open" && state != "close" && state != "request_only") throw Refusal(400, "invalid", member);
    return state;
}

Answer FoundClan(ClanCall& clans) {
    const Json type = clans.book.Rules()["clan_type"];
    if (clans.book.MembershipOf(clans.call.player)) throw Refusal(400, "in_another_clan", "عضو اتحاد دیگری هستی");
    if (clans.call.body["clan_type"] != type["id"]) throw Refusal(400, "invalid", "clan_type");
    // Members are initialized in this order, so a bad name is reported before a bad join state.
    // The first configured asset is the avatar until the founder picks another.
    ClanRecord clan{.name = ReadClanName(clans, "name"),
                    .joinState = ReadJoinState(clans, "clan_join_state"),
                    .avatar = ClanConfiguration(clans)["initial_assets"][0]["id"].Int()};
    if (const auto objection = ObjectionToClanName(clans, clan.name); !objection.empty())
        return FieldError("name", objection);

    // Charged after the checks above, so a refused name or type costs nothing.
    clans.Charge(type["create_cost"]);
    // The record has no id of its own until now, and the note, the visitors and the answer below
    // all need it.
    clan.id = clans.book.Found(clan, clans.call.player);
    clans.Note(clan.id, "user_joined");
    clans.news.PlanVisitors(clan.id);
    return Answer(DescribeClan(clans, clan), 201);
}

Answer RenameClan(ClanCall& clans) {
    ClanRecord clan = clans.RequireOwnedClan();
    clan.name = ReadClanName(clans, "new_name");
    if (const auto objection = ObjectionToClanName(clans, clan.name); !objection.empty())
        throw Refusal(400, "invalid_name", objection);
    // The new name has passed its checks by now, so a refused one costs nothing.
    clans.Charge(clans.book.Rules()["clan_type"]["change_name_cost"]);
    clans.book.Save(clan);
    clans.Note(clan.id, "name_changed");
    return Json::Object();
}

Answer ChangeJoinState(ClanCall& clans) {
    ClanRecord clan = clans.RequireOwnedClan();
    const std::string state = ReadJoinState(clans, "new_state");
    // exchange puts the new state into the record and returns the old one. Choosing the current
    // state again ends here, with nothing saved and no notice.
    if (std::exchange(clan.joinState, state) == state) return Json::Object();
    clans.book.Save(clan);
    clans.Note(clan.id, "join_changed", 0, {{"clan_join_state", state}});
    return Json::Object();
}

/// The founder's choice of an avatar comes in a request of its own, right after the founding.
bool IsJustFounded(ClanCall& clans, const ClanRecord& clan) {
    constexpr int kSeconds = 60;
    // Founding leaves one notice, "user_joined". A second notice of any kind ends the grace
    // period, and so does time: with a notice from second 1000, second 1059 still counts and 1060
    // does not.
    const auto notices = clans.book.NoticesOf(clan.id);
    return notices.size() == 1 && clans.book.NowSeconds() - notices.front().createdTime < kSeconds;
}

Answer SelectClanAsset(ClanCall& clans) {
    // The id in this path belongs to an inventory entry, so the clan is taken from the caller's
    // ownership.
    ClanRecord clan = clans.book.Find(clans.RequireOwner().clan).value();
    const Json inventory = ClanInventory(clans, clan);
    for (const Json& entry : inventory.Items()) {
        // The clan's id is part of the entry's id, so an entry of another clan matches nothing
        // here and ends in the 404 below.
        if (entry["id"].Int() != clans.call.Id()) continue;
        if (entry["is_selected"].Bool()) return Json::Object();
        // The clan keeps the asset's own id, not the entry's: choosing entry 7012 stores 12.
        clan.avatar = entry["asset"]["id"].Int();
        clans.book.Save(clan);
        if (!IsJustFounded(clans, clan)) clans.Note(clan.id, "asset_selected", 0, {{"asset", entry["asset"]}});
        return Json::Object();
    }
    throw Refusal(404, "not_found", "اتحاد چنین چیزی ندارد");
}

Answer DisbandClan(ClanCall& clans) {
    // This copy still has the id for the notice after the book has disbanded the clan.
    const ClanRecord clan = clans.RequireOwnedClan();
    clans.book.Disband(clan.id);
    clans.Note(clan.id, ClanNotice::kDisbanded);
    return Json::Object();
}

// Coming and going

Answer JoinOpenClan(ClanCall& clans) {
    const ClanRecord clan = clans.RequireClan();
    if (clans.book.MembershipOf(clans.call.player)) throw Refusal(400, "in_another_clan", "عضو اتحاد دیگری هستی");
    // A "request_only" clan is refused here as well; its way in is AskToJoinClan.
    if (clan.joinState != "open") throw Refusal(403, "clan_is_not_open", "ورود به این اتحاد آزاد نیست");
    if (clans.book.IsFull(clan.id)) throw Refusal(400, "clan_is_full", "اتحاد جای خالی ندارد");
    clans.book.AddMember(clan.id, clans.call.player);
    clans.Note(clan.id, "user_joined");
    return Json::Object();
}

/// Asking again changes nothing.
Answer AskToJoinClan(ClanCall& clans) {
    const ClanRecord clan = clans.RequireClan();
    if (clans.book.MembershipOf(clans.call.player)) throw Refusal(400, "already_in_clan", "عضو یک اتحاد هستی");
    // Open, closed and full clans all get the same refusal.
    if (clan.joinState != "request_only" || clans.book.IsFull(clan.id))
        throw Refusal(400, "not_accepting_request", "این اتحاد درخواست نمی‌پذیرد");
    clans.book.AddRequest(clan.id, clans.call.player);
    // Planned whoever owns the clan. When the time comes, ClanNews leaves the requests to real
    // owners alone.
    clans.news.PlanAnswer();
    return Json::Object();
}

// Searches only the requests to the caller's own clan, so the id of a request to another clan gets
// the same 404 as one that is gone. The result is a copy and stays usable after the request is
// removed.
ClanBook::JoinRequest RequireJoinRequest(ClanCall& clans) {
    const ClanMembership owner = clans.RequireOwner();
    for (const auto& request : clans.book.Requests())
        if (request.id == clans.call.Id() && request.clan == owner.clan) return request;
    throw Refusal(404, "not_found", "این درخواست دیگر وجود ندارد");
}

Answer AcceptJoinRequest(ClanCall& clans) {
    const auto request = RequireJoinRequest(clans);
    // The player may have joined a clan since asking, and this clan may have filled up, so both
    // are checked again at this point.
    if (clans.book.MembershipOf(request.player)) throw Refusal(403, "access_denied", "in_another_clan");
    if (clans.book.IsFull(request.clan)) throw Refusal(403, "access_denied", "clan_is_full");
    const ClanMembership member = clans.book.AddMember(request.clan, request.player);
    clans.Note(request.clan, "join_req_accept", request.player);
    return Json{{"member", DescribeClanMember(clans, member)}};
}

Answer DeclineJoinRequest(ClanCall& clans) {
    const auto request = RequireJoinRequest(clans);
    clans.book.RemoveRequest(request.id);
    clans.Note(request.clan, "join_req_decline", request.player);
    return Json::Object();
}

Answer LeaveClan(ClanCall& clans) {
    const ClanMembership own = clans.RequireMembership();
    if (own.clan != clans.call.Id()) throw Refusal(404, "not_in_clan", "عضو این اتحاد نیستی");
    // Tested before ownership, because an owner who is alone has nobody to hand the clan to.
    if (clans.book.MembersOf(own.clan).size() == 1) throw Refusal(400, "last_member", "آخرین عضو اتحاد هستی");
    if (own.isOwner) throw Refusal(400, "owner_of_clan", "نخست ریاست را به دیگری بسپار");
    clans.book.RemoveMember(own.id);
    clans.Note(own.clan, "user_left");
    return Json::Object();
}

// Takes a membership id and leaves out the owner's own, so owners can neither kick themselves nor
// hand the clan to themselves.
ClanMembership RequireOtherMember(ClanCall& clans, const ClanMembership& owner, std::int64_t id) {
    for (const auto& member : clans.book.MembersOf(owner.clan))
        if (member.id == id && member.id != owner.id) return member;
    throw Refusal(404, "not_found", "او دیگر عضو اتحاد نیست");
}

Answer KickClanMember(ClanCall& clans) {
    const ClanMembership member = RequireOtherMember(clans, clans.RequireOwner(), clans.call.Id());
    clans.book.RemoveMember(member.id);
    clans.Note(member.clan, "user_kicked", member.player);
    return Json::Object();
}

Answer TransferClan(ClanCall& clans) {
    // Called for its checks alone; the record it returns is not needed.
    clans.RequireOwnedClan();
    ClanMembership owner = clans.RequireOwner();
    ClanMembership heir = RequireOtherMember(clans, owner, clans.call.body.Get<std::int64_t>("new_owner", 0));
    // The two flags trade places, so both records must be saved. Saving only the first would leave
    // the clan without an owner, saving only the second would leave it with two.
    std::swap(owner.isOwner, heir.isOwner);
    clans.book.Save(owner);
    clans.book.Save(heir);
    clans.Note(heir.clan, "ownership_transferred", heir.player);
    return Json::Object();
}

}  // namespace

// An {id} at the start of a path names a clan. After "inventory/", "requests/" and "member/" it
// names an inventory entry, a join request and a membership.
void ServeClanMembership(const ClanRoutes& routes) {
    routes.On("GET", "configuration/", [](ClanCall& clans) { return Answer(ClanConfiguration(clans)); });
    routes.On("GET", "type/", [](ClanCall& clans) { return Answer(Json::Array({clans.book.Rules()["clan_type"]})); });
    routes.On("GET", "", ListClans);
    routes.On("GET", "{id}/", [](ClanCall& clans) { return Answer(DescribeClan(clans, clans.RequireClan())); });
    routes.On("GET", "me/", [](ClanCall& clans) { return Answer(DescribeClan(clans, CallersClan(clans))); });
    routes.On("GET", "inventory/", [](ClanCall& clans) { return Answer(ClanInventory(clans, CallersClan(clans))); });
    routes.On("GET", "requests/", ListJoinRequests);
    routes.On("GET", "notifications/", ListClanNotices);

    routes.On("POST", "", FoundClan);
    routes.On("POST", "{id}/change_name/", RenameClan);
    routes.On("POST", "{id}/change_join_state/", ChangeJoinState);
    routes.On("POST", "inventory/{id}/set/", SelectClanAsset);
    routes.On("POST", "{id}/disband/", DisbandClan);

    routes.On("POST", "{id}/join/", JoinOpenClan);
    routes.On("POST", "{id}/join_request/", AskToJoinClan);
    routes.On("POST", "requests/{id}/accept/", AcceptJoinRequest);
    routes.On("POST", "requests/{id}/decline/", DeclineJoinRequest);
    routes.On("POST", "{id}/leave/", LeaveClan);
    routes.On("POST", "member/{id}/kick/", KickClanMember);
    routes.On("POST", "{id}/transfer_ownership/", TransferClan);
}

}  // namespace practice

#include "practice/features.h"
#include "practice/server.h"
#include "practice/social/friends.h"

namespace practice {
namespace {

/// A newcomer's groups begin as resources/practice/new_player.json has them.
Json GroupIdsOf(Call& call) {
    Json list = call.store.Get(call.player, "groups");
    return list.IsNull() ? call.server.Data("new_player.json")["groups"] : list;
}

Json Group(Players& players, Json group) {
    Json members = Json::Array();
    for (auto& member : group["members"].Items()) {
        Json card = players.Card(member["id"].Int());
        members.Add({{"user", card}, {"role", member["role"]}, {"status", card["status"]}, {"xp", member["xp"]}});
    }
    group.Set("owner", members[0]["user"]);
    group.Set("members_count", members.Size());
    group.Set("members", members);
    return group;
}

}  // namespace

void Social(Server& on) {
    FriendRoutes(on);
    ReferralRoutes(on);
    OlderChatRoutes(on);

    on.Get("/api/social/group/", [](Call& call) {
        Json groups = Json::Array();
        Json mine = GroupIdsOf(call);
        for (auto& group : call.server.Data("groups.json").Items())
            for (auto& id : mine.Items())
                if (id == group["id"]) groups.Add(Group(call.players, group));
        return groups;
    });
    on.Get("/api/social/group/{id}/", [](Call& call) {
        for (auto& group : call.server.Data("groups.json").Items())
            if (group["id"].Int() == call.Id()) return Group(call.players, group);
        throw Refusal(404, "not_found", "چنین گروهی نیست");
    });

    auto& socket = on.Space("/social");
    socket.joined = [](Member& member) { member.Emit("connected", {Json{{"data", std::to_string(member.player)}}}); };
    socket.events["subscribe"] = [](Member& member, const Json::List& arguments) {
        member.Emit("subscribe", {arguments.empty() ? Json() : arguments[0]});
        return Json();
    };
    socket.events["join_rooms"] = [](Member& member, const Json::List&) {
        member.Emit("join_rooms", {Json{{"message", "joined"}}});
        return Json();
    };
}

}  // namespace practice

#include <ctime>

#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

std::string Date(std::int64_t seconds) {
    std::time_t time = seconds;
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", std::gmtime(&time));
    return text;
}

/// A newcomer's list of people begins as resources/practice/new_player.json has it.
Json Circle(Call& call, const std::string& name, std::int64_t player) {
    Json list = call.store.Get(player, name);
    return list.IsNull() ? call.server.Data("new_player.json")[name] : list;
}

Json Circle(Call& call, const std::string& name) { return Circle(call, name, call.player); }

/// Whom a friend request names: by id, by the ID that players give each other, or by phone number.
std::int64_t Addressee(Call& call) {
    std::int64_t player = 0;
    if (call.body.Has("player_id")) {
        const Json& id = call.body["player_id"];
        player = std::atoll(id.Or(id.Text()).c_str());  // a number or a text
    } else if (call.body.Has("zolvane_id")) {
        player = call.players.WithZolvaneId(call.Text("zolvane_id"));
    } else if (const auto owners = call.players.With("mobile", call.Text("mobile_number")); !owners.empty()) {
        player = owners.front();
    }
    if (!call.players.Exists(player)) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
    return player;
}

/// Asking again changes nothing.
Json RequestFriendship(Call& call) {
    const std::int64_t other = Addressee(call);
    if (other == call.player)
        throw Refusal(400, "cannot_add_self", "نمی‌توانی به خودت درخواست بدهی");
    const Json friends = Circle(call, "friends");
    if (std::ranges::count(friends.Items(), Json(other))) throw Refusal(400, "already_friends", "شما با هم دوست هستید");

    Json requests = Circle(call, "friend_requests", other);
    if (std::ranges::count(requests.Items(), Json(call.player))) return Json::Object();
    requests.Add(call.player);
    call.store.Set(other, "friend_requests", requests);
    call.server.Push(other, "friend_request_received",
                     {{"message", "درخواست دوستی"}, {"sender", call.players.Card(call.player)}});
    return Json::Object();
}

Json Cards(Call& call, const std::string& name) {
    Json cards = Json::Array();
    Json circle = Circle(call, name);
    for (auto& id : circle.Items()) {
        Json& card = cards.Add(call.players.Card(id.Int()));
        card.Set("created_time", Date(call.server.Now() / 1000 - id.Int() % 60 * 86400));
    }
    return cards;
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
    on.Get("/api/social/friendship/", [](Call& call) { return Cards(call, "friends"); });
    on.Post("/api/player/friendship/request/", RequestFriendship);
    on.Get("/api/player/recently_playmate/", [](Call& call) { return Cards(call, "playmates"); });
    on.Get("/api/social/friendship/request/", [](Call& call) {
        Json requests = Json::Array();
        Json circle = Circle(call, "friend_requests");
        std::string date = Date(call.server.Now() / 1000 - 3600);
        for (auto& id : circle.Items())
            requests.Add({{"id", id}, {"created_time", date}, {"sender", call.players.Card(id.Int())}});
        return requests;
    });

    on.Get("/api/social/group/", [](Call& call) {
        Json groups = Json::Array();
        Json mine = Circle(call, "groups");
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

#include "practice/social/friends.h"

#include "practice/inbox/inbox.h"

namespace practice {
namespace {

// Each player has three lists of ids. A new account's begin as resources/practice/new_player.json has them.
constexpr const char *kFriendList = "friends", *kRequestList = "friend_requests", *kPlaymateList = "playmates";

/// A request's id is its sender's plus this, so it is unique in one player's list and never a player's id.
constexpr std::int64_t kFirstRequestId = 700'000'000;

using PlayerIds = std::vector<std::int64_t>;

const Json& FriendRules(const Server& server) { return server.Data("friends.json"); }

PlayerIds ListOf(Server& server, std::int64_t player, const std::string& list) {
    Json stored = server.store.Get(player, list);
    if (stored.IsNull() && !server.players.IsPracticePerson(player)) stored = server.Data("new_player.json")[list];
    PlayerIds ids;
    for (std::size_t index = 0; index < stored.Size(); ++index)
        ids.push_back(stored[index].Int());
    return ids;
}

bool IsListed(Server& server, std::int64_t player, const std::string& list, std::int64_t other) {
    return std::ranges::count(ListOf(server, player, list), other) > 0;
}

void StoreList(Server& server, std::int64_t player, const std::string& list, const PlayerIds& ids) {
    server.store.Set(player, list, Json::List(ids.begin(), ids.end()));
}

void AddToList(Server& server, std::int64_t player, const std::string& list, std::int64_t other) {
    PlayerIds ids = ListOf(server, player, list);
    std::erase(ids, other);
    ids.push_back(other);
    StoreList(server, player, list, ids);
    Json dates = server.store.Get(player, list + " since");
    dates.Set(std::to_string(other), server.Now());
    server.store.Set(player, list + " since", dates);
}

void RemoveFromList(Server& server, std::int64_t player, const std::string& list, std::int64_t other) {
    PlayerIds ids = ListOf(server, player, list);
    std::erase(ids, other);
    StoreList(server, player, list, ids);
}

/// Those with whom an account began count as met in the weeks before.
std::string ListedSince(const Server& server, const Json& dates, std::int64_t other) {
    constexpr std::int64_t kDayMillis = 86'400'000, kDays = 60;
    const auto millis = dates.Get(std::to_string(other), (server.Now() / kDayMillis - 1 - other % kDays) * kDayMillis);
    return Timestamp(millis);
}

Json CardsOfList(Call& call, const std::string& list) {
    const Json dates = call.store.Get(call.player, list + " since");
    Json cards = Json::Array();
    for (const std::int64_t other : ListOf(call.server, call.player, list))
        cards.Add(call.players.Card(other)).Set("created_time", ListedSince(call.server, dates, other));
    return cards;
}

void RefuseAtFriendLimit(Server& server, std::int64_t player, const std::string& reason) {
    if (std::ssize(FriendsOf(server, player)) >= FriendRules(server)["friend_limit"].Int())
        throw Refusal(400, "you_have_reach_friend_limit", reason);
}

void TellOfFriendship(Server& server, std::int64_t player, std::int64_t newFriend) {
    server.Push(player, "friend_request_accepted",
                {{"message", "درخواست دوستی پذیرفته شد"}, {"sender", server.players.Card(newFriend)}});
}

void AcceptFriendship(Server& server, std::int64_t player, std::int64_t sender) {
    if (!IsListed(server, player, kRequestList, sender)) throw Refusal(404, "not_found", "این درخواست دیگر نیست");
    RefuseAtFriendLimit(server, player, "فهرست دوستانت پر است");
    RefuseAtFriendLimit(server, sender, "فهرست دوستان او پر است");
    for (const auto& [one, other] : {std::pair(player, sender), std::pair(sender, player)}) {
        RemoveFromList(server, one, kRequestList, other);
        AddToList(server, one, kFriendList, other);
    }
    TellOfFriendship(server, sender, player);
}

Json ListRequests(Call& call) {
    Json requests = Json::Array();
    const Json cards = CardsOfList(call, kRequestList);
    for (const Json& card : cards.Items())
        requests.Add(
            {{"id", kFirstRequestId + card["id"].Int()}, {"created_time", card["created_time"]}, {"sender", card}});
    return requests;
}

/// Once an hour, a player without requests who looks at the playmates soon hears from one of them.
void LetPlaymateAsk(Server& server, std::int64_t player) {
    constexpr std::int64_t kHourMillis = 3'600'000;
    const auto last = server.store.Get(player, "playmate asked").Or<std::int64_t>(0);
    if (server.Now() - last < kHourMillis || !ListOf(server, player, kRequestList).empty()) return;
    for (const std::int64_t playmate : ListOf(server, player, kPlaymateList)) {
        if (!server.players.IsPracticePerson(playmate) || AreFriends(server, player, playmate)) continue;
        server.store.Set(player, "playmate asked", server.Now());
        return server.ActAfter(FriendRules(server)["ask_after_seconds"].Number(),
                               [=, &server] { RequestFriendship(server, playmate, player); });
    }
}

Json AcceptRoute(Call& call) {
    const std::int64_t sender = call.Id() - kFirstRequestId;
    AcceptFriendship(call.server, call.player, sender);
    const Json card = call.players.Card(sender);
    const Json dates = call.store.Get(call.player, std::string(kFriendList) + " since");
    return {{"id", sender},
            {"second_player", card},
            {"created_time", ListedSince(call.server, dates, sender)},
            {"state", card["status"]}};
}

Json UnfriendRoute(Call& call) {
    const std::int64_t other = IdOf(call.body["player_id"]);
    if (!AreFriends(call.server, call.player, other)) throw Refusal(404, "friendship_not_found", "با هم دوست نیستید");
    EndFriendship(call.server, call.player, other);
    return Json::Object();
}

}  // namespace

std::int64_t Addressee(Call& call) {
    std::int64_t player = 0;
    if (call.body.Has("player_id")) {
        player = IdOf(call.body["player_id"]);
    } else if (call.body.Has("zolvane_id")) {
        player = call.players.WithZolvaneId(call.Text("zolvane_id"));
    } else {
        constexpr std::size_t kSubscriberDigits = 10;  // after "0", "+98" or another prefix
        const std::string typed = call.Text("mobile_number");
        const std::string number = "0" + typed.substr(typed.size() - std::min(typed.size(), kSubscriberDigits));
        if (const auto owners = call.players.With("mobile", number); !owners.empty()) player = owners.front();
    }
    if (!call.players.Exists(player)) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
    return player;
}

std::vector<std::int64_t> FriendsOf(Server& server, std::int64_t player) { return ListOf(server, player, kFriendList); }

// The friendships that an account begins with are listed on its side only.
bool AreFriends(Server& server, std::int64_t one, std::int64_t other) {
    if (server.players.IsPracticePerson(one)) std::swap(one, other);
    return IsListed(server, one, kFriendList, other);
}

bool HasRequestedFriendship(Server& server, std::int64_t from, std::int64_t to) {
    return IsListed(server, to, kRequestList, from);
}

void EndFriendship(Server& server, std::int64_t one, std::int64_t other) {
    RemoveFromList(server, one, kFriendList, other);
    RemoveFromList(server, other, kFriendList, one);
}

void RequestFriendship(Server& server, std::int64_t from, std::int64_t to) {
    if (from == to) throw Refusal(400, "cannot_add_self", "نمی‌توانی به خودت درخواست بدهی");
    if (AreFriends(server, from, to)) throw Refusal(409, "already_friend", "از قبل با هم دوست هستید");
    if (HasRequestedFriendship(server, to, from)) {
        AcceptFriendship(server, from, to);
        return TellOfFriendship(server, from, to);  // the one who asks last doesn't know that this was an answer
    }
    RefuseAtFriendLimit(server, from, "فهرست دوستانت پر است");

    if (!HasRequestedFriendship(server, from, to)) {
        AddToList(server, to, kRequestList, from);
        server.Push(to, "friend_request_received",
                    {{"message", "درخواست دوستی"}, {"sender", server.players.Card(from)}});
        if (!server.players.IsPracticePerson(to)) {
            PostToInbox(server, to, {{"type", "FRIEND_REQUEST"}, {"sender", from}});
            SendPush(server, to,
                     {"friend_request", server.players.Card(from).Get("profile_name", ""),
                      "به شما درخواست دوستی داده است!"});
        }
    }
    if (server.players.IsPracticePerson(to))
        server.ActAfter(FriendRules(server)["accept_after_seconds"].Number(),
                        [=, &server] { AcceptFriendship(server, to, from); });
}

void FriendRoutes(Server& on) {
    on.Get("/api/social/friendship/", [](Call& call) {
        for (auto& listener : call.players.friendListListeners)
            listener(call.player);
        return CardsOfList(call, kFriendList);
    });
    on.Get("/api/social/friendship/request/", ListRequests);
    on.Get("/api/player/recently_playmate/", [](Call& call) {
        LetPlaymateAsk(call.server, call.player);
        return CardsOfList(call, kPlaymateList);
    });
    on.Post("/api/player/friendship/request/", [](Call& call) {
        RequestFriendship(call.server, call.player, Addressee(call));
        return Json::Object();
    });
    on.Post("/api/social/friendship/request/{id}/accept/", AcceptRoute);
    on.Post("/api/social/friendship/request/{id}/ignore/", [](Call& call) {
        RemoveFromList(call.server, call.player, kRequestList, call.Id() - kFirstRequestId);
        return Json::Object();
    });
    on.Post("/api/player/unfriend/", UnfriendRoute);
}

}  // namespace practice

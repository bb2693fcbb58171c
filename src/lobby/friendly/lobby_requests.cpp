#include "lobby/friendly/lobby_requests.h"

#include <charconv>

#include "engine/kernel/strings.h"

namespace lobby {

using engine::Json;

namespace {

int CoinsOfPackage(const Json& package) {
    int coins = 0;
    if (!package["items"].IsList()) return coins;
    for (auto& item : package["items"].Items())
        if (engine::Lower(item["currency"].Get("name", "")) == "coin") coins = item.Get("amount", -1);
    return coins;
}

net::ChatUser ReadLobbyOwner(const Json& from) {
    net::ChatUser owner;
    owner.id = from.IsInt() ? int(from.Int()) : from.Get("id", 0);
    owner.profile_name = from.Get("profile_name", "");
    owner.avatar.current = from["avatar"].Get("current", "");
    return owner;
}

}  // namespace

GetFriendlyMatchTypesResponseData ReadFriendlyMatchType(const Json& types) {
    GetFriendlyMatchTypesResponseData data;
    if (!types.IsList()) return data;
    for (auto& type : types.Items()) {
        if (type.Get("name", "") != "Friendly") continue;
        const int entryCost = type["entry_cost"].Get("amount", 0);
        data = {.matchTypeID = type.Get("id", 0),
                .normalMatchEntryCost = entryCost,
                .sharedRatio = type.Get("shared_ratio", 1),
                .winCupAmount = type.Get("max_cup", 25),
                .loseCupAmount = type.Get("lose_cup", 0),
                .winCoinAmount = CoinsOfPackage(type["winner_package"]) + entryCost,
                .loseCoinAmount = CoinsOfPackage(type["loser_package"]),
                .matchMakingQuery = type.Get("matchmaking_query", "+properties.default:default")};
    }
    return data;
}

void LobbyResponseData::AfterRead(const Json& from) {
    const Json& lobby = from["lobby"].IsMap() ? from["lobby"] : from;
    lobbyID = lobby.Get("id", 0);
    matchType = lobby.Get("match_type", 0);
    group = lobby.Get("group", 0);
    link = lobby.Get("link", "");
    lobbyName = lobby.Get("name", "");
    uuid = lobby.Get("uuid", "");
    createdAt = lobby.Get("created_at", "");
    isActive = lobby.Get("is_active", false);
    isShared = lobby.Get("shared", false);
    owner = ReadLobbyOwner(lobby["owner"]);

    const Json& withServers = from.Has("servers") ? from : lobby;
    permission.AfterRead(withServers);
    if (!permission.canJoin) return;
    for (auto& server : withServers["servers"].Items()) {
        serverKeys.push_back(server.Get("server_key", ""));
        serverTexts.push_back(server.Text());
    }
}

Json CreateLobbyDto::Body() const {
    return {{"match_type", hosted::relay::kFriendlyMatchType},
            {"owner", ownerId},
            {"shared", isShared},
            {"servers", engine::ToJson(servers)},
            {"visibility", 0},
            {"link", link},
            {"name", name},
            {"uuid", uuid}};
}

int StoredId(const std::string& text) {
    int id = 0;
    std::from_chars(text.data(), text.data() + text.size(), id);
    return id;
}

}  // namespace lobby

#include "engine/kernel/strings.h"
#include "practice/addresses.h"
#include "practice/growth/routes.h"
#include "practice/server.h"

// The other games are simulated: a linked account wins there once a day, beginning on the day of its link. A player's
// record holds, by prefix, the linked "app_id", when it was first linked ("since") and how many wins are "claimed".
namespace practice {
namespace {

constexpr const char* kGameLinks = "game links";
constexpr std::int64_t kMillisBetweenWins = 24 * 60 * 60 * 1000;

const Json::List& OtherGames(Call& call) { return call.server.Data("ecosystem.json")["games"].Items(); }

const Json& OtherGameWith(Call& call, const std::string& key, const Json& value) {
    for (auto& game : OtherGames(call))
        if (game[key] == value) return game;
    throw Refusal(404, "unknown_game", "این بازی پیدا نشد.");
}

Json LinkOf(Call& call, const Json& game) {
    return call.store.Get(call.player, kGameLinks)[game["game_prefix"].String()];
}

void SaveLink(Call& call, const Json& game, const Json& link) {
    Json links = call.store.Get(call.player, kGameLinks);
    links.Set(game["game_prefix"].String(), link);
    call.store.Set(call.player, kGameLinks, links);
}

Json ListOtherGames(Call& call) {
    Json games = Json::Array();
    for (Json game : OtherGames(call)) {
        const Json link = LinkOf(call, game);
        game.Set("is_linked", link.IsMap());
        game.Set("app_id", link["app_id"]);
        games.Add(game);
    }
    return WithAddresses({{"games", games}}, call.server);
}

void CheckGameId(Call& call, const std::string& prefix, const std::string& id) {
    constexpr std::size_t kLongestId = 16;
    if (id.size() > kLongestId || !id.starts_with(prefix + "-") || !engine::IsDigits(id.substr(prefix.size() + 1)))
        throw Refusal(404, "unknown_id", "این آیدی در آن بازی پیدا نشد.");
    for (auto& [player, links] : call.store.All(kGameLinks))
        if (player != call.player && links[prefix]["app_id"] == Json(id))
            throw Refusal(409, "id_taken", "این آیدی به حساب دیگری لینک شده است.");
}

/// A changed id keeps the link's wins, so that changing it earns nothing.
Json LinkOtherGame(Call& call) {
    const Json& game = OtherGameWith(call, "id", call.body["target_game"]);
    const std::string id = engine::Upper(engine::Trimmed(call.Text("target_app_id")));
    CheckGameId(call, game["game_prefix"].String(), id);
    Json link = LinkOf(call, game);
    const bool isFirst = link.IsNull();
    if (isFirst) link = {{"since", call.server.Now()}, {"claimed", 0}};
    link.Set("app_id", id);
    SaveLink(call, game, link);
    return {{"target_app_id", id}, {"target_game_prefix", game["game_prefix"]}, {"is_first_time_link", isFirst}};
}

std::int64_t WinsSoFar(Call& call, const Json& link) {
    return 1 + (call.server.Now() - link["since"].Int()) / kMillisBetweenWins;
}

/// Only the newest wins wait; older ones lapse.
Json WaitingWins(Call& call, const Json& game) {
    Json rewards = Json::Array();
    const Json link = LinkOf(call, game);
    if (link.IsNull()) return rewards;
    const std::int64_t wins = WinsSoFar(call, link);
    const std::int64_t kept = call.server.Data("ecosystem.json")["most_waiting_wins"].Int();
    for (std::int64_t win = std::max(link["claimed"].Int(), wins - kept); win < wins; ++win) {
        for (Json reward : game["rewards"].Items()) {
            if (reward["trigger_type"] != Json("game_win")) continue;
            reward.Set("id", win * 100 + game["id"].Int());
            reward.Set("source_game_prefix", game["game_prefix"]);
            reward.Set("source_app_id", link["app_id"]);
            rewards.Add(reward);
        }
    }
    return rewards;
}

Json ListWaitingWins(Call& call) {
    Json response = Json::Object();
    Json names = Json::Object();
    for (auto& game : OtherGames(call)) {
        names.Set(game["game_prefix"].String(), game["display_name"]);
        response.Set(game["game_prefix"].String(), WaitingWins(call, game));
    }
    response.Set("prefix_to_name_mapping", names);
    return response;
}

Json ClaimWins(Call& call, const Json::List& games) {
    Json claimed = Json::Array();
    for (auto& game : games) {
        const Json rewards = WaitingWins(call, game);
        if (rewards.Size() == 0) continue;
        for (auto& reward : rewards.Items()) {
            call.players.Reward(call.player, reward["reward_package"]);
            claimed.Add(reward);
        }
        Json link = LinkOf(call, game);
        link.Set("claimed", WinsSoFar(call, link));
        SaveLink(call, game, link);
    }
    return claimed;
}

}  // namespace

void ServeEcosystem(Server& on) {
    on.Get("/api/inter_app/ecosystem/", ListOtherGames);
    on.Post("/api/inter_app/identity/link/", LinkOtherGame);
    on.Get("/api/inter_app/cross_reward/pending/", ListWaitingWins);
    on.Post("/api/inter_app/cross_reward/claim-all/", [](Call& call) { return ClaimWins(call, OtherGames(call)); });
    on.Post("/api/inter_app/cross_reward/claim/", [](Call& call) {
        return ClaimWins(call, Json::List(1, OtherGameWith(call, "game_prefix", call.Text("source_game_prefix"))));
    });
}

}  // namespace practice

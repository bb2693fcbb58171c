#include "practice/seasons/season_pass.h"

#include "practice/addresses.h"
#include "practice/finished_match.h"
#include "practice/server.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

constexpr std::int64_t kSeasonDay = 24 * 3600;
constexpr std::array kTrackNames{"free", "silver", "gold"};
constexpr int kRewardIdsPerLevel = 10;

struct RunningSeason {
    std::int64_t id = 0;
    std::int64_t start = 0, duration = 0;  // seconds
};

const Json& SeasonFile(const Server& server) { return server.Data("season.json"); }

RunningSeason SeasonNow(Server& server) {
    const std::int64_t now = server.Now() / 1000;
    const std::int64_t duration = SeasonFile(server)["days"].Int() * kSeasonDay;
    if (server.store.Get(0, "first season").IsNull())
        server.store.Set(0, "first season", now - SeasonFile(server)["days_past"].Int() * kSeasonDay);
    const std::int64_t first = server.store.Get(0, "first season").Int();
    const std::int64_t seasonsPast = std::max<std::int64_t>(0, now - first) / duration;
    return {seasonsPast + 1, first + seasonsPast * duration, duration};
}

std::string SeasonStatusKey(Server& server) { return "season " + std::to_string(SeasonNow(server).id); }

void RequireRunningSeason(Call& call) {
    if (!IsSeasonRunning(call.server) || call.Id() != SeasonNow(call.server).id)
        throw Refusal(404, "season_ended", "این فصل تمام شده است");
}

std::int64_t RequiredScore(const Server& server, std::int64_t level) {
    return level * SeasonFile(server)["score_per_level"].Int();
}

/// A level that is not special takes its rewards from the cycle. Without "items", the plan gets nothing there.
Json SeasonRewardPackage(const Server& server, std::int64_t level, std::size_t plan) {
    const Json& file = SeasonFile(server);
    const Json& special = file["special_levels"][std::to_string(level)];
    const Json& rewards = special.IsMap() ? special : file["cycle"][std::size_t(level - 1) % file["cycle"].Size()];
    const Json& listed = rewards[kTrackNames.at(plan)];
    if (!listed.IsList()) return {};
    Json items = Json::Array();
    for (const Json& item : listed.Items()) {
        const Json currency = CurrencyNamed(server, item["name"].String());
        items.Add({{"currency", currency},
                   {"amount", item.Get("amount", 1)},
                   {"image_url", currency["image_url"]},
                   {"possession_duration", item["loan"]}});
    }
    return {{"items", items}};
}

Json SeasonDocument(Call& call) {
    if (!IsSeasonRunning(call.server)) return Json::Array();
    const Json& file = SeasonFile(call.server);
    const RunningSeason season = SeasonNow(call.server);
    Json plans = Json::Array();
    for (const Json& ticket : file["tickets"].Items())
        plans.Add({{"id", ticket["id"]},
                   {"plan_type", ticket["plan_type"]},
                   {"price", ticket.Get("list_price", ticket["price"].Int())},
                   {"display_price", ticket["price"]},
                   {"shop_packages", Json::Array({ticket})}});
    return WithAddresses({{"id", season.id},
                          {"start_date", std::to_string(season.start)},
                          {"duration", season.duration},
                          {"season_pass", {{"name", file["name"]}, {"config", file["config"]}}},
                          {"plans", plans}},
                         call.server);
}

Json SeasonLevels(Call& call) {
    RequireRunningSeason(call);
    Json levels = Json::Array();
    for (std::int64_t level = 0; level <= SeasonFile(call.server)["last_level"].Int(); ++level) {
        Json rewards = Json::Array();
        for (std::size_t plan = 0; plan < kTrackNames.size(); ++plan)
            if (const Json package = SeasonRewardPackage(call.server, level, plan); package.IsMap())
                rewards.Add({{"id", (level + 1) * kRewardIdsPerLevel + plan},
                             {"subscription_type", plan},
                             {"reward_package", package}});
        levels.Add({{"id", level + 1},
                    {"level_number", level},
                    {"required_score", RequiredScore(call.server, level)},
                    {"rewards", rewards}});
    }
    return WithAddresses({{"levels", levels}}, call.server);
}

Json ClaimSeasonReward(Call& call) {
    RequireRunningSeason(call);
    const std::int64_t id = call.Id("reward");
    const std::int64_t level = id / kRewardIdsPerLevel - 1;
    const auto plan = std::size_t(id % kRewardIdsPerLevel);
    const bool exists = level >= 0 && level <= SeasonFile(call.server)["last_level"].Int() && plan < kTrackNames.size();
    const Json package = exists ? SeasonRewardPackage(call.server, level, plan) : Json();
    if (package.IsNull()) throw Refusal(404, "not_found", "چنین جایزه‌ای نیست");

    SeasonStatus status = SeasonStatus::Of(call.server, call.player);
    if (std::ranges::count(status.claimed.Items(), Json(id)))
        throw Refusal(409, "already_claimed", "این جایزه را گرفته‌ای");
    if (int(plan) > status.plan)
        throw Refusal(403, "subscription_required", "این جایزه بلیت می‌خواهد");
    if (status.score < RequiredScore(call.server, level))
        throw Refusal(403, "level_not_reached", "هنوز به این مرحله نرسیده‌ای");
    call.players.Reward(call.player, package);
    status.claimed.Add(id);
    status.Save(call.server, call.player);
    return status.Document();
}

}  // namespace

SeasonStatus SeasonStatus::Of(Server& server, std::int64_t player) {
    const Json saved = server.store.Get(player, SeasonStatusKey(server));
    if (saved.IsNull()) return {};
    return {saved["score"].Int(), int(saved["subscription_type"].Int()), saved["claimed_rewards"]};
}

void SeasonStatus::Save(Server& server, std::int64_t player) const {
    server.store.Set(player, SeasonStatusKey(server), Document());
}

bool IsSeasonRunning(const Server& server) { return SeasonFile(server).Get("running", false); }

void SeasonPass(Server& on) {
    on.Get("/api/season_pass/", SeasonDocument);
    on.Get("/api/season_pass/{id}", SeasonLevels);
    on.Get("/api/season_pass/{id}/my-status/", [](Call& call) {
        RequireRunningSeason(call);
        return SeasonStatus::Of(call.server, call.player).Document();
    });
    on.Post("/api/season_pass/{id}/reward/{reward}/claim/", ClaimSeasonReward);
    on.matchListeners.push_back([&on](const FinishedMatch& match) {
        if (!IsSeasonRunning(on)) return;
        SeasonStatus status = SeasonStatus::Of(on, match.player);
        status.score += match.seasonPassToken;
        status.Save(on, match.player);
    });
}

}  // namespace practice

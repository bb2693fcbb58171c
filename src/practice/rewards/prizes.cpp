#include "practice/rewards/prizes.h"

#include "engine/kernel/strings.h"
#include "practice/server.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

const Json& PrizeData(const Call& call, const char* feature) { return call.server.Data("prizes.json")[feature]; }
std::int64_t SecondsNow(const Call& call) { return call.server.Now() / 1000; }

/// Records that the player has taken something that is given once. False when it was taken before.
bool TakeOnce(Call& call, const std::string& key) {
    if (!call.store.Get(call.player, key).IsNull()) return false;
    call.store.Set(call.player, key, true);
    return true;
}

// The daily reward

std::string DailyKey(const Json& track) { return "daily " + track["name"].String(); }

/// The last claimed step of a track, as of today. A finished track and a broken streak begin again.
int LastStepOf(Call& call, const Json& track) {
    const Json progress = call.store.Get(call.player, DailyKey(track));
    const std::int64_t daysSince = SecondsNow(call) / kDaySeconds - progress.Get<std::int64_t>("time", 0) / kDaySeconds;
    const int step = progress.Get("step", 0);
    const bool isFinished = daysSince > 0 && step >= track["steps"].Int();
    const bool isBroken = daysSince > 1 && track["is_resettable"].Bool();
    return isFinished || isBroken ? 0 : step;
}

Json DailyPackages(const Call& call, const Json& track) {
    Json packages = Json::Array();
    for (int step = 1; step <= track["steps"].Int(); ++step) {
        const std::string day = std::to_string(step);
        if (!track["days"].Has(day)) continue;
        Json package = PackageOfAmounts(call.server, track["days"][day]);
        package.Set("name", track["name"].String() + "_" + day);
        for (auto& item : package.Set("items", package["items"]).MutableItems())  // here a picture's id is a number
            item.Set("currency", item["currency"]).Set("image", {{"id", item["currency"]["id"]}});
        packages.Add({{"id", packages.Size() + 1}, {"step", step}, {"reward_package", package}});
    }
    return packages;
}

Json DailyTracks(Call& call) {
    Json tracks = Json::Array();
    for (auto& track : PrizeData(call, "daily").Items()) {
        const std::size_t id = tracks.Size() + 1;
        tracks.Add({{"id", id},
                    {"last_step", LastStepOf(call, track)},
                    {"last_step_update_time", call.store.Get(call.player, DailyKey(track))["time"]},
                    {"daily_reward_set", {{"id", id}, {"packages", DailyPackages(call, track)}}},
                    {"daily_reward_definition",
                     {{"id", id},
                      {"name", track["name"]},
                      {"type", track["type"]},
                      {"number_of_steps", track["steps"]},
                      {"is_resettable", track["is_resettable"]}}}});
    }
    return tracks;
}

Json ClaimDailyReward(Call& call) {
    for (auto& track : PrizeData(call, "daily").Items()) {
        const auto claimed = call.store.Get(call.player, DailyKey(track)).Get<std::int64_t>("time", 0);
        if (claimed / kDaySeconds >= SecondsNow(call) / kDaySeconds)
            throw Refusal(400, "already_claimed", "جایزهٔ امروز را گرفته‌ای");
        const int step = LastStepOf(call, track) + 1;
        call.store.Set(call.player, DailyKey(track), {{"step", step}, {"time", SecondsNow(call)}});
        const Json& amounts = track["days"][std::to_string(step)];
        if (!amounts.IsNull()) call.players.Reward(call.player, PackageOfAmounts(call.server, amounts));
    }
    return DailyTracks(call);
}

// The lucky wheel

constexpr int kWheelId = 1;
constexpr const char* kNextSpinKey = "next spin";

Json WheelSlice(const Call& call, std::size_t index) {
    Json slice = PackageOfAmounts(call.server, PrizeData(call, "wheel")["slices"][index]["prize"]);
    slice.Set("id", index + 1);
    slice.Set("image", slice["items"][0]["currency"]["image"]);
    return slice;
}

Json SpinWheel(Call& call) {
    const Json& wheel = PrizeData(call, "wheel");
    if (call.Id() != kWheelId) throw Refusal(404, "not_found", "چنین گردونه‌ای نیست");
    const Json due = call.store.Get(call.player, kNextSpinKey);
    if (SecondsNow(call) < due.Or<std::int64_t>(0)) return {{"next_spin_time", due}};

    std::vector<double> weights;
    for (auto& slice : wheel["slices"].Items())
        weights.push_back(slice["weight"].Number());
    const Json won =
        WheelSlice(call, std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(call.server.random));
    const std::int64_t next = SecondsNow(call) + wheel["wait_seconds"].Int();
    call.players.Reward(call.player, won);
    call.store.Set(call.player, kNextSpinKey, next);
    return {{"reward", won}, {"next_spin_time", next}};
}

std::string PackageKey(const Json& granted) { return "reward package " + granted["id"].Text(); }

// Achievements, which are counted from the profile

/// What falls again, as the cups do, counts as it was at its highest.
std::int64_t ProgressIn(const Json& base, const Json& profile) {
    std::int64_t value = 0;
    for (auto& field : base["counts"].Items())
        value += std::max(profile.Get<std::int64_t>(field.String(), 0),
                          profile.Get<std::int64_t>("highest_" + field.String(), 0));
    return value;
}

Json AchievementLevel(const Call& call, const Json& base, std::size_t index) {
    const auto picture = [&](const std::string& state) {
        return ArtUrl(call.server, "badge_" + base["badge"].String() + "_" + state);
    };
    const Json pictures{{"disable", picture("locked")},
                        {"inprogress", picture("locked")},
                        {"compelete", picture(std::to_string(index + 1))}};
    return {{"id", base["id"].Int() * 10 + std::int64_t(index)},
            {"label", base["name"].String() + " " + PrizeData(call, "achievement_tiers")[index].String()},
            {"threshold", base["thresholds"][index]},
            {"image", pictures},
            {"achievement_base",
             {{"id", base["id"]}, {"name", base["name"]}, {"description", base["description"]}, {"image", pictures}}}};
}

struct Standing {
    Json earned = Json::Array();
    Json next = Json::Array();  // of each base, with the "value" so far
};

Standing StandingOf(const Call& call, std::int64_t player) {
    Standing standing;
    const Json profile = call.players.Profile(player);
    for (auto& base : PrizeData(call, "achievements").Items()) {
        const std::int64_t value = ProgressIn(base, profile);
        for (std::size_t index = 0; index < base["thresholds"].Size(); ++index) {
            Json level = AchievementLevel(call, base, index);
            if (value < level["threshold"].Int()) {
                level.Set("value", value);
                standing.next.Add(level);
                break;
            }
            standing.earned.Add(level);
        }
    }
    return standing;
}

}  // namespace

std::string ArtUrl(const Server& server, const std::string& picture) {
    return server.Address() + "/pictures/" + picture + ".png";
}

Json PackageOfAmounts(const Server& server, const Json& amounts) {
    Json items = Json::Array();
    for (auto& [name, amount] : amounts.Members())
        items.Add({{"name", name}, {"amount", amount}, {"currency", CurrencyNamed(server, name)}});
    return {{"items", items}};
}

void DailyRewards(Server& on) {
    on.Get("/api/daily_reward/", DailyTracks);
    on.Get("/api/daily_reward/claim/", ClaimDailyReward);
}

void LuckyWheel(Server& on) {
    on.Get("/api/lucky_wheel/", [](Call& call) {
        Json slices = Json::Array();
        while (slices.Size() < PrizeData(call, "wheel")["slices"].Size())
            slices.Add(WheelSlice(call, slices.Size()));
        return Json{{"id", kWheelId}, {"name", "wheel"}, {"sector_number", slices.Size()}, {"reward_packages", slices}};
    });
    on.Get("/api/lucky_wheel/{id}/spin/", SpinWheel);
    on.Get("/api/player/lucky_wheel/", [](Call& call) {
        const Json due = call.store.Get(call.player, kNextSpinKey);
        return due.IsNull() ? Json::Array() : Json::Array({Json{{"next_spin_time", due}}});
    });
}

void GiftCodes(Server& on) {
    on.Post("/api/player/gift-code/", [](Call& call) {
        const std::string code = engine::Upper(engine::Trimmed(call.Text("code")));
        const Json& amounts = PrizeData(call, "gift_codes")[code];
        if (amounts.IsNull()) throw Refusal(404, "gift_code_not_found", "چنین کدی نیست");
        if (!TakeOnce(call, "gift code " + code))
            throw Refusal(400, "code_already_used", "این کد را استفاده کرده‌ای");
        const Json package = PackageOfAmounts(call.server, amounts);
        call.players.Reward(call.player, package);
        return package;
    });
}

void RewardPackages(Server& on) {
    on.Get("/api/player/reward/package/", [](Call& call) {
        Json list = Json::Array();
        for (auto& granted : PrizeData(call, "packages").Items()) {
            Json package = PackageOfAmounts(call.server, granted["prize"]);
            package.Set("is_claimable", true);
            package.Set("type_display_value", granted["name"]);
            list.Add({{"id", granted["id"]},
                      {"is_claimed", !call.store.Get(call.player, PackageKey(granted)).IsNull()},
                      {"package", package}});
        }
        return list;
    });
    on.Post("/api/player/claim/reward/", [](Call& call) {
        for (auto& granted : PrizeData(call, "packages").Items()) {
            if (granted["id"] != call.body["player_reward_id"]) continue;
            if (!TakeOnce(call, PackageKey(granted)))
                throw Refusal(400, "already_claimed", "این هدیه را گرفته‌ای");
            call.players.Reward(call.player, PackageOfAmounts(call.server, granted["prize"]));
            return Json{{"updated_wallet", call.players.Wallet(call.player)}};
        }
        throw Refusal(404, "not_found", "چنین هدیه‌ای نیست");
    });
}

void Achievements(Server& on) {
    on.Get("/api/match/achievement/", [](Call& call) {
        Json levels = Json::Array();
        for (auto& base : PrizeData(call, "achievements").Items())
            for (std::size_t index = 0; index < base["thresholds"].Size(); ++index)
                levels.Add(AchievementLevel(call, base, index));
        return levels;
    });
    on.Get("/api/player/achievement/", [](Call& call) {
        const Standing standing = StandingOf(call, call.player);
        Json obtained = Json::Array();
        for (auto& level : standing.earned.Items())
            obtained.Add({{"id", level["id"]}, {"claimed", true}, {"achievement", level}});
        return Json{{"obtained achievements", obtained}, {"in progress achievements", standing.next}};
    });
    on.Get("/api/player/{id}/achievements/", [](Call& call) {
        if (!call.players.Exists(call.Id())) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
        return StandingOf(call, call.Id()).earned;
    });
}

}  // namespace practice

// A group's levels, the gifts that raise them, and the shop where it spends its gems.
#include "engine/kernel/utf8.h"
#include "practice/paging.h"
#include "practice/social/groups.h"

namespace practice::groups {
namespace {

constexpr std::size_t kPageSize = 8;
constexpr int kBannerPackage = 2;
constexpr int kAvatarAsset = 0, kStickerAsset = 1, kBannerAsset = 3;

std::string GiftsRecord(const Group& group) { return "group gifts " + std::to_string(group.id); }

Json::List GiftsOf(Server& server, const Group& group) {
    const Json gifts = server.store.Get(0, GiftsRecord(group));
    return gifts.IsNull() ? Json::List() : gifts.Items();
}

const Json& RuleWithId(Call& call, const char* list) {
    for (const Json& item : Rules(call.server)[list].Items())
        if (item["id"].Int() == call.Id()) return item;
    throw Refusal(404, "not_found", "چنین چیزی نیست");
}

/// A package, its asset and its entry in an inventory all have the same id.
Json AssetOfPackage(const Json& package) {
    return {{"id", package["id"]}, {"type", package["type"].Int() == kBannerPackage ? kBannerAsset : kAvatarAsset}};
}

std::vector<std::string> StickersOf(const Json& level) {
    std::vector<std::string> names;
    if (level.Has("stickers"))
        for (const Json& name : level["stickers"].Items())
            names.push_back(name.String());
    return names;
}

Json RewardsOfLevel(const Json& level) {
    Json items = Json::Array();
    if (level["gems"].Int() > 0) items.Add({{"amount", level["gems"]}, {"currency", {{"name", "gem"}}}});
    for (const std::string& name : StickersOf(level))
        items.Add(
            {{"amount", 1}, {"currency", {{"name", name}, {"image", {{"id", name.substr(name.find('_') + 1)}}}}}});
    return items;
}

void GainExperience(Server& server, Group& group, std::int64_t giver, int xp) {
    const std::size_t before = LevelIndex(server, group.xp);
    group.Require(giver).xp += xp;
    group.xp += xp;
    for (std::size_t level = before + 1; level <= LevelIndex(server, group.xp); ++level) {
        const Json& rewards = Rules(server)["levels"][level];
        group.gems += rewards.Get("gems", 0);
        if (rewards.Has("discount_percent")) {
            constexpr std::int64_t kHourMillis = 3'600'000;
            group.discountPercent = rewards.Get("discount_percent", 0);
            group.discountEnd = server.Now() + Rules(server).Get("discount_hours", 0) * kHourMillis;
        }
        Announce(server, group, "group_leveled_up", giver,
                 "گروه به سطح " + engine::utf8::PersianDigits(std::to_string(level)) + " رسید 🎉");
    }
}

Json Donate(Call& call) {
    const Json gift = RuleWithId(call, "gifts");
    const int price = gift.Get("amount", 0);
    Group group = LoadGroup(call.server, IdOf(call.body["group"]));
    group.Require(call.player);
    call.players.Take(call.player, "gem", price);
    group.gems += price;
    Json::List history = GiftsOf(call.server, group);
    history.insert(history.begin(), Json{{"id", history.size() + 1},
                                         {"player", call.player},
                                         {"package", gift},
                                         {"created_time", Timestamp(call.server.Now())}});
    call.store.Set(0, GiftsRecord(group), history);
    Announce(call.server, group, "group_player_donated", call.player, "هدیه به گروه: " + gift["name"].String(), gift);
    GainExperience(call.server, group, call.player, int(price * gift["xp_factor"].Number()));
    SaveGroup(call.server, group);
    return Json::Object();
}

Json ListGiftHistory(Call& call) {
    Group group = LoadGroup(call.server, call.Id());
    group.Require(call.player);
    Json::List history = GiftsOf(call.server, group);
    for (Json& entry : history)
        entry.Set("player", call.players.Card(entry["player"].Int()));
    return PageOfList(call, history, kPageSize);
}

Json RankGivers(Call& call) {
    Group group = LoadGroup(call.server, call.Id());
    group.Require(call.player);
    std::ranges::stable_sort(group.members, std::greater(), &Membership::xp);
    Json ranking = Json::Array();
    for (const Membership& member : group.members)
        ranking.Add({{"user", call.players.Card(member.id)},
                     {"role", member.role},
                     {"xp", member.xp},
                     {"nickname", member.nickname},
                     {"rank", ranking.Size() + 1}});
    return ranking;
}

Json ListPackages(Call& call) {
    Json packages = Json::Array();
    for (const Json& package : Rules(call.server)["shop"].Items()) {
        if (package["type"].Int() != call.Number("type", 0)) continue;
        const Json item{{"amount", 1}, {"asset", AssetOfPackage(package)}};
        packages.Add({{"id", package["id"]},
                      {"type", package["type"]},
                      {"image", {{"current", package["image"]}}},
                      {"price", package["price"]},
                      {"priority", package["id"]},
                      {"minimum_level", LevelDocument(call.server, std::size_t(package["level"].Int()))},
                      {"package_items", Json::Array({item})}});
    }
    return packages;
}

Json BuyPackage(Call& call) {
    const Json package = RuleWithId(call, "shop");
    Group group = LoadGroup(call.server, IdOf(call.body["group_id"]));
    group.Require(call.player, Role::Admin);
    if (std::ranges::count(group.packages, call.Id())) return InventoryOf(call.server, group);  // a repeat is free
    if (std::int64_t(LevelIndex(call.server, group.xp)) < package["level"].Int())
        throw Refusal(400, "level_too_low", "گروه هنوز به سطح لازم نرسیده است");
    if (group.gems < package["price"].Int()) throw Refusal(402, "", "گروه الماس کافی ندارد");
    group.gems -= package.Get("price", 0);
    group.packages.push_back(call.Id());
    SaveGroup(call.server, group);
    return InventoryOf(call.server, group);
}

Json ListLevels(Call& call) {
    Json::List levels;
    for (std::size_t index = 0; index < Rules(call.server)["levels"].Size(); ++index)
        levels.push_back(LevelDocument(call.server, index));
    return PageOfList(call, levels, kPageSize);
}

Json DescribeOptionLevels(Call& call) {
    Json options;
    for (const auto& [option, levelId] : Rules(call.server)["option_levels"].Members())
        options.Set(option, LevelDocument(call.server, std::size_t(levelId.Int() - 1)));
    return options;
}

}  // namespace

Json PageOfList(Call& call, const Json::List& all, std::size_t pageSize) {
    return RequestedPage(call, {all.size(), pageSize, [&](std::size_t index) { return all[index]; }});
}

std::size_t LevelIndex(const Server& server, int xp) {
    const auto isReached = [xp](const Json& level) { return level["threshold"].Int() <= xp; };
    return std::size_t(std::max<long>(1, std::ranges::count_if(Rules(server)["levels"].Items(), isReached)) - 1);
}

Json LevelDocument(const Server& server, std::size_t index) {
    if (index >= Rules(server)["levels"].Size()) return {};
    const Json& level = Rules(server)["levels"][index];
    return {{"id", index + 1},
            {"threshold", level["threshold"]},
            {"additional_member_reward", level["additional_member_reward"]},
            {"discount", level.Get("discount_percent", 0) / 100.0},
            {"reward_package", {{"items", RewardsOfLevel(level)}}}};
}

int LobbyDiscountPercent(Server& server, const Group& group) {
    return server.Now() < group.discountEnd ? group.discountPercent : 0;
}

Json InventoryOf(const Server& server, const Group& group) {
    Json owned = Json::Array();
    for (const Json& package : Rules(server)["shop"].Items())
        if (std::ranges::count(group.packages, package["id"].Int()))
            owned.Add({{"id", package["id"]}, {"amount", 1}, {"asset", AssetOfPackage(package)}});
    for (std::size_t index = 0; index <= LevelIndex(server, group.xp); ++index)
        for (const std::string& sticker : StickersOf(Rules(server)["levels"][index]))
            owned.Add({{"amount", 1}, {"asset", {{"type", kStickerAsset}, {"name", sticker}}}});
    return owned;
}

void GroupTreasuryRoutes(Server& on) {
    on.Get("/api/social/group/level/", ListLevels);
    on.Get("/api/social/group/level/configuration/", DescribeOptionLevels);
    on.Get("/api/social/group/donation/",
           [](Call& call) { return PageOfList(call, Rules(call.server)["gifts"].Items(), kPageSize); });
    on.Post("/api/social/group/donation/{id}/donate/", Donate);
    on.Get("/api/social/group/{id}/donation/history/", ListGiftHistory);
    on.Get("/api/social/group/{id}/leaderboard/", RankGivers);
    on.Get("/api/social/group/shop_package/list_with_items/", ListPackages);
    on.Post("/api/social/group/shop_package/{id}/buy/", BuyPackage);
}

}  // namespace practice::groups

/*
 * Fetches one page of the older list and turns the server's matches into rows. ReduvOdGetMatchs
 * sends the request, for a fixed path or for the link of the page before, and AfterRead completes
 * each item with the values that need more than a plain field mapping.
 */
#include "matchside/tv/older/reduv_od_get_matchs_request.h"

#include "foundation/data/data_manager.h"
#include "net/http/main_server_request.h"
#include "net/http/paged.h"

namespace matchside {
namespace {

struct RawItemMembers {
    std::optional<ReduvOdPlayer> God, Owner;
    std::optional<std::int64_t> StartTime;
    int GroupXp = 0;
    FIELDS(kSnakeCase, kLenient, God, Owner, StartTime, (GroupXp, "group.xp"))
};

/// The index of the last level whose threshold is reached.
int GroupLevelOf(int xp) {
    // With thresholds 0, 100 and 300, 150 points reach two of them, which gives index 1. The max
    // keeps the index at 0 when none is reached.
    const auto reached = std::ranges::count_if(foundation::Data<foundation::groupThresholds>(),
                                               [xp](auto& level) { return level.Get("Threshold", 0) <= xp; });
    return std::max(0, int(reached) - 1);
}

std::string FirstPagePath(reduvOdApiType type) {
    using enum reduvOdApiType;
    const bool group = type == Group_Top || type == Group_Recent;
    const bool top = type == Random_Top || type == Group_Top;
    return std::string("/api/match/tv/") + (group ? "group/" : "") + (top ? "top_games/" : "most_recent/");
}

/// Only the path of the address counts, so the token never goes to another host.
std::string RelativeLink(const std::string& address) {
    const auto scheme = address.find("://");
    // Starts behind the "://", whose own slashes would otherwise pass for the start of the path.
    const auto path = address.find('/', scheme == std::string::npos ? 0 : scheme + 3);
    return path == std::string::npos ? "/" : address.substr(path);
}

struct ReduvOdGetMatchsRequest : net::Request<net::Paged<ReduvOdItemDto>> {
    ReduvOdGetMatchsRequest(reduvOdApiType type, const std::string& page)
        : Request(GET, page.empty() ? FirstPagePath(type) : RelativeLink(page)) {}
};

}  // namespace

void ReduvOdItemDto::AfterRead(const engine::Json& from) {
    const auto raw = engine::FromJson<RawItemMembers>(from);
    const bool group = !from["group"].IsNull();
    GameType = group ? ReduvOdGameType::Group : raw.God ? ReduvOdGameType::God : ReduvOdGameType::Random;
    SpecialPlayer = group ? raw.Owner : raw.God;
    GroupLevel = GroupLevelOf(raw.GroupXp);
    // Without a usable start time the default of one minute stays.
    if (raw.StartTime) Time = MinutesSince(*raw.StartTime).value_or(Time);

    // The special player has a place of their own, so they leave the list before the cups are
    // added up and the best are chosen.
    if (SpecialPlayer) std::erase_if(Players, [&](auto& player) { return player.UserId == SpecialPlayer->UserId; });
    TotalCup = TotalCups(Players);
    std::ranges::stable_sort(Players, std::greater(), &ReduvOdPlayer::Xp);
    // The total above still counts the players cut here. The min keeps resize from filling a short
    // list with blank players.
    Players.resize(std::min(Players.size(), kTopPlayersCount));
}

engine::Task<ui::PageResult<ReduvOdItemDto>> ReduvOdGetMatchs(reduvOdApiType type, std::string page) {
    auto response = co_await ReduvOdGetMatchsRequest(type, page).Send();
    if (!response) co_return std::nullopt;
    co_return ui::ListPage<ReduvOdItemDto>{std::move(response->Results), response->Next};
}

}  // namespace matchside

#include "matchside/tv/reduv_od_mock_providers.h"

#include "engine/device/texts.h"
#include "foundation/devtools/dev_options.h"
#include "matchside/tv/reduv_od_popup_view.h"

namespace matchside {
namespace {

constexpr int kVipMatches = 6, kMixedMatches = 8, kPlayers = 10;

ReduvOdPlayer MockPlayer(int id) {
    constexpr int kAvatars = 12, kCupStep = 137, kMostCups = 2000;
    return {.UserId = id,
            .CupCount = id * kCupStep % kMostCups,
            .ProfileName = "Player " + std::to_string(id),
            .AvatarId = std::to_string(id % kAvatars + 1)};
}

ReduvOdMatch MockMatch(int number) {
    constexpr std::array kAges{0, 13, 18};
    ReduvOdMatch match{.MatchGuid = "mock-" + std::to_string(number), .SpectatorCount = number * number};
    match.MinutesAgo = number;
    match.MinimumAge = kAges[std::size_t(number) % kAges.size()];
    int id = number * (kPlayers + 1);
    for (int seat = 0; seat < kPlayers; ++seat)
        match.Players.push_back(MockPlayer(++id));
    if (number % 2 == 1) match.God = MockPlayer(++id);
    return match;
}

const devtools::DevelopmentOptionsDefinition kMockListOptions{
    "Features.ReduvOd.MockListDevOptions", {{"Spectator", "Open Live List With Mocks", [] { OpenMockLiveList(); }}}};

}  // namespace

std::vector<ReduvOdCategory> MockReduvOdCategoriesProvider::GetCategories() {
    return {{"normal", engine::Texts::Get("tv.tab.normal"), false}, {"vip", engine::Texts::Get("tv.tab.vip"), true}};
}

std::vector<ReduvOdMatch> MockReduvOdMatchesProvider::GetMatches(ReduvOdTagFilter filter) {
    const bool onlyVip = filter == ReduvOdTagFilter::Vip;
    std::vector<ReduvOdMatch> matches;
    for (int number = 0; number < (onlyVip ? kVipMatches : kMixedMatches); ++number)
        matches.emplace_back(MockMatch(number)).IsVip = onlyVip || number % 3 == 0;
    return matches;
}

/// Tabs that a snapshot holds send no request.
void OpenMockLiveList() {
    auto* popup = foundation::Popups().OpenPopup<ReduvOdPopupView>();
    if (!popup) return;
    const auto categories = MockReduvOdCategoriesProvider::GetCategories();
    auto& snapshot = ReduvOdListSnapshot::Get();
    for (auto& category : categories) {
        const auto filter = category.IsVip ? ReduvOdTagFilter::Vip : ReduvOdTagFilter::All;
        snapshot.Tabs[category.Key] = {.Matches = MockReduvOdMatchesProvider::GetMatches(filter)};
    }
    popup->BuildTabs(categories, snapshot);
    snapshot.Clear();
}

}  // namespace matchside

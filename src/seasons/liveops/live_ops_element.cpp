/*
 * Fills in what the field lists of the event records can't express. AfterRead completes an element
 * from the JSON it came from: it takes the first match type, copies that type's entry cost, and
 * reads the page and introduction records out of the same object. Winners come by a separate path,
 * from an event's results, and are ranked here by their cups.
 */
#include "seasons/liveops/live_ops_element.h"

using namespace engine;
using account::LeaderboardRowData;

namespace seasons {

MatchTypeData LiveOpsExtractors::ExtractMatchTypeData(const Json& type) {
    // A null entry gives `absent`, but an object without "amount" gives 0. So a null
    // "god_entry_cost" becomes -1, and an empty object there becomes 0.
    const auto amountOf = [&](const char* key, int absent) {
        return type[key].IsNull() ? absent : int(type[key].Get("amount", 0.0));
    };
    MatchTypeData data{.id = type.Get("id", 0),
                       .uuid = type.Get("uuid", ""),
                       .name = type.Get("name", ""),
                       .maxPlayer = type.Get("max_player", 0),
                       .minPlayer = type.Get("min_player", 0),
                       .minXp = type.Get("min_xp", 0),
                       .maxCoin = type.Get("max_coin", 0),
                       .maxCup = type.Get("max_cup", 0),
                       .entryCost = amountOf("entry_cost", 0),
                       .godModeEntryCost = amountOf("entry_cost", 0),
                       .godEntryCost = amountOf("god_entry_cost", -1),
                       .godMinimumCup = amountOf("god_minimum_cup", -1),
                       .sharedRatio = int(type.Get("shared_ratio", 0.0)),
                       .config = type["json_config"]};
    record::ReadItem(type["winner_package"], data.winnerPackage, true);
    record::ReadItem(type["loser_package"], data.loserPackage, true);
    return data;
}

void LiveOpsElement::AfterRead(const Json& from) {
    // This has to come before the next line, which takes element 0 of the list.
    if (from["match_type"].Items().empty()) throw JsonError("an event needs a match type");
    matchTypeData = LiveOpsExtractors::ExtractMatchTypeData(from["match_type"][0]);
    entryCost = matchTypeData.entryCost;
    mainPageData = FromJson<LiveOpsMainPageData>(from);
    introData = FromJson<LiveOpsIntroData>(from);
    const auto state = LiveOpsState(from.Get("state", 0));
    // A number that is neither Upcoming nor Finished counts as Active, so 7 does too. Without
    // "state" the default 0 makes the event Upcoming.
    liveOpsState = state == LiveOpsState::Upcoming || state == LiveOpsState::Finished ? state : LiveOpsState::Active;
}

std::vector<LeaderboardRowData> LiveOpsExtractors::ExtractLiveOpsWinners(const Json& results) {
    std::vector<LeaderboardRowData> winners;
    // Only the last result in the list is read. Without any result the winners stay empty.
    if (results.IsList() && results.Size() > 0) record::ReadItem(results.Items().back()["winners"], winners, true);
    // Equal scores keep the order they were received in and still get ranks of their own: cups of
    // 30, 50 and 50 are ranked 50, 50, 30 as 1, 2, 3.
    std::ranges::stable_sort(winners, std::greater(), &LeaderboardRowData::cupAmount);
    int rank = 0;
    for (auto& winner : winners)
        winner.rank = ++rank;
    return winners;
}

}  // namespace seasons

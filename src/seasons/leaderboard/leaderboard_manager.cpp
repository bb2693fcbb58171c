/*
 * Fetches the list of boards and the single boards from the server and turns their JSON into rows,
 * prizes, a banner and the player's own row. Raw response texts are cached, and ReadLeaderboard
 * parses cached and fresh ones alike; the start-up's request for the list and the total board do
 * not look into the cache. The manager remembers the keys of running boards and expires their
 * copies when the main menu has loaded or it is time to look again.
 */
#include "seasons/leaderboard/leaderboard_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/background.h"
#include "foundation/util/utility.h"
#include "net/http/main_server_request.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;
using namespace foundation;

namespace seasons {
namespace {

constexpr const char* kTypesCacheKey = "leaderboardTypesCache";
constexpr TimeSpan kTypesCacheTime = std::chrono::minutes(30);
constexpr TimeSpan kBoardCacheTime = std::chrono::hours(1);

struct GetLeaderboardTypesRequest : net::Request<std::vector<LeaderboardType>> {
    GetLeaderboardTypesRequest() : Request(GET, "/api/leaderboard/") {}
};

struct GetSpecificLeaderBoardDataRequest : net::Request<std::string> {
    GetSpecificLeaderBoardDataRequest(const LeaderboardType& type, LeaderboardPeriod period)
        : Request(GET, PathOf(type, period)) {}

    static std::string PathOf(const LeaderboardType& type, LeaderboardPeriod period) {
        // The period is tested before the name, so the past period of the all-time board is also
        // asked for by its id and not at the total path.
        if (period == LeaderboardPeriod::Last) return Path("/api/leaderboard/{}/history/", type.id);
        if (type.name == LeaderboardTypeName::Alltime) return "/api/leaderboard/total/";
        return Path("/api/leaderboard/{}/", type.id);
    }
};

struct GetTotalLeaderBoardRequest : net::Request<std::string> {
    GetTotalLeaderBoardRequest() : Request(GET, "/api/leaderboard/total/") {}
};

/// The prize for a range of ranks, both ends included.
struct LeaderboardReward {
    struct Item {
        int Amount = 0;
        FIELDS(kSnakeCase, Amount)
    };
    int FromRank = 0, ToRank = 0;
    std::vector<Item> Items;
    FIELDS(kSnakeCase, FromRank, ToRank, (Items, "package.items"))
};

/// All of a board but its rows. A rank or score of "-" is no number, and so keeps its first value.
struct BoardFrame {
    int PlayerRank = LeaderboardRowData::kNoRank;
    std::optional<int> PlayerScore;
    std::vector<LeaderboardReward> LeaderboardRewards;
    LeaderBoardBannerData Banner;
    FIELDS(kSnakeCase, kLenient, PlayerRank, PlayerScore, LeaderboardRewards, (Banner, "leaderboard.banner"))

    int RewardOf(int rank) const {
        // Only the first item of a prize counts, and of overlapping ranges the last one wins. With
        // 100 for ranks 1 to 3 and 40 for ranks 4 to 10, rank 4 gets 40 and rank 11 gets 0.
        int amount = 0;
        for (auto& reward : LeaderboardRewards)
            if (rank >= reward.FromRank && rank <= reward.ToRank && !reward.Items.empty())
                amount = reward.Items[0].Amount;
        return amount;
    }
};

FeatureLevelCacheScheduler& BoardCache() { return ServiceLocator::Find<FeatureLevelCacheScheduler>(); }

/// An event's board is named by its position, so the id tells it from the event that stood there before.
std::string CacheKeyOf(const LeaderboardType& type, LeaderboardPeriod period) {
    const std::string prefix = period == LeaderboardPeriod::Last ? "leaderboard_History_" : "leaderboard_";
    return fmt::format("{}{}_{}_DatasCache", prefix, EnumName(type.name), type.id);
}

/// No copy outlasts its period.
TimeSpan CacheTimeOf(const LeaderboardType& type, TimeSpan longest) {
    // With 10 minutes left and a longest time of an hour, the copy lives 10 minutes. Once the
    // reset date has passed, the full hour applies.
    const TimeSpan left = type.resetDate - Utility::GetDateTimeUtc();
    return left > TimeSpan::zero() ? std::min(left, longest) : longest;
}

}  // namespace

void LeaderboardType::AfterRead(const Json& from) {
    using enum LeaderboardTypeName;
    static const std::map<std::string, LeaderboardTypeName> kNames{{"Weekly Leaderboard", Weekly},
                                                                   {"Total Leaderboard", Alltime},
                                                                   {"Monthly Leaderboard", Monthly},
                                                                   {"Daily Leaderboard", Daily}};
    const auto known = kNames.find(from["leaderboard_type"].Get("name", ""));
    // A name that is not in the map gives None. Below, a start plus a duration of 86400 seconds
    // puts the reset one day later.
    name = known == kNames.end() ? None : known->second;
    resetTimeSpan = std::chrono::seconds(from["leaderboard_type"].Get<std::uint32_t>("duration", 0));
    resetDate = Utility::GetDateTime(from.Get<std::uint32_t>("start_datetime", 0)) + resetTimeSpan;
}

std::string LeaderboardType::GetName() const {
    if (name == LeaderboardTypeName::Alltime) return "boards.Totally";
    // Depends on the order of the enumerators: those before None have a text of their own, such as
    // boards.Weekly, while None and the event boards after it share one.
    return name < LeaderboardTypeName::None ? "boards." + std::string(EnumName(name)) : "boards.Ranking";
}

Task<Board> ReadLeaderboard(std::string response, LeaderboardPeriod period) {
    constexpr std::size_t kRowsPerFrame = 500;
    // Parsed in the background, and shared so that the background can also free it below. A text
    // that cannot be parsed becomes an empty Json, which has no list of players and so gives null.
    const std::shared_ptr<Json> json = co_await Background::Run(
        [text = std::move(response)] { return std::make_shared<Json>(Json::TryParse(text).value_or(Json())); });
    if (!(*json)["top_players"].IsList()) co_return nullptr;

    const auto frame = FromJson<BoardFrame>(*json);
    auto board = std::make_shared<LeaderboardResponse>();
    auto& own = board->thisPlayerLeaderboardSingleRowData;
    constexpr int kUnknownScore = 10000;
    const bool isOver = period == LeaderboardPeriod::Last;  // such a response may lack the own score
    // Without a readable own score, a finished period shows 0 and a running one 10000.
    own = LeaderboardRowData::Own(frame.PlayerRank, frame.PlayerScore.value_or(isOver ? 0 : kUnknownScore));
    board->leaderBoardBannerData = frame.Banner;
    const Json::List& players = (*json)["top_players"].Items();
    for (std::size_t i = 0; i < players.size(); ++i) {
        // Gives way at indices 500, 1000 and so on, so 1200 rows are spread over three frames.
        if (i > 0 && i % kRowsPerFrame == 0) co_await NextFrame();
        LeaderboardRowData row;
        if (!record::ReadItem(players[i], row, true)) continue;
        if (row.rank <= int(players.size())) row.rewardAmount = frame.RewardOf(row.rank);
        // The own row is matched by rank; if no listed row has that rank, it keeps the prize it
        // had.
        if (row.rank == own.rank) own.rewardAmount = row.rewardAmount;
        if (row.rank == own.rank && isOver) own.cupAmount = row.cupAmount;
        board->leaderboardRowDatas.push_back(std::move(row));
    }
    if (players.size() > kRowsPerFrame) {
        // The reference players points into this Json and must not be used from here on.
        Background::Run([json] { *json = Json(); }).Forget();  // freeing it takes as long as a frame
        co_await NextFrame();
    }
    co_return board;
}

LeaderboardManager::LeaderboardManager() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, &LeaderboardManager::ForgetRunningBoards);
    Listen<LookAgain>(this, &LeaderboardManager::ForgetRunningBoards);  // a match may have been paid meanwhile
}

void LeaderboardManager::ForgetRunningBoards() {
    // The set is emptied first and fills again as boards are fetched. A negative lifetime puts the
    // end of each copy into the past, so the next fetch goes to the server.
    for (auto& key : std::exchange(runningBoardKeys_, {}))
        BoardCache().ScheduleCacheWithATimespan(-kBoardCacheTime, key, "");
}

Task<std::optional<std::vector<LeaderboardType>>> LeaderboardManager::GetLeaderboardTypesFromServer(Source source) {
    std::optional<ui::Loading> loading;
    if (source == Source::CacheOrServer) {
        const auto copy =
            Json::TryParse(BoardCache().ShouldUseCachedDataAndIfYesIncludeDataInResponse(kTypesCacheKey).value_or(""));
        std::vector<LeaderboardType> types;
        if (copy && record::ReadItem(*copy, types, true) && !types.empty()) co_return types;
        loading.emplace(Texts::Get("busy.board"));
    }
    auto response = co_await GetLeaderboardTypesRequest().Send();
    if (!response) co_return std::nullopt;
    // Shrinks to the nearest end among the boards: with ends in 3 days and in 20 minutes it goes
    // from 30 minutes to 20, so that an old list does not hide a new period.
    TimeSpan cacheTime = kTypesCacheTime;
    for (auto& type : *response) {
        cacheTime = CacheTimeOf(type, cacheTime);
        // Also covers boards that were not opened in this session, whose copies may be left from
        // an earlier one.
        runningBoardKeys_.insert(CacheKeyOf(type, LeaderboardPeriod::This));
    }
    BoardCache().ScheduleCacheWithATimespan(cacheTime, kTypesCacheKey, response.text);
    co_return response.data;
}

Task<Board> LeaderboardManager::GetLeaderboardRowDataFromServer(LeaderboardType type, LeaderboardPeriod period,
                                                                net::WhoWaits who) {
    const std::string key = CacheKeyOf(type, period);
    if (period == LeaderboardPeriod::This) runningBoardKeys_.insert(key);
    if (auto copy = BoardCache().ShouldUseCachedDataAndIfYesIncludeDataInResponse(key)) {
        const Board board = co_await ReadLeaderboard(std::move(*copy), period);
        if (board && !board->leaderboardRowDatas.empty()) co_return board;
    }
    std::optional<ui::Loading> loading;
    if (who == net::WhoWaits::Player) loading.emplace(Texts::Get("busy.board"));
    auto response = co_await GetSpecificLeaderBoardDataRequest(type, period).Send();
    if (!response) co_return nullptr;
    auto reading = ReadLeaderboard(*response, period);
    // Reading can take several frames, so it is tied to the account and does not go on after the
    // account has ended.
    reading.StopWith(AccountLifetime());
    const Board board = co_await reading;
    // Stored only once it has been read as a board, so a malformed answer does not replace the
    // older entry.
    if (board) BoardCache().ScheduleCacheWithATimespan(CacheTimeOf(type, kBoardCacheTime), key, *response);
    co_return board;
}

Task<Board> LeaderboardManager::GetTotalLeaderBoard() {
    constexpr int kRankWithoutAPlace = 10000;
    auto response = co_await GetTotalLeaderBoardRequest().Send();
    if (!response) co_return nullptr;
    const Board read = co_await ReadLeaderboard(*response, LeaderboardPeriod::This);
    if (!read) co_return nullptr;
    auto board = std::make_shared<LeaderboardResponse>(*read);
    for (auto& row : board->leaderboardRowDatas)
        row.rewardAmount = 0;
    auto& own = board->thisPlayerLeaderboardSingleRowData;
    own.rewardAmount = 0;
    if (own.rank == LeaderboardRowData::kNoRank) own.rank = kRankWithoutAPlace;
    co_return board;
}

}  // namespace seasons

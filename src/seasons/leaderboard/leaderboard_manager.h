#pragma once
#include <set>

#include "account/ranking/leaderboard_single_row_controller.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"
#include "net/http/send_once.h"

namespace seasons {

using account::LeaderboardRowData;

enum class LeaderboardTypeName {
    Weekly,
    Monthly,
    Alltime,
    Daily,
    None,
    LiveOps1,
    LiveOps2,
    LiveOps3,
    LiveOps4,
    LiveOps5
};
enum class LeaderboardPeriod { This, Last };

/// One board.
struct LeaderboardType {
    int id = 0;
    LeaderboardTypeName name = LeaderboardTypeName::None;
    int size = 0;
    std::string sortingKey;
    foundation::DateTime resetDate;  // when the period ends
    foundation::TimeSpan resetTimeSpan{};
    FIELDS(kLenient, id, (size, "leaderboard_type.top_players_count"), (sortingKey, "leaderboard_type.sorting_key"))
    void AfterRead(const engine::Json& from);

    /// The key of the text on its tab.
    std::string GetName() const;
};

/// A sponsor's banner above the rows.
struct LeaderBoardBannerData {
    bool bannerIsActive = false;
    std::string bannerUrl, bannerImageUrl;
    std::string bannerPopupButtonText, bannerPopupTitleText, bannerPopupDescText, bannerPopupImageUrl;
    FIELDS(kLenient, (bannerIsActive, "is_active"), (bannerUrl, "banner_url"), (bannerImageUrl, "banner_image_url"),
           (bannerPopupTitleText, "config.title"), (bannerPopupButtonText, "config.button_text"),
           (bannerPopupDescText, "config.info"), (bannerPopupImageUrl, "config.banner_popup_image_url"))
    bool operator==(const LeaderBoardBannerData&) const = default;
};

struct LeaderboardResponse {
    std::vector<LeaderboardRowData> leaderboardRowDatas;
    LeaderboardRowData thisPlayerLeaderboardSingleRowData;
    LeaderBoardBannerData leaderBoardBannerData;
    bool operator==(const LeaderboardResponse&) const = default;
};
/// Null after a failure.
using Board = std::shared_ptr<const LeaderboardResponse>;

/// Reads a board's response, spread over frames so that thousands of rows hold none up.
engine::Task<Board> ReadLeaderboard(std::string response, LeaderboardPeriod period);

/// Fetches the list of boards and the boards, and caches them on the device.
class LeaderboardManager final : public engine::Object, public foundation::Service {
public:
    enum class Source { CacheOrServer, Startup };

    LeaderboardManager();
    /// The start-up always asks the server, and shows no loading overlay.
    engine::Task<std::optional<std::vector<LeaderboardType>>> GetLeaderboardTypesFromServer(Source source);
    engine::Task<Board> GetLeaderboardRowDataFromServer(LeaderboardType type, LeaderboardPeriod period,
                                                        net::WhoWaits who = net::WhoWaits::Player);
    /// The all-time board past the cache, and without prizes. A player who has no place is ranked 10,000th.
    engine::Task<Board> GetTotalLeaderBoard();

private:
    void ForgetRunningBoards();

    std::set<std::string> runningBoardKeys_;  // of the cache entries that the player's next match makes stale
};

}  // namespace seasons

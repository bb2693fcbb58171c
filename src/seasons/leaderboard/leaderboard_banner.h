#pragma once
#include "seasons/leaderboard/leaderboard_manager.h"

namespace seasons {

/// A sponsor's picture above a board's rows. A tap opens its popup.
class LeaderboardBanner final : public engine::Component {
public:
    static const engine::TypeOf<LeaderboardBanner> type;
    /// An inactive banner is hidden.
    void Setup(const LeaderBoardBannerData& data);
    void OpenBannerPopup();

private:
    LeaderBoardBannerData data_;
};

}  // namespace seasons

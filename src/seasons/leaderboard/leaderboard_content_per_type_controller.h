#pragma once
#include "engine/view/toggle.h"
#include "foundation/application/keep_current.h"
#include "seasons/leaderboard/leaderboard_banner.h"
#include "ui/lists/leaderboard_list_view.h"
#include "ui/lists/list_view.h"

namespace seasons {

/// The panel of one board, regular or of an event: its rows, the own row, the time left, the periods and the banner.
/// What it shows stays current.
class LeaderboardContentPerTypeController final : public engine::Component {
public:
    static const engine::TypeOf<LeaderboardContentPerTypeController> type;

    /// Loads and shows the running period.
    void Setup(const LeaderboardType& leaderboardType);
    /// Rows without an own one, such as an event's winners. `load` gives null after a failure.
    using LoadBoard = engine::Callback<engine::Task<Board>(net::WhoWaits)>;
    void SetupRows(LoadBoard load);
    /// For a page that stays active while another one is shown.
    void SetShown(bool isShown) { question_->SetShown(isShown); }

    void OnCreate() override;

private:
    void ShowPeriod(LeaderboardPeriod period);
    void Reload();
    void GiveOwnRowsRoomToList();
    engine::Task<> Load(engine::Lifetime& request);
    engine::Task<bool> Refresh();
    void Show(const Board& board);
    void InstantiateLeaderboardRows(Board board, ui::LeaderboardListView::Arrival arrival);
    void EditInfoBarPerType();
    void HandleBanner(const LeaderBoardBannerData& data);
    engine::Task<> UpdateLeaderboardTimer(engine::Lifetime& request);

    engine::Ref<ui::ListView> list;
    std::string leaderboardRow;
    engine::Ref<account::LeaderboardSingleRowController> thisPlayerLeaderboardSingleRow;
    engine::Ref<engine::Label> timerText;
    engine::Ref<engine::Node> timerIcon;  // shown while time runs
    std::string timerFormat;              // the key of a text with places for days, hours and minutes
    // Optional.
    engine::Ref<engine::Toggle> thisHistory, lastHistory;
    engine::Ref<LeaderboardBanner> banner;

    std::optional<LeaderboardType> leaderboardType_;
    LeaderboardPeriod period_ = LeaderboardPeriod::This;
    LoadBoard load_;
    Board shown_;
    engine::Lifetime request_{this};
    engine::Ref<foundation::CurrentQuestion> question_;
};

// An event's page has the same panel, with rows of its own (`Event_Row`).
using LeaderboardGeneralController = LeaderboardContentPerTypeController;
using LiveOpsLeaderboardContentPerTypeController = LeaderboardContentPerTypeController;
using LiveOpsLeaderboardSingleRowController = account::LeaderboardSingleRowController;

/// Writes a text on both faces of a `Tab`.
void SetTabText(engine::Toggle& tab, const std::string& key);

}  // namespace seasons

/*
 * Loads one board and keeps its panel up to date. Setup and SetupRows differ in the load_ they
 * store, and both end in Reload, which clears the panel and starts a load and, for a regular
 * board, the timer. Both tasks run under request_, so the next Reload ends them. Refresh asks
 * load_ again in the background and redraws only on a change. shown_ holds the board on screen and
 * is null until a load succeeds.
 */
#include "seasons/leaderboard/leaderboard_content_per_type_controller.h"

#include "seasons/leaderboard/time_left.h"
#include "ui/popups/error_event_presentation_handler.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;
using namespace foundation;

namespace seasons {

using BoardPanel = LeaderboardContentPerTypeController;
// The optional members may be null, and the code checks thisHistory and banner before use;
// lastHistory is expected wherever thisHistory is set.
const TypeOf<LeaderboardContentPerTypeController> LeaderboardContentPerTypeController::type{
    "Features.LayerThree.Leaderboard.LeaderboardContentPerTypeController",
    {Field("list", &BoardPanel::list), Field("leaderboardRow", &BoardPanel::leaderboardRow),
     Field("thisPlayerLeaderboardSingleRow", &BoardPanel::thisPlayerLeaderboardSingleRow),
     Field("timerText", &BoardPanel::timerText), Field("timerIcon", &BoardPanel::timerIcon),
     Field("timerFormat", &BoardPanel::timerFormat), Optional("thisHistory", &BoardPanel::thisHistory),
     Optional("lastHistory", &BoardPanel::lastHistory), Optional("banner", &BoardPanel::banner)}};

void SetTabText(Toggle& tab, const std::string& key) {
    // Each state of the tab has a label of its own, so both need the text.
    for (const char* face : {"On/Text", "Off/Text"})
        tab.GetNode().At(face).Find<Label>()->SetKey(key);
}

void LeaderboardContentPerTypeController::OnCreate() {
    list->retryClicked.Add(this, &LeaderboardContentPerTypeController::Reload);
    question_ = &KeepCurrent(*this, {this, &LeaderboardContentPerTypeController::Refresh});
    if (!thisHistory) return;
    for (auto [tab, period] :
         {std::pair{thisHistory, LeaderboardPeriod::This}, {lastHistory, LeaderboardPeriod::Last}}) {
        ui::TabSelectionMotion::Follow(*tab);
        tab->changed.Add(this, [this, period](bool on) {
            // The tab that is turned off reports a change too, hence `on`. The period check avoids
            // loading again what is already chosen.
            if (on && period != period_) ShowPeriod(period);
        });
    }
}

void LeaderboardContentPerTypeController::Setup(const LeaderboardType& leaderboardType) {
    leaderboardType_ = leaderboardType;
    // Sets period_ before EditInfoBarPerType turns the first tab on, so that tab's handler finds
    // the period unchanged and doesn't load twice.
    ShowPeriod(LeaderboardPeriod::This);
    EditInfoBarPerType();
}

void LeaderboardContentPerTypeController::EditInfoBarPerType() {
    if (!thisHistory) return;
    using enum LeaderboardTypeName;
    const LeaderboardTypeName name = leaderboardType_->name;
    // Daily gives "boards.ThisDay" and "boards.LastDay"; any type but Daily and Monthly reads as a
    // week.
    const std::string unit = name == Daily ? "Day" : name == Monthly ? "Month" : "Week";
    SetTabText(*thisHistory, "boards.This" + unit);
    SetTabText(*lastHistory, "boards.Last" + unit);
    thisHistory->Set(true);
}

void LeaderboardContentPerTypeController::ShowPeriod(LeaderboardPeriod period) {
    period_ = period;
    // Reads the type and the period when it is called, so a refresh asks for the period chosen at
    // that time.
    const auto load = [this](net::WhoWaits who) {
        return ServiceLocator::Find<LeaderboardManager>().GetLeaderboardRowDataFromServer(*leaderboardType_, period_,
                                                                                          who);
    };
    load_ = {this, load};
    Reload();
}

void LeaderboardContentPerTypeController::SetupRows(LoadBoard load) {
    // Without a type, Reload shows neither the timer nor the own row.
    leaderboardType_.reset();
    load_ = std::move(load);
    Reload();
}

void LeaderboardContentPerTypeController::Reload() {
    // Has to come before the new tasks, as it ends the timer loop and the load of the previous
    // request.
    request_.End();
    shown_ = nullptr;
    HandleBanner({});
    list->ScrollToTop();
    // A null board gives no rows and hides the own row, so nothing of the former period stays in
    // view.
    InstantiateLeaderboardRows(nullptr, ui::LeaderboardListView::Arrival::OneByOne);
    list->SetState(ui::ListState::Loading);
    timerText->GetNode().Parent()->SetActive(leaderboardType_.has_value());
    if (leaderboardType_)
        UpdateLeaderboardTimer(request_).Forget();
    else
        GiveOwnRowsRoomToList();
    Load(request_).Forget();
}

void LeaderboardContentPerTypeController::GiveOwnRowsRoomToList() {
    Rect& rect = list->GetNode().rect;
    // Only the lower edge moves, to zero; the other three keep their offsets.
    rect.SetOffsets({rect.OffsetMin().x, 0}, rect.OffsetMax());
}

Task<> LeaderboardContentPerTypeController::Load(Lifetime&) {
    const Board board = co_await load_(net::WhoWaits::Player);
    if (!board) {
        list->SetState(ui::ListState::Failed);
        // Rows from SetupRows show the failure in the list alone.
        if (leaderboardType_) Raise(ui::CouldntGetDataFromServerEvent(), this);
        co_return;
    }
    Show(board);
}

/// Nothing to do while the rows are loaded for the first time. After a failure the list tries again by itself.
Task<bool> LeaderboardContentPerTypeController::Refresh() {
    const bool isLoaded = list->State() == ui::ListState::Rows || list->State() == ui::ListState::Empty;
    // True means that nothing is left to do, while false reports a failed try.
    if (!shown_ || !isLoaded) co_return true;
    // load_ doesn't run under request_ here, so the mark tells whether Reload has run since. While
    // it is alive, shown_ still holds a board.
    const LifeMark request = request_.Life();
    const Board board = co_await load_(net::WhoWaits::Nobody);
    if (!request.Alive()) co_return true;  // the player has chosen another period meanwhile
    if (board && *board != *shown_) Show(board);
    co_return board != nullptr;
}

void LeaderboardContentPerTypeController::Show(const Board& board) {
    using enum ui::LeaderboardListView::Arrival;
    const Board before = std::exchange(shown_, board);
    const bool hadRows = before && !before->leaderboardRowDatas.empty();
    const bool hasRows = !board->leaderboardRowDatas.empty();
    list->SetState(hasRows ? ui::ListState::Rows : ui::ListState::Empty);
    // `before` is null on the first load, and hadRows keeps it from being read then.
    const bool isBannerNew = !hadRows || before->leaderBoardBannerData != board->leaderBoardBannerData;
    if (period_ == LeaderboardPeriod::This && hasRows && isBannerNew) HandleBanner(board->leaderBoardBannerData);
    // Rows arrive one by one at first, but a refresh changes them in place.
    InstantiateLeaderboardRows(board, hadRows ? InPlace : OneByOne);
}

void LeaderboardContentPerTypeController::InstantiateLeaderboardRows(Board board,
                                                                     ui::LeaderboardListView::Arrival arrival) {
    using Row = account::LeaderboardSingleRowController;
    const bool hasOwnRow = board && leaderboardType_;
    auto& rows = ui::LeaderboardListView::For(list->Content());
    rows.SetPinnedRow(thisPlayerLeaderboardSingleRow->GetNode());
    thisPlayerLeaderboardSingleRow->GetNode().SetActive(hasOwnRow);
    if (hasOwnRow) thisPlayerLeaderboardSingleRow->Setup(board->thisPlayerLeaderboardSingleRowData);
    // -1 stands for no pinned row.
    const int pinned =
        hasOwnRow ? rows.FindLocalPlayerIndex(board->leaderboardRowDatas, &LeaderboardRowData::userId) : -1;
    // Captures the board itself, as shown_ may be replaced while the rows are in use.
    const auto bind = [board](Row& row, int index) { row.Setup(board->leaderboardRowDatas[std::size_t(index)]); };
    rows.SetRows<Row>(leaderboardRow, board ? int(board->leaderboardRowDatas.size()) : 0, {this, bind}, pinned,
                      arrival);
}

void LeaderboardContentPerTypeController::HandleBanner(const LeaderBoardBannerData& data) {
    if (!banner) return;
    banner->Setup(data);
    ui::LeaderboardListView::For(list->Content()).SetHeader(banner->GetNode());
}

Task<> LeaderboardContentPerTypeController::UpdateLeaderboardTimer(Lifetime&) {
    constexpr int kLongestCountdownDays = 50;
    // Decided once per Reload, and only for panels with tabs. A reset 51 days away shows the title
    // without tabs or a clock; at 50 days it counts down.
    const bool isEndless = thisHistory && (leaderboardType_->name == LeaderboardTypeName::Alltime ||
                                           TimeLeft::Until(leaderboardType_->resetDate).days > kLongestCountdownDays);
    if (thisHistory) thisHistory->GetNode().Parent()->SetActive(!isEndless);
    const bool isOver = period_ == LeaderboardPeriod::Last;
    timerIcon->SetActive(!isEndless && !isOver);
    if (isEndless) co_return timerText->SetKey("boards.GlobalLeaderboardTitle");
    if (isOver) co_return timerText->SetKey("boards.ended");
    // Has no end of its own and runs until request_ ends.
    while (true) {
        timerText->SetKey(timerFormat, TimeLeft::Until(leaderboardType_->resetDate).Texts());
        co_await RealSeconds(1);
    }
}

}  // namespace seasons

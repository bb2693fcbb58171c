/*
 * Checks a list that builds nodes just for the rows in view and reuses them while it scrolls. The
 * player's own row is a separate node outside the content: the list moves it, leaves its slot
 * unbound and places it by the scroll position. The fixture fills the list through a callback that
 * records each index it binds, so the tests can tell how much work a scroll caused.
 */
#include "ui/lists/leaderboard_list_view.h"

#include "account/lookup/show_profile_requested.h"
#include "account/ranking/leaderboard_single_row_controller.h"
#include "test/support/account_test.h"
#include "ui/lists/list_view.h"

using namespace engine;
using account::LeaderboardRowData;
using RankingRow = account::LeaderboardSingleRowController;

namespace {

// The own row must be placed and pinned before the first Fill, since its position at that time is
// the home to which the list returns it.
class RankingList : public test::AccountTest {
protected:
    RankingList() {
        SignIn(7);
        view = Templates::Build("ListView", *screen).Find<ui::ListView>();
        own = Templates::Build("Leaderboard_Own_Row", *screen).Find<RankingRow>();
        own->GetNode().rect.position = {0, kHome};
        own->Setup(LeaderboardRowData::Own(21, 12));
        list = &ui::LeaderboardListView::For(view->Content());
        list->SetPinnedRow(own->GetNode());
    }
    // A pinned index outside the list, such as -1 or the count itself, means that the own row has
    // no slot in it.
    void Fill(int count, int pinned) {
        const auto bind = [this](RankingRow& row, int index) {
            bound.push_back(index);
            row.Setup({.userId = 1000 + index,
                       .rank = index + 1,
                       .rewardAmount = 1500,
                       .avatarId = "2",
                       .profileName = "نفر " + std::to_string(index)});
        };
        list->SetRows<RankingRow>("Leaderboard_Row", count, {list.Get(), bind}, pinned);
        Settle();
    }
    void ScrollToRow(int index) {
        view->Content().rect.position.y = index * kPitch;
        Settle();
    }

    // The pitch of 138 is the row height 124 plus a gap of 14. There is no gap after the last row,
    // so 5000 rows measure 5000 * 138 - 14.
    static constexpr double kHome = -480, kPitch = 138, kViewTop = 400, kRowHeight = 124;
    Ref<ui::ListView> view;
    Ref<RankingRow> own;
    Ref<ui::LeaderboardListView> list;
    std::vector<int> bound;
};

// The jump to row 3000 must bind the rows at the target and none of those passed over, hence the
// limit of 16 bindings for two screens of at most 9 rows.
TEST_F(RankingList, ThousandsOfRowsNeedAHandfulOfNodes) {
    Fill(5000, -1);
    Picture("ranking_list");
    EXPECT_DOUBLE_EQ(view->Content().rect.Size().y, 5000 * kPitch - 14);
    ScrollToRow(3000);
    EXPECT_TRUE(Shows("نفر 3002"));
    EXPECT_LE(view->Content().FindAll<RankingRow>().size(), 9u);
    EXPECT_LE(bound.size(), 16u);
    Fill(0, 0);
    EXPECT_TRUE(view->Content().FindAll<RankingRow>(false).empty());
}

// Row 20 is below the view at first, so the own row rests at home. With row 18 at the top it lies
// two pitches lower, at 400 - 276 = 124. At row 60 its slot has passed the top and it stops at
// 400. Its index is never bound, or the player would appear twice.
TEST_F(RankingList, TheOwnRowRestsAtHomeRidesInItsSlotAndStopsAtTheTop) {
    Fill(100, 20);
    const auto top = [&] { return own->GetNode().rect.position.y + kRowHeight / 2; };
    EXPECT_NEAR(own->GetNode().rect.position.y, kHome, 0.1);
    ScrollToRow(18);
    EXPECT_NEAR(top(), kViewTop - 2 * kPitch, 0.1);
    EXPECT_EQ(std::ranges::count(bound, 20), 0);
    ScrollToRow(60);
    EXPECT_NEAR(top(), kViewTop, 0.1);
    Fill(100, 100);
    EXPECT_NEAR(own->GetNode().rect.position.y, kHome, 0.1);
}

TEST_F(RankingList, NewerDataChangesTheRowsInPlace) {
    Fill(100, 2);
    const auto rows = view->Content().FindAll<RankingRow>();
    const auto rename = [](RankingRow& row, int index) { row.Setup({.profileName = "تازه " + std::to_string(index)}); };
    // The list shrinks from 100 rows to 3 and the own slot moves from 2 to 1. The names and the
    // full opacity are checked before any frame runs, because an arrival in place must not fade
    // in.
    list->SetRows<RankingRow>("Leaderboard_Row", 3, {list.Get(), rename}, 1, ui::LeaderboardListView::Arrival::InPlace);
    EXPECT_TRUE(Shows("تازه 0"));
    EXPECT_EQ(rows.front()->GetNode().Find<CanvasGroup>()->alpha, 1);
    Settle();
    EXPECT_TRUE(Shows("تازه 2")) << "where the own row was";
    EXPECT_FALSE(Shows("تازه 1")) << "where the own row is now";
    EXPECT_FALSE(Shows("نفر"));
}

// The second tap on the same row is swallowed, and the own row asks for no profile. The fixture
// signs in as player 7, who is found at index 1 of the short list.
TEST_F(RankingList, ADoubleTapAsksForOneProfile) {
    std::vector<int> asked;
    foundation::Listen<account::ShowProfileRequested>(
        list.Get(), [&](const account::ShowProfileRequested& request) { asked.push_back(request.userId); });
    Fill(1, -1);
    Tap("Leaderboard_Row");
    Tap("Leaderboard_Row");
    Tap("Leaderboard_Own_Row");
    EXPECT_EQ(asked, std::vector{1000});
    const std::vector<LeaderboardRowData> rows{{.userId = 3}, {.userId = 7}};
    EXPECT_EQ(ui::LeaderboardListView::FindLocalPlayerIndex(rows, &LeaderboardRowData::userId), 1);
}

}  // namespace

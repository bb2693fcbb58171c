/*
 * Tests two helpers for long lists. BaseView hands rows over in portions across frames and runs
 * delayed callbacks while it is active; Rows collects what it gets. ListItemsAppearAnimator fades
 * and scales rows in as they come into view, which AppearTest watches through the alpha of each
 * row. Time moves by the loop alone, so the spans in the tests decide which stage of the motion
 * they see.
 */
#include "engine/view/layout.h"
#include "test/support/screen_test.h"
#include "ui/lists/base_view.h"
#include "ui/lists/list_appear_animation.h"

using namespace engine;
using namespace ui;

namespace {

struct Rows final : BaseView {
    std::vector<int> list{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, seen;
    void Take(const int& item) { seen.push_back(item); }
};

struct BaseViewTest : test::GameTest {
    Rows& view = Add<Rows>();
    std::string Batches(bool ascending) {
        std::string batches;
        view.LazyLoadList<int>(view.list, {&view, &Rows::Take}, 4, ascending);
        // Each turn takes the rows of one frame and empties seen, so the loop ends at the first
        // frame that brings no rows.
        while (!view.seen.empty()) {
            for (int row : std::exchange(view.seen, {}))
                batches += std::to_string(row);
            batches += ' ';
            loop.Frame();
        }
        return batches;
    }
};

TEST_F(BaseViewTest, HandsLongListsOverInPortions) {
    // A portion ends after an index divisible by 4, in both directions. Upwards that leaves 0
    // alone at the start; downwards 9 and 8 come first and the rest in fours.
    EXPECT_EQ(Batches(true), "0 1234 5678 9 ");
    EXPECT_EQ(Batches(false), "98 7654 3210 ");
}

TEST_F(BaseViewTest, FollowsAListThatChangesMeanwhile) {
    const struct {
        bool ascending;
        std::size_t newSize;
        std::vector<int> handedOver;
    } cases[] = {
        {true, 0, {0}}, {false, 0, {9, 8}}, {false, 2, {9, 8, 1, 0}}, {true, 11, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0}}};
    for (const auto& each : cases) {
        auto list = std::make_shared<std::vector<int>>(view.list);
        view.LazyLoadList<int>(list, {&view, &Rows::Take}, 4, each.ascending);
        // The first portion has been handed over by now, so the new size affects just the later
        // ones. Shrunk to 2 on the way down, the list goes on with 1 and 0; grown to 11, it ends
        // with the added element, which is 0.
        list->resize(each.newSize);
        // Gives up the test's share, so the loading has to keep the list alive itself.
        list.reset();
        loop.Run(0.2);
        EXPECT_EQ(std::exchange(view.seen, {}), each.handedOver);
    }
}

TEST_F(BaseViewTest, WaitsWhileItIsOn) {
    std::string calls;
    auto note = [&](char what) { return Callback<void()>(&view, [&calls, what] { calls += what; }); };
    bool ready = false;
    // Zero frames means at once, within the call.
    view.WaitFrame(note('0'), 0);
    EXPECT_EQ(calls, "0");
    view.Wait(1, note('s'));
    view.WaitFrame(note('f'), 2);
    view.WaitUntill({&view, [&] { return ready; }}, note('u'));
    loop.Run(0.5);
    EXPECT_EQ(calls, "0f");
    ready = true;
    loop.Run(0.6);
    EXPECT_EQ(calls, "0fus");
    view.Wait(1, note('x'));
    // Switching the node off ends its waits, so "x" is not called even after its second has
    // passed.
    view.GetNode().SetActive(false);
    loop.Run(2);
    EXPECT_EQ(calls, "0fus");
}

/// Rows of 100 in a window that shows ten of them.
struct AppearTest : test::ScreenTest {
    AppearTest() {
        Node& list = Templates::Build("Scroll_List", *screen);
        list.rect.SetSize({900, 1000});
        content = &list.At("Content");
        // Without spacing, rows of 100 fill the window of 1000 exactly, so rows 0 to 9 are in
        // view.
        content->Find<VerticalGroup>()->spacing = 0;
        for (int i = 0; i < 40; ++i)
            AddRow();
        list.Add<ListItemsAppearAnimator>();
        loop.Frame();
    }
    Node& AddRow() {
        Node& row = content->AddChild("row");
        row.rect.SetSize({900, 100});
        return row;
    }
    // AddRow puts no CanvasGroup on a row, so this relies on the animator having added one.
    double Alpha(int row) { return content->Child(std::size_t(row)).Find<CanvasGroup>()->alpha; }
    Ref<Node> content;
};

TEST_F(AppearTest, RowsFollowOneAnotherWhenTheListOpens) {
    EXPECT_EQ(Alpha(0), 0);
    EXPECT_TRUE(RunUntil([&] { return Alpha(0) > 0; }));
    loop.Run(0.2);
    EXPECT_GT(Alpha(0), Alpha(3));
    // Each row starts 0.03 s after the one above it, and row 9 thus after 9 * 0.03 s. Only about
    // 0.2 s have passed since the first row began.
    EXPECT_EQ(Alpha(9), 0) << "the tenth waits 0.27 s";
    loop.Run(0.4);
    EXPECT_EQ(Alpha(9), 1);
    EXPECT_EQ(content->Child(9).rect.scale, (Vec2{1, 1}));
    EXPECT_EQ(Alpha(20), 0) << "out of view";
}

TEST_F(AppearTest, RowsThatScrollInAppearAtOnceEachTime) {
    Settle(1);
    auto* view = content->FindAbove<ScrollView>();
    for (int row : {39, 0}) {
        // False scrolls to the bottom, where row 39 is, and true to the top. Row 0 was already
        // shown in full when the list opened, so it proves that rows fade in anew.
        view->SetVertical(row == 0);
        loop.Run(0.1);
        EXPECT_GT(Alpha(row), 0);
        EXPECT_LT(Alpha(row), 1);
        loop.Frame(0.5);
        EXPECT_LT(Alpha(row), 1) << "a long frame doesn't skip the motion";
        Settle(0.5);
        EXPECT_EQ(Alpha(row), 1);
    }
}

TEST_F(AppearTest, LeavesRowsWholeWhenItEnds) {
    Node& own = AddRow();
    // A row that brings its own CanvasGroup keeps its alpha. It is moved to the front to be in
    // view, where the animator would otherwise raise it to 1.
    own.Add<CanvasGroup>().alpha = 0.4;  // its owner's business
    own.MakeFirst();
    Settle(1);
    EXPECT_EQ(own.Find<CanvasGroup>()->alpha, 0.4);
    Node& gone = content->Child(30);
    // Row 30 is out of view and still transparent. Once it leaves the list, the animator has one
    // frame to give it back whole.
    gone.MoveTo(*screen);
    loop.Frame();
    EXPECT_EQ(gone.Find<CanvasGroup>()->alpha, 1);
    // Switching the animator off restores the rows at once, without another frame, even those that
    // were never in view.
    content->FindAbove<ListItemsAppearAnimator>()->SetEnabled(false);
    EXPECT_EQ(Alpha(25), 1);
    EXPECT_EQ(content->Child(25).rect.scale, (Vec2{1, 1}));
}

}  // namespace

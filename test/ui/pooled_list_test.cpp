/*
 * Checks scrolling lists that build row nodes just for the part in view, first the window
 * arithmetic, then the pooled rows, then lists that fetch their items page by page. The fixtures
 * build on each other: one sets up a view whose rows show their item as text, the next adds a
 * pooled list, another a paged list whose answers the test gives by hand. Since the items are
 * mostly the numbers from 0 up, a row's text is also its index, and positions can be computed from
 * it. The popup tests keep the appear animation that the other fixtures remove, and the last ones
 * cover the triggers that ask for a further page at an edge.
 */
#include "ui/lists/pooled_list.h"
#include "ui/lists/list_appear_animation.h"

#include <numeric>

#include "engine/view/button.h"
#include "foundation/application/look_again.h"
#include "net/http/main_server_request.h"
#include "net/http/paged.h"
#include "test/support/screen_test.h"
#include "ui/lists/load_objects_scroll_view.h"
#include "ui/lists/paged_list.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using namespace ui;

namespace {

// One row and the gap below it: row n begins n * 142 below the first, and n rows are n * 142 - 14
// high because no gap follows the last.
constexpr double kRowStep = 128 + 14;  // the template Row in a Scroll_List

// Counts up from first: Numbers(2, 1) is {1, 2}.
std::vector<int> Numbers(int count, int first = 0) {
    std::vector<int> numbers(static_cast<std::size_t>(count));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

// Row i begins at 50 + 100 * i. For 1050 to 1549 the edges fall into rows 10 and 14, and two more
// on each side give 8 to 16. One unit further out at both ends they fall into 9 and 15, which
// gives 7 to 17.
TEST(RowGeometry, WindowIsTheVisibleRowsAndTwoMoreOnEachSide) {
    const RowGeometry rows{.count = 100, .start = 50, .rowHeight = 90, .spacing = 10};
    const struct {
        double top, bottom;
        RowWindow window;
    } cases[] = {{0, 500, {0, 6}},        {1050, 1549, {8, 16}}, {1049, 1550, {7, 17}},
                 {9550, 10050, {93, 99}}, {-900, -400, {0, 0}},  {1e12, 2e12, {99, 99}}};
    // Views wholly before or behind the rows are clamped to the first or last one. A top of 1e12
    // gives a row index larger than a 32-bit int holds, so the clamp has to come before any
    // conversion to one.
    for (const auto& each : cases)
        EXPECT_EQ(rows.WindowFor(each.top, each.bottom), each.window) << each.top;
    EXPECT_EQ(rows.SpacerHeight(0), 0);
    // Three rows and the two gaps between them: 3 * 90 + 2 * 10. The gap after them isn't
    // included, and zero rows give 0, not -10.
    EXPECT_EQ(rows.SpacerHeight(3), 290);
}

struct ListTest : test::ScreenTest {
    using List = PooledList<Node, int>;

    ListTest() { scroll.GetNode().Find<ListItemsAppearAnimator>()->Destroy(); }  // the rows are measured as they lie

    // Declared before scroll, which is initialised from it; swapping the two would read view too
    // early.
    ListView& view = Templates::Build<ListView>(*screen);
    ScrollView& scroll = *view.scroll;
    // Holds the items in the order they were bound, repeats included, so a test can tell a row
    // that was bound again from one that was left alone.
    std::vector<int> bound;
    std::vector<int> clicked;

    List::Options Options() {
        const auto bind = [this](Node& row, int item, int, Lifetime& use) {
            bound.push_back(item);
            row.At("Name").Find<Label>()->SetText(std::to_string(item));
            // Tied to this use of the row, not to the node. Otherwise a reused row would also run
            // the action of the item it showed before.
            row.At("Button").Find<Button>()->clicked.Add(&use, [this, item] { clicked.push_back(item); });
        };
        return {.rowTemplate = "Row", .bind = {&view, bind}};
    }
    // Reads the item back from the label, so it works just for rows that a bind has filled with a
    // number; std::stoi throws on anything else.
    static int ItemOf(Node& row) { return std::stoi(row.At("Name").Find<Label>()->Text()); }
    // 1 is the top of the list and 0 its end. The frame lets the list move its window before the
    // test looks.
    void ScrollTo(double position) {
        scroll.SetVertical(position);
        loop.Frame();
    }
};

struct PooledListTest : ListTest {
    Own<List> list;

    // May be called again within a test: the new list is made on the same content while the former
    // still exists, and then takes its place.
    void Create(List::Options options) { list = MakePooledList<Node, int>(view.Content(), std::move(options)); }
    std::vector<int> Built() {
        std::vector<int> items;
        for (Node* row : list->BuiltRowsTopToBottom())
            items.push_back(ItemOf(*row));
        return items;
    }
    /// Every row lies where it would if all were built, and the rows cover the viewport.
    void ExpectRowsInPlace(double start = 0) {
        // World y grows upwards, so a row's distance from the top is top minus its own. The item
        // serves as the index, which requires items that count up from 0, and at least one row has
        // to be built.
        const double top = view.Content().rect.WorldBounds().Top();
        const auto rows = list->BuiltRowsTopToBottom();
        for (Node* row : rows)
            EXPECT_NEAR(top - row->rect.WorldBounds().Top(), start + ItemOf(*row) * kRowStep, 0.01);
        const Area viewport = scroll.GetNode().rect.WorldBounds();
        // Nothing may be uncovered above: either the list begins here or the first built row
        // reaches the upper edge of the viewport. The next check does the same for the lower edge.
        EXPECT_TRUE(ItemOf(*rows.front()) == 0 || rows.front()->rect.WorldBounds().Top() >= viewport.Top());
        EXPECT_LE(rows.back()->rect.WorldBounds().y, viewport.y + 0.01);
    }
};

// The second tap comes 0.8 s after the first but just 0.2 s after item 1 moved under the finger,
// and is ignored. Another 0.5 s later the same spot works again.
TEST_F(PooledListTest, SecondTapOfADoubleTapMissesTheRowThatMovedUp) {
    Create(Options());
    list->Show(Numbers(3));
    loop.Frame();
    const Node& button = list->BuiltRowsTopToBottom().front()->At("Button");
    // Taken before the tap, because the button that lies at this point later belongs to another
    // item.
    const Vec2 finger = LocalToScreen(button, button.rect.Local().Center());
    Pointer::Tap(button);
    Settle(0.6);  // until the server has answered
    list->Show(Numbers(2, 1));
    Settle(0.2);
    Pointer::Tap(finger);
    EXPECT_EQ(clicked, (std::vector{0}));

    Settle(0.5);
    Pointer::Tap(finger);
    EXPECT_EQ(clicked, (std::vector{0, 1}));
}

TEST_F(PooledListTest, FiveThousandRowsTakeAScreenfulOfNodes) {
    Create(Options());
    list->Show(Numbers(5000));
    EXPECT_EQ(Built(), Numbers(8));
    // Mixes short steps, long jumps and both ends, so the window is moved by a few rows as well as
    // replaced altogether. It ends at 0, where item 4999 has to be the last row.
    for (double position : {0.999, 0.5, 0.5001, 0.0, 1.0, 0.0}) {
        ScrollTo(position);
        ExpectRowsInPlace();
        EXPECT_NEAR(scroll.Vertical(), position, 1e-9);
    }
    EXPECT_EQ(Built().back(), 4999);
    EXPECT_DOUBLE_EQ(view.Content().rect.Size().y, 5000 * kRowStep - 14);
    // Counts the child nodes, not just the rows in use, so rows left behind by the jumps would
    // show up here.
    EXPECT_LE(view.Content().Children().size(), 15u);
}

// The header and the gap below it push row 0 down to 914. With item 190 scrolled to the top, the
// two extra rows above it make 188 the first one built.
TEST_F(PooledListTest, HeadersStayAboveTheRowsAndAreCounted) {
    view.Content().AddChild("Header").rect.SetHeight(900);
    Create(Options());
    list->Show(Numbers(200));
    ScrollTo(0.5);
    ExpectRowsInPlace(900 + 14);
    list->ScrollTo(190);
    ExpectRowsInPlace(900 + 14);
    EXPECT_EQ(Built().front(), 188);
}

// Windowing starts at 50 items: 49 are all built, of 50 just 8. A reversed column, a horizontal
// scroll or virtualize = false turns it off, while control_height makes no difference. The content
// is equally high either way.
TEST_F(PooledListTest, OnlyALongListInAPlainColumnIsWindowed) {
    VerticalGroup& column = *view.Content().Find<VerticalGroup>();
    const struct {
        int count;
        bool virtualize, reverse, horizontal, controlsHeight;
        std::size_t built;
    } cases[] = {{49, true, false, false, true, 49},  {50, true, false, false, true, 8},
                 {50, false, false, false, true, 50}, {50, true, true, false, true, 50},
                 {50, true, false, true, true, 50},   {50, true, false, false, false, 8}};
    for (const auto& each : cases) {
        // Column and scroll view are shared by the cases, so each case sets all three switches
        // anew before it creates its list.
        column.reverse = each.reverse;
        column.control_height = each.controlsHeight;
        scroll.horizontal = each.horizontal;
        auto options = Options();
        options.virtualize = each.virtualize;
        Create(options);
        list->Show(Numbers(each.count));
        loop.Frame();
        EXPECT_EQ(Built().size(), each.built);
        EXPECT_DOUBLE_EQ(view.Content().rect.Size().y, each.count * kRowStep - 14);
        // An empty list has height 0, where the formula above would give -14.
        list->Show({});
        EXPECT_FALSE(list->IsDrawn());
        EXPECT_EQ(view.Content().rect.Size().y, 0);
    }
}

// The last row first showed 499 and now shows 1499. A single entry in clicked proves that the
// earlier handler is gone.
TEST_F(PooledListTest, ATapOnAReusedRowRunsOnlyItsPresentAction) {
    Create(Options());
    list->Show(Numbers(500));
    ScrollTo(0);
    list->Show(Numbers(500, 1000));
    list->BuiltRowsTopToBottom().back()->At("Button").Find<Button>()->Click();
    EXPECT_EQ(clicked, std::vector{1499});
}

// With a snapshot, a row is bound again when its string differs from the one before, so {1, 7, 3}
// after {1, 2, 3} binds just 7. While the view is inactive nothing is bound; once it is active
// again all three rows are, even the two that didn't change.
TEST_F(PooledListTest, SnapshotsDecideWhichRowsAreBoundAgain) {
    auto options = Options();
    options.snapshot = [](int item) { return std::to_string(item); };
    Create(options);
    list->Show({1, 2, 3});
    bound.clear();
    list->Show({1, 7, 3});
    Settle();
    EXPECT_EQ(std::exchange(bound, {}), std::vector{7});

    view.GetNode().SetActive(false);
    list->Show({1, 7, 4});
    EXPECT_TRUE(bound.empty());
    view.GetNode().SetActive(true);
    loop.Frame();
    EXPECT_EQ(bound, (std::vector{1, 7, 4}));
}

TEST_F(PooledListTest, RowsThatAreDestroyedOrNotReusableAreReplaced) {
    auto options = Options();
    // Asked about a row that still shows its old item, so the text tells which one to refuse.
    options.hooks.canReuse = [](Node& row) { return ItemOf(row) != 2; };
    Create(options);
    list->Show({1, 2, 3});
    const auto before = list->BuiltRowsTopToBottom();
    // A Ref turns false when its node is destroyed, which the plain pointers in before can't show.
    // Hence both are taken before the list changes.
    const Ref<Node> kept = before[0];
    const Ref<Node> refused = before[1];
    before[2]->Destroy();
    loop.Frame();
    list->Show({4, 5, 6});
    loop.Frame();
    EXPECT_EQ(Built(), (std::vector{4, 5, 6}));
    EXPECT_TRUE(kept);
    EXPECT_FALSE(refused);
}

// An exception from bind leaves Show, yet the list can be used afterwards. When binding item 2
// calls Show({8}), the outer Show must give way, or rows 3 and 4 would end up beside the newer
// items.
TEST_F(PooledListTest, SurvivesABindThatThrowsOrReplacesTheItems) {
    auto options = Options();
    // The lambda copies the old bind before the assignment replaces it, so the call inside reaches
    // the original and not itself.
    options.bind = {&view, [this, bind = options.bind](Node& row, int item, int index, Lifetime& use) {
                        if (item == 13) throw std::runtime_error("unlucky");
                        bind(row, item, index, use);
                        if (item == 2) list->Show({8});
                    }};
    Create(options);
    EXPECT_THROW(list->Show({13}), std::runtime_error);
    list->Show({1, 2, 3, 4});
    loop.Frame();
    EXPECT_EQ(Built(), std::vector{8});
}

TEST_F(PooledListTest, EndsWithItsContentAndReleasesItsRows) {
    int released = 0;
    auto options = Options();
    // Owned by the screen and not by the view, since it has to be called while the view is being
    // destroyed.
    options.hooks.release = {screen.Get(), [&](Node&) { ++released; }};
    Create(options);
    list->Show({1, 2, 3});
    view.GetNode().Destroy();
    loop.Frame();
    EXPECT_EQ(released, 3);
    // With its content gone the list takes new items without drawing or failing.
    list->Show({4});
    EXPECT_FALSE(list->IsDrawn());
}

// The hint needs both the Rows state and a short list. The last case brings it back after it was
// hidden, so hiding must not be final.
TEST_F(PooledListTest, OnlyAShortOneHasAHintBelowItsRows) {
    Node& hint = Templates::Build("Short_List_Hint", view.GetNode());
    hint.At("Hint/Text").Find<Label>()->SetText("بیشتر پیدا کن");
    Create(Options());
    const struct {
        int count;
        ListState state;
        bool hasHint;
    } cases[] = {{2, ListState::Rows, true},
                 {50, ListState::Rows, false},
                 {0, ListState::Empty, false},
                 {0, ListState::Loading, false},
                 {1, ListState::Rows, true}};
    for (const auto& each : cases) {
        list->Show(Numbers(each.count));
        // Set by hand, as there is no paged list here to drive the view's state.
        view.SetState(each.state);
        Settle();
        EXPECT_EQ(Shows("بیشتر پیدا کن"), each.hasHint) << each.count;
    }
}

// Returning a row twice releases it once, and the next Get hands out the same node with its scale
// back at 1. One row and 69 more make 70 created; after GiveAll 64 stay as children and 6 are
// destroyed. A disposed pool throws instead of building rows.
TEST_F(PooledListTest, AViewPoolKeepsAtMost64IdleRows) {
    int created = 0;
    int released = 0;
    Node& parent = screen->AddChild("Rows");
    const RowHooks<Panel> hooks{.onCreate = {&view, [&](Panel&) { ++created; }},
                                .release = {&view, [&](Panel&) { ++released; }}};
    auto pool = Make<ViewPool<Panel>>(parent, "Row", hooks);
    Panel& row = pool->Get();
    row.GetNode().rect.scale = {3, 3};
    pool->Return(row);
    pool->Return(row);
    EXPECT_EQ(released, 1);
    EXPECT_EQ(&pool->Get(), &row);
    EXPECT_EQ(row.GetNode().rect.scale.x, 1);

    for (int i = 1; i < 70; ++i)
        pool->Get();
    pool->GiveAll();
    loop.Frame();
    EXPECT_EQ(created, 70);
    EXPECT_EQ(parent.Children().size(), 64u);
    pool->Dispose();
    loop.Frame();
    EXPECT_TRUE(parent.Children().empty());
    EXPECT_THROW(pool->Get(), std::logic_error);
}

struct PagedListTest : ListTest {
    std::vector<std::string> keys;
    // One completion per request, in order. The last belongs to the newest request, and a test can
    // answer an older one by its index.
    std::vector<Completion<PageResult<int>>> responses;
    // Built by a member initialiser, which works because view and scroll belong to the base class
    // and exist by then.
    Own<PagedList<Node, int>> list = MakePagedList<Node, int>(view, Loader(), Options());

    PagedList<Node, int>::Loader Loader() {
        return {&view, [this](std::string key) {
                    keys.push_back(key);
                    return responses.emplace_back().Result();
                }};
    }
    // Answers the newest request. An empty next key means that no page follows.
    void Respond(std::vector<int> items, std::string next = "") {
        responses.back().Set(ListPage<int>{std::move(items), std::move(next)});
        Settle();
    }
    // A result without a value stands for a request that failed.
    void Fail() {
        responses.back().Set(std::nullopt);
        Settle();
    }
    using Keys = std::vector<std::string>;
};

TEST_F(PagedListTest, ShowsLoadingFailedAndEmpty) {
    list->Reload();
    EXPECT_EQ(view.State(), ListState::Loading);
    Picture("list_loading");
    Fail();
    EXPECT_TRUE(Shows("فهرست دریافت نشد"));
    Picture("list_failed");
    Tap("Retry");
    EXPECT_FALSE(Has("Retry"));
    Respond({}, "2");  // nothing in it is known, but the next page may have something
    Respond({}, "");
    EXPECT_TRUE(Shows("اینجا هنوز خبری نیست"));
    Picture("list_empty");
    // The first key is from Reload, the second from the tap on Retry. The list asked for "2" by
    // itself, since an empty page with a next key doesn't yet make the list empty.
    EXPECT_EQ(keys, (Keys{"", "", "2"}));
}

// Three rows leave room, so page 2 is requested without scrolling; with 60 rows page 3 waits until
// the end is near. After a failure scrolling there doesn't ask again, a tap on RetryMore does.
TEST_F(PagedListTest, LoadsAheadOnePageAtATimeAndRetriesOnATap) {
    list->Reload();
    Respond(Numbers(3), "2");  // doesn't fill the view
    Respond(Numbers(57, 3), "3");
    EXPECT_EQ(keys, (Keys{"", "2"}));
    ScrollTo(0.05);
    ScrollTo(0);
    EXPECT_EQ(view.State(), ListState::LoadingMore);
    Fail();
    ScrollTo(0.5);
    ScrollTo(0);
    Picture("list_failed_more");
    EXPECT_EQ(keys, (Keys{"", "2", "3"}));
    Tap("RetryMore");
    Respond(Numbers(20, 60));
    ScrollTo(0);
    EXPECT_EQ(keys, (Keys{"", "2", "3", "3"}));
    EXPECT_EQ(list->Items(), Numbers(80));
    EXPECT_EQ(view.State(), ListState::Rows);
}

// The requests are "" and "2", then one "" for each reload. The answers to numbers 1 and 2 come
// after the newest and must neither change the items nor ask for the next key they carry.
TEST_F(PagedListTest, ResponsesFromBeforeAReloadAreDropped) {
    list->Reload();
    Respond({1}, "2");
    list->Reload();
    list->Reload();
    Respond({7});
    responses[1].Set(ListPage<int>{{2}, "3"});
    responses[2].Set(ListPage<int>{{1}, "2"});
    Settle();
    EXPECT_EQ(list->Items(), std::vector{7});
    EXPECT_EQ(keys.size(), 4u);
}

// A refresh collects its pages aside and swaps them in together once it has as many items as were
// shown. That is why it stops after page 2 though a key "3" follows.
TEST_F(PagedListTest, ARefreshKeepsThePlaceAndWhatWasRemovedMeanwhile) {
    list->Reload();
    Respond(Numbers(60), "2");
    ScrollTo(0);
    Respond(Numbers(60, 60), "3");
    ScrollTo(0.3);
    const double place = scroll.Vertical();
    list->Refresh();
    Respond(Numbers(60), "2");
    // An edit during a refresh makes it start over at "", because a page fetched before the edit
    // could bring the removed item back. Item 7 returns at the end just because the newer answer
    // contains it.
    list->Edit([](std::vector<int>& items) { std::erase(items, 7); });
    Respond(Numbers(60), "2");
    EXPECT_EQ(list->Items().size(), 119u) << "until all have arrived";
    Respond(Numbers(60, 60), "3");
    EXPECT_EQ(list->Items(), Numbers(120));
    EXPECT_NEAR(scroll.Vertical(), place, 0.02);
    EXPECT_EQ(keys, (Keys{"", "2", "", "2", "", "2"}));
}

// Asking again from an empty list shows neither loading nor failure: the state stays Empty until
// rows arrive.
TEST_F(PagedListTest, AnEmptyListStaysOnTheScreenWhileItIsAskedAgain) {
    list->Reload();
    Respond({});
    loop.Run(10);
    foundation::Raise(foundation::LookAgain());
    Settle();
    EXPECT_EQ(keys.size(), 2u);
    EXPECT_EQ(view.State(), ListState::Empty);
    Fail();
    EXPECT_EQ(view.State(), ListState::Empty);
    loop.Run(10);
    foundation::Raise(foundation::LookAgain());
    Settle();
    Respond({1});
    EXPECT_EQ(view.State(), ListState::Rows);
}

// The rows come from Show here, without any request. A failed refresh leaves them alone, while an
// edit that removes the last item switches the view to Empty.
TEST_F(PagedListTest, ARefreshThatFailsKeepsTheRows) {
    list->Show({1, 2});
    list->Refresh();
    Fail();
    EXPECT_EQ(list->Items(), (std::vector{1, 2}));
    EXPECT_EQ(view.State(), ListState::Rows);
    list->Edit([](std::vector<int>& items) { items.clear(); });
    EXPECT_EQ(view.State(), ListState::Empty);
}

/// A screen as src/ui/README.md shows it, whose rows also pop in.
struct Popup_Numbers final : BasePopup {
    static const TypeOf<Popup_Numbers> type;
    // Filled through the field registered in type, not by code here. OnCreate dereferences it, so
    // it has to be set before that runs.
    Ref<ListView> numbers;
    Own<PagedList<Node, int>> list;

    void OnCreate() override {
        BasePopup::OnCreate();
        list = MakePagedList<Node, int>(*numbers, {this, &Popup_Numbers::LoadPage},
                                        {.rowTemplate = "Row", .bind = {this, &Popup_Numbers::BindRow}});
        list->Reload();
    }
    // Serves four pages of 30 items: "" is page 1 with 0 to 29 and next key "2", page 4 has 90 to
    // 119 and an empty key that ends the list.
    Task<PageResult<int>> LoadPage(std::string key) {
        co_await Seconds(0.2);
        const int page = PageNumber(key);
        co_return ListPage<int>{Numbers(30, (page - 1) * 30), page < 4 ? std::to_string(page + 1) : ""};
    }
    void BindRow(Node& row, int item, int, Lifetime&) { row.At("Name").Find<Label>()->SetText(std::to_string(item)); }
};
const TypeOf<Popup_Numbers> Popup_Numbers::type{"Test.Popup_Numbers",
                                                {Base<BasePopup>(), Field("numbers", &Popup_Numbers::numbers)}};

struct ListInAPopup : test::ScreenTest {};

TEST_F(ListInAPopup, WhoseRowsCameWhileItWasHiddenShowsThemOnlyAsTheyAppear) {
    ListView& view = Templates::Build<ListView>(*screen);
    view.GetNode().SetActive(false);
    const auto list = MakePooledList<Node, int>(
        view.Content(), {.rowTemplate = "Row", .bind = {&view, [](Node&, int, int, Lifetime&) {}}});
    list->Show(Numbers(5));
    loop.Frame();
    view.GetNode().SetActive(true);
    double opacity = 0;
    // Opacity may stay or rise from frame to frame. Rows shown in full for one frame before they
    // fade in would give 1 and then less, and fail here.
    for (int frame = 0; frame < 60; ++frame) {
        loop.Frame();
        const auto* group = list->BuiltRowsTopToBottom().at(0)->Find<CanvasGroup>();
        // Stores the new value and returns the old one. A row without a CanvasGroup counts as
        // fully opaque.
        const double before = std::exchange(opacity, group ? group->alpha : 1);
        EXPECT_GE(opacity, before) << frame;
    }
    EXPECT_EQ(opacity, 1);
}

TEST_F(ListInAPopup, IsFlungThroughAllItsPagesWithEveryVisibleRowShown) {
    const auto source =
        Template::Parse(R"({"name": "Popup", "template": "Popup_Frame", "Popup_Numbers": {}, "children": [
        {"name": "Panel", "children": [{"name": "Body", "children": [{"name": "Numbers", "template": "ListView",
          "children": [{"name": "Scroll", "ListItemsAppearAnimator": {}}]}]}]}]})");
    auto& popup = *source.Build(*screen).Find<Popup_Numbers>();
    loop.Run(1.5);
    // One page fills the view, so the second isn't fetched before the first fling.
    EXPECT_EQ(popup.list->Items().size(), 30u);
    // Each fling drags the finger 5 * 45 = 225 upwards and lets go at the point of the last move.
    // The second that follows leaves time for the 0.2 s a page takes.
    for (int fling = 0; fling < 12; ++fling) {
        Pointer::Down({270, 340});
        for (int step = 1; step <= 5; ++step) {
            Pointer::Move({270, 340 + step * 45.0});
            loop.Frame();
        }
        Pointer::Up({270, 565});
        loop.Run(1);
    }
    loop.Run(1);
    Picture("list_in_popup");
    EXPECT_EQ(popup.list->Items(), Numbers(120));
    EXPECT_TRUE(Shows("119"));
    const Area viewport = popup.numbers->GetNode().rect.WorldBounds();
    for (Node* row : popup.list->Rows().BuiltRowsTopToBottom()) {
        // Rows built beyond the edges aren't held to this; just those in view must have finished
        // popping in.
        if (!row->rect.WorldBounds().Overlaps(viewport)) continue;
        EXPECT_NEAR(row->rect.scale.x, 1, 1e-6);
        EXPECT_EQ(row->Find<CanvasGroup>()->alpha, 1);
    }
}

// The view takes the height of its rows, clamped to 200 and 900, and 500 while it has none. Three
// rows with their gaps fall between the bounds, one row lies below the lower one.
TEST_F(ListInAPopup, IsAsHighAsItsRowsBetweenTwoBounds) {
    const auto source =
        Template::Parse(R"({"name": "Popup", "template": "Popup_Frame", "Popup_Numbers": {}, "children": [
        {"name": "Panel", "children": [{"name": "Body", "children": [{"name": "Numbers", "template": "ListView",
          "ContentHeight": {"least": 200, "greatest": 900, "withoutRows": 500}}]}]}]})");
    auto& popup = *source.Build(*screen).Find<Popup_Numbers>();
    const auto height = [&] {
        // The frame lets the layout follow the latest change before it is measured.
        loop.Frame();
        return popup.numbers->GetNode().rect.Size().y;
    };
    EXPECT_EQ(height(), 500) << "while it loads";
    Settle(1);
    EXPECT_EQ(height(), 900) << "thirty rows scroll";
    popup.list->Show({1, 2, 3});
    const double row = popup.list->Rows().BuiltRowsTopToBottom().front()->rect.Size().y;
    EXPECT_GT(height(), 3 * row);
    EXPECT_LT(height(), 4 * row);
    popup.list->Show({1});
    EXPECT_EQ(height(), 200);
}

// The key is taken from the page parameter of the reply's Next. An empty string has two meanings:
// as a next key it ends the list, as a key to load it is page 1.
TEST(ListPage, OfAReplyIsKeyedByPageNumbers) {
    net::Reply<net::Paged<int>> reply;
    EXPECT_FALSE(PageOf(reply));
    reply.data = {.Results = {1, 2}, .Next = "https://a.example/list/?q=x&page=3"};
    EXPECT_EQ(PageOf(reply)->items, (std::vector{1, 2}));
    EXPECT_EQ(PageNumber(PageOf(reply)->next), 3);
    reply->Next.clear();
    EXPECT_EQ(PageOf(reply)->next, "");
    EXPECT_EQ(PageNumber(""), 1);
}

struct PaginatorTest : PooledListTest {
    PaginatorTest() {
        Create(Options());
        list->Show(Numbers(30));
        Settle();
    }
    // Passes through the middle first, so that reaching the edge is a new arrival even if the list
    // already lay there.
    void Visit(double position) {
        ScrollTo(0.5);
        ScrollTo(position);
    }
};

// A request needs an arrival at the chosen edge, a next key, an earlier arrival that armed the
// paginator, enough time since then and no request in flight. The keys asked for are strung
// together, so "abb" means that b was requested twice.
TEST_F(PaginatorTest, ArmsFirstThenRequestsEachPageOnceBehindItsGate) {
    std::optional<std::string> next;
    std::string requested;
    Completion<bool> response;
    auto& paginator = scroll.GetNode().Add<Paginator>();
    paginator.edge = ListEdge::Top;
    paginator.nextKey = {&view, [&] { return next; }};
    paginator.loadPage = {&view, [&](std::string key) {
                              requested += key;
                              // A fresh completion for each request keeps it in flight until the
                              // test calls Set.
                              response = {};
                              return response.Result();
                          }};
    const auto visitLater = [&](double position = 1) {
        // Waits out the gate, so that a request which still doesn't come must have another cause.
        loop.Run(2.1);
        Visit(position);
        return requested;
    };
    EXPECT_EQ(visitLater(), "") << "too few items for another page";
    next = "a";
    EXPECT_EQ(visitLater(), "") << "only arms";
    Visit(1);
    EXPECT_EQ(requested, "") << "within the gate";
    EXPECT_EQ(visitLater(0), "") << "the other edge";
    EXPECT_EQ(visitLater(), "a");
    next = "b";
    EXPECT_EQ(visitLater(), "a") << "one is in flight";
    response.Set(true);
    EXPECT_EQ(visitLater(), "ab");
    response.Set(false);
    EXPECT_EQ(visitLater(), "abb") << "a failed page is tried again";
    response.Set(true);
    EXPECT_EQ(visitLater(), "abb") << "a loaded one isn't";
    // Makes the paginator forget that b was loaded, so the same key is requested once more.
    paginator.Reset();
    EXPECT_EQ(visitLater(), "abbb");
    // Replaces the completion of the request in flight without ever setting it, which counts as
    // cancelled.
    response = {};
    loop.Frame();
    EXPECT_FALSE(paginator.IsLoading()) << "after a cancelled request";
}

// The last quarter begins at 0.25, between the two positions tried. Further visits are ignored
// until FinishLoading, and after SetCanLoadMore(false) even then.
TEST_F(PaginatorTest, LoadObjectsScrollViewAsksOncePerLoadInTheLastQuarter) {
    int calls = 0;
    auto& loader = scroll.GetNode().Add<LoadObjectsScrollView>();
    loader.isEndLessFromDown = true;
    loader.SetScrollEndReachedAction({&view, [&] { ++calls; }});
    Visit(1);
    Visit(0.26);
    EXPECT_EQ(calls, 0);
    Visit(0.24);
    Visit(0);
    EXPECT_EQ(calls, 1);
    loader.FinishLoading();
    Visit(0);
    loader.FinishLoading();
    loader.SetCanLoadMore(false);
    Visit(0);
    EXPECT_EQ(calls, 2);
}

}  // namespace

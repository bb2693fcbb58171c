/*
 * Checks where toasts settle among the other things on a page. Each test puts nodes on the screen,
 * fires one or two toasts, waits until they rest and compares rectangles in screen coordinates.
 * Where there is room a toast must cover nothing, and on full pages the tests fix what may be
 * covered first. Toasts outlive their test's steps, so a test that loops has to remove them
 * itself.
 */
#include "engine/kernel/world.h"
#include "test/support/screen_test.h"
#include "ui/toasts/toasts_parent.h"

using namespace engine;

namespace {

struct ToastPlaceTest : test::ScreenTest {
    Node& Put(const std::string& json) { return Template::Parse(json).Build(*screen); }

    // A minute is far longer than a test waits, so a toast cannot run out before its place is
    // checked.
    void Fire(const std::string& text) {
        constexpr float kLong = 60;
        ui::ToastsParent::Get().Show({text, kLong});
        Settle();
    }

    // The tests with two toasts rely on the order of this list, with the older one first.
    static std::vector<Node*> Toasts() {
        std::vector<Node*> nodes;
        for (auto* toast : World::Get().FindAll<ui::ToastItem>())
            nodes.push_back(&toast->GetNode());
        return nodes;
    }

    // Turns two opposite corners of each node into screen coordinates, so nodes with different
    // parents can be compared. The comparisons are strict: ranges 0 to 10 and 10 to 20 only share
    // an edge and do not touch.
    static bool Touch(const Node& a, const Node& b) {
        const auto boundsOf = [](const Node& node) {
            const Area area = node.rect.Local();
            return std::pair(LocalToScreen(node, {area.x, area.y}), LocalToScreen(node, {area.Right(), area.Top()}));
        };
        const auto [lowA, highA] = boundsOf(a);
        const auto [lowB, highB] = boundsOf(b);
        return lowA.x < highB.x && lowB.x < highA.x && lowA.y < highB.y && lowB.y < highA.y;
    }
};

TEST_F(ToastPlaceTest, HidesNothingWhereThereIsRoomNearby) {
    // Each thing lies near the top of the page, on its own, with free space close by. The toast
    // must move there rather than cover it.
    const struct {
        const char* what;
        const char* json;
    } cases[] = {
        {"a text",
         R"({"name": "Thing", "anchor": "top", "at": [0, -210], "size": [900, 80], "Label": {"text": "جستجوی اتحاد"}})"},
        {"a button",
         R"({"name": "Thing", "anchor": "top", "at": [0, -240], "size": [900, 130], "template": "Button_Gold"})"},
        {"an empty input",
         R"({"name": "Thing", "anchor": "top", "at": [0, -180], "size": [900, 96], "template": "Input"})"},
        {"a card's lower edge",
         R"({"name": "Thing", "anchor": "top", "at": [0, 0], "size": [900, 250], "Panel": {"style": "card"}})"},
    };
    for (const auto& [what, json] : cases) {
        Node& thing = Put(json);
        Fire("خرید انجام شد");
        EXPECT_FALSE(Touch(*Toasts().at(0), thing)) << what;
        // Both the thing and the toast go, and a frame passes, so the next case is placed on an
        // empty page.
        thing.Destroy();
        Toasts().at(0)->Destroy();
        loop.Frame();
    }
}

TEST_F(ToastPlaceTest, LeavesTheHintBelowAShortListFree) {
    Node& page = Put(R"({"name": "Page", "anchor": "top", "size": [904, 500], "children": [
        {"name": "Scroll", "template": "Scroll_List", "anchor": "stretch",
         "children": [{"name": "Content", "children": [{"name": "Row", "size": [904, 60], "Panel": {"style": "row"}}]}]},
        {"name": "Below", "template": "Short_List_Hint",
         "children": [{"name": "Hint", "children": [{"name": "Text", "Label": {"text": "یک گروه بساز"}}]}]}]})");
    // The hint appears only once the list has been laid out and found short, so the page has to
    // settle before the toast is fired.
    Settle();
    const Node& hint = page.At("Below/Hint/Place/Picture");
    // If the hint were hidden, the comparison below would prove nothing.
    ASSERT_TRUE(hint.Active());
    Fire("گروه حذف شد");
    EXPECT_FALSE(Touch(*Toasts().at(0), hint));
}

TEST_F(ToastPlaceTest, DoesNotLieAcrossTheEdgeOrTheTitleOfAPopup) {
    Node& popup =
        Put(R"({"name": "Thing", "anchor": "top", "at": [0, -250], "size": [960, 1500], "Panel": {"style": "popup"}})");
    // Built inside the popup, so its offset counts from the popup's top and not from the screen's.
    const Node& title =
        Template::Parse(
            R"({"name": "Thing", "anchor": "top", "at": [0, -30], "size": [700, 90], "Label": {"text": "هدیه"}})")
            .Build(popup);
    Fire("خرید انجام شد");
    const Node& toast = *Toasts().at(0);
    const Area area = toast.rect.Local();
    // The popup's upper edge in screen coordinates. The toast may lie wholly above or below it,
    // but its lower and upper ends must not be on different sides.
    const double edge = LocalToScreen(popup, {0, popup.rect.Local().Top()}).y;
    EXPECT_FALSE(Touch(toast, title));
    EXPECT_FALSE(LocalToScreen(toast, {0, area.y}).y < edge && edge < LocalToScreen(toast, {0, area.Top()}).y);
}

TEST_F(ToastPlaceTest, ANewerToastLeavesTheOlderWhereItIsAndBothTextsFree) {
    // Room for one toast above the table and for one below it, as in a match.
    const Node& table =
        Put(R"({"name": "Thing", "anchor": "top", "at": [0, -340], "size": [1000, 400], "Button": {}, "Panel": {}})");
    const Node& header =
        Put(R"({"name": "Thing", "anchor": "top", "at": [0, 0], "size": [1000, 190], "Button": {}, "Panel": {}})");
    Fire("صاحب چالش عوض شد");
    // A copy, because the node's own position could change when the second toast arrives.
    const Vec2 before = Toasts().at(0)->rect.position;
    Fire("موجودی کافی نیست");
    const auto toasts = Toasts();
    ASSERT_EQ(toasts.size(), 2u);
    // One unit of tolerance allows for rounding, not for a move out of the way.
    EXPECT_NEAR(toasts[0]->rect.position.y, before.y, 1);
    EXPECT_FALSE(Touch(*toasts[0], *toasts[1]));
    for (const Node* toast : toasts)
        EXPECT_FALSE(Touch(*toast, table) || Touch(*toast, header));
}

TEST_F(ToastPlaceTest, ANewerToastLiesOnTheOlderWhereThePageIsFull) {
    // Rows 110 high at steps of 120 leave gaps of only 10, so no toast fits between them and the
    // newer one has to share the older one's place.
    for (int row = 0; row < 20; ++row) {
        Node& button = Put(R"({"name": "Thing", "anchor": "top", "size": [1000, 110], "Button": {}, "Panel": {}})");
        button.rect.position.y = -120 * row;
    }
    Fire("کد هدیه کپی شد");
    Settle(2);
    Fire("زمان دریافت این جایزه به پایان رسیده است");
    const auto toasts = Toasts();
    ASSERT_EQ(toasts.size(), 2u);
    EXPECT_TRUE(Touch(*toasts[0], *toasts[1]));
    // Positions grow upwards, so the greater y is the higher toast. The older text must still peep
    // out over the newer one.
    EXPECT_GT(toasts[0]->rect.position.y, toasts[1]->rect.position.y) << "the older one shows above";
}

TEST_F(ToastPlaceTest, AWideToastDoesNotLieOnANarrowOneAmongButtons) {
    // As in a match, seats leave the table's middle free, and lines of text stand below them.
    for (int row = 0; row < 12; ++row)
        for (const int side : {-1, 1}) {
            // Seats 260 wide stand at 390 to either side, which leaves 780 - 260 = 520 free
            // between them. That is enough for the short toast but not for the long one.
            Node& seat = Put(R"({"name": "Thing", "anchor": "top", "size": [260, 90], "Button": {}, "Panel": {}})");
            seat.rect.position = {side * 390.0, -100.0 * row};
        }
    // The lines of text begin at -1200, just below the last seats at -1100, and give the wide
    // toast something less important to cover.
    for (int row = 0; row < 7; ++row) {
        Node& line = Put(R"({"name": "Thing", "anchor": "top", "size": [500, 90], "Label": {"text": "نقش تو"}})");
        line.rect.position.y = -1200 - 100 * row;
    }
    Fire("نشد");
    Settle(2);
    Fire("شما این بازی رو به یک بازی ویژه تبدیل کردید، بازیکن ها اکنون میتوانند بازی شما رو تماشا کنند.");
    const auto toasts = Toasts();
    ASSERT_EQ(toasts.size(), 2u);
    EXPECT_FALSE(Touch(*toasts[0], *toasts[1]));
    // Below -1200 the toast is past the seats and among the lines of text.
    EXPECT_LT(toasts[1]->rect.position.y, -1200) << "one text is hidden rather than a row of seats";
}

TEST_F(ToastPlaceTest, LeavesTheHeadingsOfAFullPageFree) {
    constexpr double kSection = 260;
    std::vector<Node*> headings;
    // Each section takes 260 units, with its heading at 45 and its row at 150 below the section's
    // start. Section 1 thus has them at -305 and -410, and a toast can cover a row but no heading.
    for (int section = 0; section < 8; ++section) {
        // The list keeps a pointer to each heading, since the toast may come to rest in any
        // section and must be compared with them all.
        Node& heading = *headings.emplace_back(&Put(
            R"({"name": "Head", "anchor": "top", "size": [900, 60], "Label": {"look": "heading", "text": "دوستان"}})"));
        heading.rect.position.y = -kSection * section - 45;
        Node& row =
            Put(R"({"name": "Row", "anchor": "top", "size": [1000, 110], "Panel": {"style": "row"}, "children": [
            {"name": "Name", "anchor": "stretch", "Label": {"look": "name", "text": "مینا", "align": "center"}}]})");
        row.rect.position.y = -kSection * section - 150;
    }
    Fire("گروه حذف شد");
    for (const Node* heading : headings)
        EXPECT_FALSE(Touch(*Toasts().at(0), *heading));
}

TEST_F(ToastPlaceTest, MakesWayForWhatOpensBelowIt) {
    // The toast comes first and has found its place before the button exists, so it must notice
    // the change and move by itself.
    Fire("به اتحاد خوش آمدی");
    const Node& tabs =
        Put(R"({"name": "Thing", "anchor": "top", "at": [0, -200], "size": [1000, 110], "Button": {}, "Panel": {}})");
    Settle(2);
    EXPECT_FALSE(Touch(*Toasts().at(0), tabs));
}

}  // namespace

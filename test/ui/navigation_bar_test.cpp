/*
 * Tests the items of the bottom navigation bar and the highlight that slides beneath the chosen
 * one. Bar takes a press, switches the old item off and the new one on, then sends the highlight
 * there. The fixture fills it with three items, and the tests compare world positions after single
 * frames, to see the motion itself, or after Settle, to see where it ends.
 */
#include "engine/view/layout.h"
#include "test/support/screen_test.h"
#include "ui/navigation/navigation_item_presenter.h"

using namespace engine;
using namespace ui;

namespace {

/// A bar that only shows what was pressed.
struct Bar final : Component, NavigationBar {
    std::vector<Ref<NavigationItemPresenter>> items;
    // -1 means that no item has been chosen yet, so the first press has none to switch off.
    int chosen = -1;
    void OnNavItemPressed(GamePages page) override {
        if (chosen >= 0) items[std::size_t(chosen)]->MakeThisItemDeactive();
        // The page's number serves as the index, so items must be in the order of GamePages.
        chosen = int(page);
        items[std::size_t(chosen)]->MakeThisItemActive();
        // The highlight is created on the first press; before that, At would find no node.
        GetNode().FindOrAdd<SelectionIndicator>().MoveSelectionIndicator(*items[std::size_t(chosen)], items);
    }
};

struct NavigationBarTest : test::ScreenTest {
    NavigationBarTest() {
        Node& node = Template::Parse(R"({"name": "Bar", "anchor": "bottomstretch", "at": [0, -26], "size": [12, 230],
            "Panel": {"style": "tabbar"}, "HorizontalGroup": {"align": "upperCenter"}})")
                         .Build(*screen);
        bar = &node.Add<Bar>();
        const char* pictures[] = {"shop", "handshake", "house"};
        for (int i = 0; i < 3; ++i) {
            Node& item = Templates::Build("Navigation_Item", node);
            // The picture's name also becomes the node's name, by which the tests tap an item.
            item.name = pictures[i];
            item.At("On/Selected Icon").Find<Image>()->sprite = item.At("Off/Unselected Icon").Find<Image>()->sprite =
                Sprite::Named(pictures[i]);
            item.At("On/Title").Find<Label>()->SetText("خانه");
            item.At("Off/Text").Find<Label>()->SetText("خانه");
            item.Find<NavigationItemPresenter>()->refrencePage = GamePages(i);
            bar->items.push_back(item.Find<NavigationItemPresenter>());
        }
        loop.Frame();
    }
    double At() { return bar->GetNode().At("Selection Indicator").rect.WorldPosition().x; }
    double Of(int item) { return bar->items[std::size_t(item)]->GetNode().rect.WorldPosition().x; }
    double IconY(int item) { return bar->items[std::size_t(item)]->GetNode().At("On/Selected Icon").rect.position.y; }
    Ref<Bar> bar;
};

TEST_F(NavigationBarTest, HighlightSlidesUnderTheChosenItem) {
    Tap("house");
    EXPECT_NEAR(At(), Of(2), 0.1);
    Picture("navigation");
    Pointer::Tap(bar->items[0]->GetNode());
    loop.Frame();
    // One frame covers 1/18 of the motion's time. The cubic ease-out turns that into 1 -
    // (17/18)^3, so the highlight has gone about 0.158 of the way from item 2 to item 0.
    EXPECT_NEAR(At(), Of(2) + (Of(0) - Of(2)) * (1 - std::pow(1 - 1 / 18.0, 3)), 1);
    loop.Frame(0.5);
    EXPECT_NE(At(), Of(0)) << "a long frame moves it by a thirtieth of a second";
    Settle();
    EXPECT_NEAR(At(), Of(0), 0.1);
    EXPECT_FALSE(bar->items[2]->SelectedBgRect().Active());
}

TEST_F(NavigationBarTest, ChangesItsMindWithoutAJump) {
    Tap("house");
    const double rest = IconY(2);
    bar->items[2]->MakeThisItemDeactive();
    // Stops the icon on its way down, between its chosen and its normal height.
    loop.Run(0.15);
    const double halfway = IconY(2);
    EXPECT_LT(halfway, rest);
    bar->items[2]->MakeThisItemActive();
    // Checked without a frame in between: the way back must start from where the icon is, not from
    // either end.
    EXPECT_EQ(IconY(2), halfway);
    Settle();
    EXPECT_EQ(IconY(2), rest);
}

TEST_F(NavigationBarTest, HighlightHidesWithItsItem) {
    Tap("house");
    // The item is hidden without a press, so the highlight has to notice it by itself in the next
    // frame.
    bar->items[2]->GetNode().SetActive(false);
    loop.Frame();
    EXPECT_FALSE(bar->GetNode().At("Selection Indicator").Active());
    // A single frame is enough here, unlike the slide between two visible items.
    bar->OnNavItemPressed(GamePages::SOCIAL);
    loop.Frame();
    EXPECT_NEAR(At(), Of(1), 0.1) << "it jumps, since nothing was shown as chosen";
}

}  // namespace

#include "engine/view/layout.h"
#include "engine/kernel/template.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

/// Stands for a text: wants `letters` x 10 in width, and breaks into lines of 20 in height when it gets less.
struct LettersElement : Graphic {
    static const TypeOf<LettersElement> type;
    int letters = 10;
    void Draw(Painter&) override {}
    Vec2 Preferred() override {
        const double width = std::max(10., GetNode().rect.Size().x);
        return {letters * 10., 20 * std::ceil(letters * 10 / width)};
    }
};
const TypeOf<LettersElement> LettersElement::type{"Test.WordsGraphic", {Field("letters", &LettersElement::letters)}};

struct Listener : Component {
    static const TypeOf<Listener> type;
    std::vector<Vec2> told;
    void OnResize() override { told.push_back(GetNode().rect.Size()); }
};
const TypeOf<Listener> Listener::type{"Test.ResizeListener", {}};

struct LayoutTest : test::GameTest {
    Node& Build(const std::string& json) { return Template::Parse(json).Build(Root()); }
    /// "x y w h" from the upper left corner of `top`.
    static std::string Place(Node& top, Node& node) {
        const Area all = top.rect.WorldBounds(), box = node.rect.WorldBounds();
        std::string text;
        for (double number : {box.x - all.x, all.Top() - box.Top(), box.w, box.h})
            text += (text.empty() ? "" : " ") + std::to_string(int(std::lround(number)));
        return text;
    }
};

}  // namespace

TEST_F(LayoutTest, PlacesChildren) {
    struct Case {
        std::string what, json;
        std::map<std::string, std::string> places;
    };
    const std::vector<Case> cases = {
        {"a row starts on the right, with its children's own sizes",
         R"({"name": "Top", "size": [600, 100], "HorizontalGroup": {"spacing": 10, "align": "middleRight"}, "children": [
             {"name": "A", "size": [100, 40]}, {"name": "B", "size": [200, 60]}]})",
         {{"A", "500 30 100 40"}, {"B", "290 20 200 60"}}},
        {"reversed, from the left, with padding",
         R"({"name": "Top", "size": [600, 100], "HorizontalGroup": {"spacing": 10, "left": 7, "top": 3, "reverse": true, "align": "upperLeft"}, "children": [
             {"name": "A", "size": [100, 40]}, {"name": "B", "size": [200, 60]}]})",
         {{"A", "7 3 100 40"}, {"B", "117 3 200 60"}}},
        {"what is left goes to the flexible ones by their shares",
         R"({"name": "Top", "size": [600, 100], "HorizontalGroup": {"expand_height": true}, "children": [
             {"name": "A", "size": [100, 40]}, {"name": "B", "LayoutElement": {"flexible": [3, -1]}}, {"name": "C", "LayoutElement": {"flexible": [1, -1]}}]})",
         {{"A", "500 0 100 100"}, {"B", "125 0 375 100"}, {"C", "0 0 125 100"}}},
        {"texts give way where there is too little room, pictures don't",
         R"({"name": "Top", "size": [300, 100], "HorizontalGroup": {"align": "upperRight"}, "children": [
             {"name": "Icon", "size": [100, 100]}, {"name": "Text", "WordsGraphic": {"letters": 40}}]})",
         {{"Icon", "200 0 100 100"}, {"Text", "0 0 200 40"}}},
        {"a column of rows, each as high as its text at the width it gets; the column fits itself",
         R"({"name": "Top", "size": [300, 10], "VerticalGroup": {"spacing": 5, "expand_width": true}, "SizeFitter": {"height": "preferred"}, "children": [
             {"name": "Row", "HorizontalGroup": {"left": 10, "right": 10, "top": 1, "bottom": 1}, "children": [
                 {"name": "Text", "WordsGraphic": {"letters": 50}}]},
             {"name": "Last", "size": [50, 30]}]})",
         {{"Top", "0 0 300 77"}, {"Row", "0 0 300 42"}, {"Text", "10 1 280 40"}, {"Last", "0 47 300 30"}}},
        {"sizes that the group leaves alone; ignored and inactive children",
         R"({"name": "Top", "size": [100, 300], "VerticalGroup": {"control_width": false, "control_height": false, "reverse": true, "align": "lowerCenter"}, "children": [
             {"name": "A", "size": [40, 40]}, {"name": "Off", "size": [40, 40], "active": false},
             {"name": "Free", "size": [10, 10], "at": [0, 0], "LayoutElement": {"ignore": true}}, {"name": "B", "size": [60, 50]}]})",
         {{"A", "30 260 40 40"}, {"B", "20 210 60 50"}, {"Free", "45 145 10 10"}}},
        {"bounds of an element hold against its content",
         R"({"name": "Top", "size": [600, 100], "HorizontalGroup": {"align": "upperLeft"}, "children": [
             {"name": "A", "WordsGraphic": {}, "LayoutElement": {"min": [150, -1]}},
             {"name": "B", "WordsGraphic": {}, "LayoutElement": {"preferred": [70, 33]}}]})",
         {{"A", "70 0 150 20"}, {"B", "0 0 70 33"}}},
        {"a grid takes as many columns as fit, from the right",
         R"({"name": "Top", "size": [330, 50], "GridGroup": {"cell": [100, 50], "spacing": [10, 5], "align": "upperRight"}, "SizeFitter": {"height": "preferred"}, "children": [
             {"name": "A"}, {"name": "B"}, {"name": "C"}, {"name": "D"}]})",
         {{"Top", "0 0 330 105"}, {"A", "230 0 100 50"}, {"C", "10 0 100 50"}, {"D", "230 55 100 50"}}},
        {"a grid of two rows, column by column from the left",
         R"({"name": "Top", "size": [300, 100], "GridGroup": {"cell": [100, 50], "rows": 2, "by_column": true, "from_right": false, "align": "upperLeft"}, "children": [
             {"name": "A"}, {"name": "B"}, {"name": "C"}]})",
         {{"A", "0 0 100 50"}, {"B", "0 50 100 50"}, {"C", "100 0 100 50"}}},
        {"a bubble fits its text, though nothing above lays it out",
         R"({"name": "Top", "size": [600, 600], "children": [{"name": "Bubble", "anchor": "topright", "HorizontalGroup": {"left": 5, "right": 5},
             "SizeFitter": {"width": "preferred", "height": "preferred"}, "children": [{"name": "Text", "WordsGraphic": {"letters": 12}}]}]})",
         {{"Bubble", "470 0 130 20"}, {"Text", "475 0 120 20"}}},
        {"a row that is wider than its place is drawn smaller, and takes less height",
         R"({"name": "Top", "size": [300, 200], "VerticalGroup": {"align": "upperCenter"}, "children": [
             {"name": "Row", "HorizontalGroup": {}, "children": [
                 {"name": "A", "size": [200, 100]}, {"name": "B", "size": [200, 100]}, {"name": "C", "size": [200, 100]}]},
             {"name": "Last", "size": [50, 30]}]})",
         {{"A", "200 0 100 50"}, {"C", "0 0 100 50"}, {"Last", "125 50 50 30"}}},
        {"but not together with a picture of its own",
         R"({"name": "Top", "size": [300, 100], "HorizontalGroup": {"align": "upperRight"}, "WordsGraphic": {}, "children": [
             {"name": "A", "size": [200, 100]}, {"name": "B", "size": [200, 100]}]})",
         {{"A", "100 0 200 100"}, {"B", "-100 0 200 100"}}},
    };
    for (auto& c : cases) {
        Node& top = Build(c.json);
        Layout::Rebuild(top);
        for (auto& [name, place] : c.places)
            EXPECT_EQ(Place(top, name == "Top" ? top : *top.Named(name)), place) << c.what << ": " << name;
    }
}

TEST_F(LayoutTest, WhatLiesBelowARowFollowsAtOnceWhenTheRowShrinks) {
    Node& top = Build(R"({"name": "Top", "size": [300, 200], "VerticalGroup": {"align": "upperCenter"}, "children": [
        {"name": "Row", "HorizontalGroup": {}, "children": [{"name": "A", "size": [300, 100]}]},
        {"name": "Last", "size": [50, 30]}]})");
    Layout::Rebuild(top);
    top.At("Row").AddChild("B").rect.SetSize({300, 100});
    Layout::Rebuild(top);
    EXPECT_EQ(Place(top, top.At("Last")), "125 50 50 30");
}

TEST_F(LayoutTest, FollowsChangesBeforeTheFrameIsDrawnAndLeavesMotionsAlone) {
    Layout::Begin();
    Node& top = Build(R"({"name": "Top", "size": [300, 100], "HorizontalGroup": {"align": "upperRight"}, "children": [
        {"name": "A", "size": [100, 40]}, {"name": "B", "size": [100, 40], "ResizeListener": {}}]})");
    loop.Frame();
    Node& a = top.At("A");
    Node& b = top.At("B");
    EXPECT_EQ(Place(top, b), "100 0 100 40");

    // A shake or a drag may move a child while nothing changes.
    b.rect.position.x += 25;
    loop.Frame();
    EXPECT_EQ(Place(top, b), "125 0 100 40");

    // Numbers set from anywhere count without a word to the layout, and bring all back to their places.
    a.rect.SetWidth(50);
    loop.Frame();
    EXPECT_EQ(Place(top, b), "150 0 100 40");
    top.Find<HorizontalGroup>()->expand_width = true;
    loop.Frame();
    EXPECT_EQ(Place(top, a) + ", " + Place(top, b), "175 0 125 40, 0 0 175 40");
    top.Find<HorizontalGroup>()->expand_width = false;
    loop.Frame();
    EXPECT_EQ(Place(top, a) + ", " + Place(top, b), "250 0 50 40, 150 0 100 40") << "own sizes are remembered";
    EXPECT_EQ(b.Find<Listener>()->told, (std::vector<Vec2>{{100, 40}, {175, 40}, {100, 40}}));

    // Another order, a child less, and a group that is off.
    a.MakeLast();
    loop.Frame();
    EXPECT_EQ(Place(top, b), "200 0 100 40");
    a.SetActive(false);
    top.Find<HorizontalGroup>()->left = 0;
    top.Find<HorizontalGroup>()->SetEnabled(false);
    b.rect.position.x -= 30;
    loop.Frame();
    EXPECT_EQ(Place(top, b), "170 0 100 40");
    top.Find<HorizontalGroup>()->SetEnabled(true);
    loop.Frame();
    EXPECT_EQ(Place(top, b), "200 0 100 40") << "switching it on again places all anew";
}

TEST_F(LayoutTest, AComponentMayAnswerANewSizeWithAnotherChange) {
    struct Square : Component {
        void OnResize() override { GetNode().rect.SetHeight(GetNode().rect.Size().x); }
    };
    Layout::Begin();
    Node& top =
        Build(R"({"name": "Top", "size": [300, 10], "VerticalGroup": {"expand_width": true, "control_height": false},
        "SizeFitter": {"height": "preferred"}, "children": [{"name": "A"}, {"name": "B", "size": [10, 20]}]})");
    top.At("A").Add<Square>();
    loop.Frame();
    EXPECT_EQ(Place(top, top.At("B")), "0 300 300 20");
    EXPECT_EQ(top.rect.Size().y, 320);
}

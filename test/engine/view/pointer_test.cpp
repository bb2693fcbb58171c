#include "engine/view/pointer.h"
#include "engine/kernel/template.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

std::string heard;
void Hear(Component& at, const char* what) { heard += at.GetNode().name + what + " "; }

struct Key : Component, PressHandler {
    static const TypeOf<Key> type;
    std::function<void()> onPress;
    void OnPress(Touch&) override {
        Hear(*this, ".press");
        if (onPress) onPress();
    }
    void OnRelease(Touch&) override { Hear(*this, ".release"); }
    void OnLeave(Touch&) override { Hear(*this, ".leave"); }
    void OnClick(Touch&) override { Hear(*this, ".click"); }
};
const TypeOf<Key> Key::type{"Test.TouchKey", {}};

struct List : Component, DragHandler, WheelHandler {
    static const TypeOf<List> type;
    Ref<Node> passTo;
    Vec2 moved;
    void OnDragReady(Touch&) override { Hear(*this, ".ready"); }
    void OnDragBegin(Touch& t) override {
        Hear(*this, ".begin");
        if (passTo) Pointer::HandOver(t, *passTo);
    }
    void OnDrag(Touch& t) override {
        moved += t.delta;
        Hear(*this, ".drag");
    }
    void OnDragEnd(Touch&) override { Hear(*this, ".end"); }
    void OnWheel(Touch& t) override { moved.y += std::exchange(t.wheel, 0); }
};
const TypeOf<List> List::type{"Test.TouchList", {}};

struct PointerTest : test::GameTest {
    PointerTest() {
        heard.clear();
        top = &Template::Parse(R"({"name": "Canvas", "Canvas": {}, "children": [
            {"name": "List", "size": [600, 600], "TouchArea": {}, "TouchList": {}, "children": [
                {"name": "A", "at": [0, 100], "TouchKey": {}, "children": [{"name": "Icon", "size": [50, 50], "TouchArea": {}}]},
                {"name": "B", "at": [0, -100], "TouchArea": {}, "TouchKey": {}}]},
            {"name": "Other", "at": [0, 600], "TouchArea": {}, "TouchList": {}}]})")
                   .Build(Root());
        loop.Frame();
    }
    ~PointerTest() override { Pointer::Reset(); }
    std::string Heard() {
        std::string all = std::exchange(heard, {});
        if (!all.empty()) all.pop_back();
        return all;
    }
    Node* top;
    const Vec2 a{540, 1060}, b{540, 860};
};

}  // namespace

TEST_F(PointerTest, WhatIsScaledDownToNothingIsNotInTheWay) {
    top->At("Other").rect.scale = {0, 0};
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "A.press List.ready A.release A.click");
}

TEST_F(PointerTest, ATouchBecomesAClickOrADrag) {
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "A.press List.ready A.release A.click") << "the button around the icon hears it";

    Pointer::Down(a);
    Pointer::Move(a + Vec2{0, 5});
    Pointer::Up(b);
    EXPECT_EQ(Heard(), "A.press List.ready A.leave List.begin A.release List.drag List.end")
        << "far away: the list takes it";
    EXPECT_EQ(top->At("List").Find<List>()->moved, (b - a - Vec2{0, 5}));

    top->At("List").Find<List>()->SetEnabled(false);
    Pointer::Down(a);
    Pointer::Move(b);
    Pointer::Up(a);
    EXPECT_EQ(Heard(), "A.press A.leave A.release A.click") << "nobody drags, and it was lifted over the button";
    Pointer::Down(a);
    Pointer::Up(b);
    EXPECT_EQ(Heard(), "A.press A.leave A.release");
}

TEST_F(PointerTest, FingersAreApart) {
    Pointer::Down(a, 1);
    Pointer::Down(b, 2);
    Pointer::Up(b, 2);
    Pointer::Down(a, 1);
    Pointer::Reset();
    EXPECT_EQ(Heard(), "A.press List.ready B.press List.ready B.release B.click A.release A.press List.ready A.release")
        << "a lost lift is no click";
    Pointer::Up(a, 1);
    Pointer::Wheel(a, 3);
    EXPECT_EQ(top->At("List").Find<List>()->moved.y, 3);
    EXPECT_EQ(Heard(), "");
}

TEST_F(PointerTest, BesideAListTheWheelTurnsItToo) {
    Pointer::Wheel({20, a.y}, 2);
    EXPECT_EQ(top->At("List").Find<List>()->moved.y, 2);
    Pointer::Wheel({20, 20}, 2);
    EXPECT_EQ(top->At("List").Find<List>()->moved.y, 2) << "there is nothing at that height";
}

TEST_F(PointerTest, ARunningDragIsHandedOver) {
    List& list = *top->At("List").Find<List>();
    list.passTo = &top->At("Other");
    Pointer::Down(a);
    Pointer::Move(a + Vec2{50, 0});
    Pointer::Up(a + Vec2{60, 0});
    EXPECT_EQ(Heard(),
              "A.press List.ready A.leave List.begin List.end A.release Other.begin Other.drag Other.drag Other.end");

    // Also before the finger moved at all, as after a long press.
    Pointer::Down(a);
    Pointer::HandOver(*Pointer::Running(), top->At("Other"));
    Pointer::Up(a);
    EXPECT_EQ(Heard(), "A.press List.ready A.release Other.begin Other.end");
}

TEST_F(PointerTest, TheTreeMayChangeUnderTheFinger) {
    Node& row = top->At("List/A");
    Pointer::Down(a);
    row.Destroy();
    loop.Frame();
    Pointer::Move(a + Vec2{0, 50});
    Pointer::Up(a);
    EXPECT_EQ(Heard(), "A.press List.ready List.begin List.drag List.drag List.end")
        << "the row went, its list goes on";

    Node& other = top->At("List/B");
    other.Find<Key>()->onPress = [&] { top->At("List").SetActive(false); };
    Pointer::Tap(b);
    EXPECT_EQ(Heard(), "B.press") << "what is off hears nothing more";
    top->At("List").SetActive(true);
    other.Find<Key>()->onPress = [&] {
        other.MoveTo(top->At("Other"));
        Pointer::Reset();
    };
    Pointer::Tap(b);
    EXPECT_EQ(Heard(), "B.press B.release List.ready");
}

TEST_F(PointerTest, TheSecondTapOfADoubleTapHitsNothingNew) {
    Pointer::Tap(a);
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "A.press List.ready A.release A.click A.press List.ready A.release A.click");

    top->At("List/B").rect.position = {0, 100};  // appears over A
    loop.Frame();
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "List.ready");
    loop.Run(0.5);
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "B.press List.ready B.release B.click");
}

TEST_F(PointerTest, AnImpatientTapMissesWhatReplacesTheButtonLater) {
    Pointer::Tap(a);
    loop.Run(0.6);  // until the server has answered
    top->At("List/A").SetActive(false);
    top->At("List/B").rect.position = {0, 100};
    loop.Run(0.2);
    Heard();
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "List.ready");
    loop.Run(0.5);
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "B.press List.ready B.release B.click");

    Pointer::Tap(a);
    Pointer::Down(a);
    Pointer::Move(a + Vec2{0, 100});  // scrolls to another row, which is meant
    Pointer::Up(a + Vec2{0, 100});
    top->At("List/B").SetActive(false);
    top->At("List/A").SetActive(true);
    loop.Frame();
    Heard();
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "A.press List.ready A.release A.click");
}

TEST_F(PointerTest, AnImpatientTapMissesWhatOpensOverTheButtonLater) {
    Pointer::Tap(a);
    loop.Run(0.6);  // until the server has answered
    top->At("List/B").rect.position = {0, 100};
    loop.Run(0.2);
    Heard();
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "List.ready");
    loop.Run(0.5);
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "B.press List.ready B.release B.click");
}

TEST_F(PointerTest, ATapRightAfterTheWheelIsMeant) {
    Pointer::Tap(a);
    loop.Run(0.6);
    Pointer::Wheel(a, 1);
    top->At("List/A").rect.position = {0, 300};
    top->At("List/B").rect.position = {0, 100};
    loop.Run(0.2);
    Heard();
    Pointer::Tap(a);
    EXPECT_EQ(Heard(), "B.press List.ready B.release B.click");
}

TEST_F(PointerTest, KeysGoToTheFocusAndBackClosesItFirst) {
    struct Line : Component, KeyHandler {
        std::string text;
        void OnText(std::string_view t) override { text += t; }
        void OnKey(Key key, bool) override {
            if (key == Key::Escape) Keyboard::Focus(nullptr);
        }
        void OnFocus(bool has) override { text += has ? "[" : "]"; }
    };
    Line& line = top->At("List/B").Add<Line>();
    int backs = 0;
    Keyboard::backPressed.Add(&line, [&] { ++backs; });
    Keyboard::backReleased.Add(&line, [&] { ++backs; });
    Keyboard::Type("lost");
    Keyboard::Focus(&line);
    Keyboard::Type("سلام");
    Pointer::Tap(b);
    Keyboard::Type("!");
    Pointer::Tap(a);
    Keyboard::Type("lost");
    EXPECT_EQ(line.text, "[سلام!]") << "a touch elsewhere takes the focus away";
    Keyboard::Focus(&line);
    Keyboard::Back(true);
    Keyboard::Back(false);
    EXPECT_EQ(backs, 0);
    Keyboard::Back(true);
    Keyboard::Back(false);
    EXPECT_EQ(backs, 2);
    Keyboard::Focus(&line);
    line.GetNode().Destroy();
    loop.Frame();
    EXPECT_FALSE(Keyboard::OnScreen());
}

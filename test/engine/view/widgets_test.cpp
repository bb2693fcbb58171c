/*
 * Works buttons, switches, sliders, lists and text fields as a player would, with a simulated
 * finger and keyboard, and checks what they show and tell. A test builds nodes under the fixture's
 * canvas, acts through Pointer or Keyboard, lets time pass with loop.Frame or loop.Run, and reads
 * the widgets back. Pointer, Keyboard, the locale and Button::playSound are shared beyond a single
 * test, so they are put back at its end. Many listeners write into a local string or counter,
 * which makes the number and order of calls visible.
 */
#include "engine/view/widgets.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "engine/view/layout.h"
#include "engine/view/off_look.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

using InputKey = KeyHandler::Key;

/// A screen on which a layout unit is a pixel.
class Widgets : public test::GameTest {
protected:
    Widgets() {
        Screen::Resize(1080, 1920);
        screen_ = &Root().AddChild("Screen").Add<Canvas>().GetNode();
        Layout::Update();
    }
    // Finger and focus are reached through static calls and outlive the test. A finger that Drag
    // left down would otherwise still be down in the next one.
    ~Widgets() override {
        Pointer::Reset();
        Keyboard::Focus(nullptr);
    }
    Node& Place(const char* name, Node& parent, Vec2 at, Vec2 size) {
        Node& node = parent.AddChild(name);
        node.rect.position = at;
        node.rect.SetSize(size);
        node.Add<TouchArea>();
        return node;
    }
    Node& Place(const char* name, Vec2 at, Vec2 size) { return Place(name, *screen_, at, size); }
    /// From one point so far in so many steps, a frame each.
    void Drag(Vec2 from, Vec2 way, int steps = 10, bool lift = true) {
        // Moves are reckoned from the start, so the last lands exactly on from + way: {0, 200} in
        // 20 steps goes 10 a frame. With lift off the finger stays down and the caller must lift
        // it.
        Pointer::Down(from);
        for (int i = 1; i <= steps; ++i) {
            Pointer::Move(from + way * (double(i) / steps));
            loop.Frame();
        }
        if (lift) Pointer::Up(from + way);
    }
    Vec2 Middle(const Node& node) { return LocalToScreen(node, node.rect.Local().Center()); }

    Node* screen_;
};

struct TestDoor : Component {
    static const TypeOf<TestDoor> type;
    void Open() { ++opened; }
    int opened = 0;
};
const TypeOf<TestDoor> TestDoor::type{"Test.TestDoor", {Operation("Open", &TestDoor::Open)}};

std::string heardSounds;

}  // namespace

TEST_F(Widgets, AButtonRunsItsOperationAndListenersWhileItMay) {
    Node& house = Place("house", {}, {500, 500});
    auto& door = house.Add<TestDoor>();
    auto& group = house.Add<CanvasGroup>();
    auto& button = Place("button", house, {}, {200, 100}).Add<Button>();
    button.click = "Open";
    int clicks = 0;
    heardSounds.clear();
    Button::playSound = [](const std::string& name) { heardSounds += name; };
    // SetClick takes the place of the listener added here, though both have the same owner. One
    // tap must give 1 + 1 * 10 = 11; if both ran, clicks would be 101 and the sum 1011.
    button.clicked.Add(&door, [&] { clicks += 100; });
    button.SetClick(&door, [&] { ++clicks; });
    Pointer::Tap(button.GetNode());
    EXPECT_EQ(door.opened + clicks * 10, 11);
    EXPECT_EQ(heardSounds, "ButtonClick");

    group.interactable = false;
    Pointer::Tap(button.GetNode());
    group.interactable = true;
    button.interactable = false;
    Pointer::Tap(button.GetNode());
    button.interactable = true;
    Pointer::Down(Middle(button.GetNode()));
    Pointer::Up({10, 10});  // lifted elsewhere
    EXPECT_EQ(clicks, 1);
    Button::playSound = nullptr;

    // The press shows, and leaves nothing behind, also when a motion changes the scale meanwhile.
    Pointer::Down(Middle(button.GetNode()));
    // The press has shrunk the button below 0.97 by now. The scale of 2 set from outside must
    // survive the release exactly, so the press may not write back a size it remembered.
    loop.Run(0.1);
    EXPECT_LT(button.GetNode().rect.scale.x, 0.97);
    button.GetNode().rect.scale = {2, 2};
    loop.Run(0.1);
    Pointer::Up(Middle(button.GetNode()));
    loop.Run(1);
    EXPECT_EQ(button.GetNode().rect.scale, (Vec2{2, 2}));
}

TEST_F(Widgets, AGoldenButtonThatIsOffIsGreyWithWhiteLetters) {
    Node& node = Place("button", {}, {400, 136});
    auto& panel = node.Add<Panel>();
    auto& button = node.Add<Button>();
    auto& letters = node.AddChild("Text").Add<Label>();
    letters.SetLook("button.gold");
    const Color dark = letters.color;
    for (const auto& [style, grey] : {std::pair{"button.gold", "button.grey"}, {"button.green", "button.green"}}) {
        panel.style = style;
        button.interactable = true;
        EXPECT_EQ(ShownStyle(panel), style);
        EXPECT_EQ(ShownColor(letters), dark);
        button.interactable = false;
        EXPECT_EQ(ShownStyle(panel), grey);
    }
    // The loop ends with the button off, so changing the style alone is enough to turn the letters
    // white.
    panel.style = "button.gold";
    EXPECT_EQ(ShownColor(letters), kWhite);
    button.feedback = false;  // it may not be tapped now, but isn't off
    EXPECT_EQ(ShownStyle(panel), "button.gold");
}

// The punch lasts 0.2 seconds and a new press follows 0.1 after the last release, so the two
// motions overlap at several points. If either took a passing scale for the resting one, the
// button would not come back to exactly 1.
TEST_F(Widgets, AButtonThatIsPunchedWhenTappedKeepsItsSize) {
    Node& node = Templates::Build("Button_Gold", *screen_);
    node.Find<Button>()->clicked.Add(&node, [&] { Tween::PunchScale(node, {-0.06, -0.06}, 0.2, 1, 0); });
    for (double held : {0.0, 0.05, 0.3, 0.1}) {
        loop.Run(0.1);
        Pointer::Down(Middle(node));
        loop.Run(held);
        Pointer::Up(Middle(node));
    }
    loop.Run(0.03);
    EXPECT_LT(node.rect.scale.x, 1);
    loop.Run(1);
    EXPECT_EQ(node.rect.scale, (Vec2{1, 1}));
}

TEST_F(Widgets, ASwitchSlidesAndFillsInFourTenthsOfASecond) {
    Node& way = Place("switch", {0, 0}, {100, 50});
    auto& toggle = way.Add<Toggle>();
    Node& filler = way.AddChild("On");
    filler.Add<Image>();
    toggle.mark = &filler;
    toggle.knob = &way.AddChild("Knob");
    auto place = [&] { return toggle.knob->rect.anchorMin.x; };  // off is at the right end
    loop.Run(1);
    toggle.GetNode().SetActive(false);
    loop.Run(1);
    // Switched on in this very frame, the toggle takes its new place at once, with no frame run in
    // between. The calls to Set further down come after it has been seen for a while, and slide.
    toggle.GetNode().SetActive(true);
    toggle.Set(true);  // as a popup does that has just opened
    EXPECT_EQ(place(), 0);
    loop.Run(0.1);
    toggle.Set(false);
    loop.Run(0.5);
    EXPECT_EQ(place(), 1);
    EXPECT_FALSE(filler.ActiveSelf());

    // Half of the four tenths has passed, yet about three quarters of the way is done, since the
    // motion slows down: 1 - 0.5 * 0.5 = 0.75. The knob has come from 1 to 0.25 while the alpha
    // rose to 0.75.
    toggle.Set(true);
    loop.Run(0.2);
    EXPECT_NEAR(place(), 0.25, 0.06);
    EXPECT_NEAR(filler.Find<Image>()->render_alpha, 0.75, 0.06);
    // A jump to the finished place, 0, before turning back would fail the check 0.02 seconds
    // later.
    toggle.Set(false);  // turns back from where it is
    loop.Run(0.02);
    EXPECT_NEAR(place(), 0.3, 0.1);
    loop.Run(0.5);
    EXPECT_EQ(place(), 1);
    EXPECT_FALSE(filler.ActiveSelf());
}

TEST_F(Widgets, OfAGroupsTogglesOneIsOn) {
    auto& group = screen_->Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    std::string told;
    for (int i = 0; i < 3; ++i) {
        auto& toggle = Place("toggle", {i * 200.0, 0}, {100, 100}).Add<Toggle>();
        toggle.group = &group;
        toggle.changed.Add(&group, [&told, i](bool on) {
            told += char('0' + i);
            told += on ? '+' : '-';
        });
        toggles.push_back(&toggle);
    }
    // Toggle 0 goes on without telling, so the text begins with its 0- when toggle 1 takes over.
    // The old one reports before the new one.
    toggles[0]->SetSilently(true);
    Pointer::Tap(toggles[1]->GetNode());
    EXPECT_EQ(told, "0-1+");
    Pointer::Tap(toggles[1]->GetNode());  // the group needs one
    EXPECT_EQ(group.FirstOn(), toggles[1]);
    group.allow_none = true;
    Pointer::Tap(toggles[1]->GetNode());
    EXPECT_EQ(group.FirstOn(), nullptr);
    // Toggle 2 goes on while its node is off, and toggle 0 must still put it out, or two would be
    // on once the node is shown again.
    toggles[2]->GetNode().SetActive(false);
    toggles[2]->Set(true);
    toggles[0]->Set(true);
    EXPECT_FALSE(toggles[2]->On());  // hidden ones count too
    told.clear();
    group.AllOff(false);
    EXPECT_TRUE(told.empty() && !group.FirstOn());
}

TEST_F(Widgets, SlidersRunBothWays) {
    Node& node = Place("slider", {}, {400, 50});
    auto& slider = node.Add<Slider>();
    slider.handle = &node.AddChild("handle");
    slider.high = 10;
    slider.whole = true;
    std::vector<double> told;
    slider.changed.Add(&slider, [&](double value) { told.push_back(value); });
    Vec2 middle = Middle(node);
    // The width of 400 stands for 0 to 10, so a unit is 40 wide. Counted from the right, the
    // finger goes down at 80, which is 2, and ends at 320, which is 8. The 12 moves are half a
    // unit each, and rounding to whole numbers must not tell the same value twice.
    for (bool from_right : {true, false}) {
        slider.from_right = from_right;
        // Set back in silence, or the second round would begin by telling a 0.
        slider.Set(0, false);
        Drag(middle + Vec2{from_right ? 120.0 : -120.0, 0}, {from_right ? -240.0 : 240.0, 0}, 12);
        EXPECT_EQ(told, (std::vector<double>{2, 3, 4, 5, 6, 7, 8}));
        EXPECT_NEAR(slider.handle->rect.anchorMin.x, from_right ? 0.2 : 0.8, 1e-9);
        told.clear();
    }
    // 99 is brought down to high. A tap in the middle would give 5, so the 10 that remains shows
    // that the slider ignored it.
    slider.Set(99);
    EXPECT_EQ(slider.Value(), 10);
    slider.interactable = false;
    Pointer::Tap(middle);
    EXPECT_EQ(slider.Value(), 10);
}

namespace {

/// A list of 100 high rows behind a window of 400.
struct ScrollSample {
    ScrollView& view;
    Node& content;
    // Anchors and pivot hang the content from the top edge of the window, and the fitter makes it
    // as high as its rows. Its position.y therefore grows as the list scrolls down: ten rows are
    // 1000 high, and a window of 400 hides 600 of them.
    ScrollSample(Node& node, int rows) : view(node.Add<ScrollView>()), content(node.AddChild("content")) {
        content.rect.anchorMin = {0, 1};
        content.rect.anchorMax = {1, 1};
        content.rect.pivot = {0.5, 1};
        content.rect.sizeDelta = {0, 0};
        auto& column = content.Add<VerticalGroup>();
        column.expand_width = true;
        content.Add<SizeFitter>().height = SizeFitter::Fit::Preferred;
        view.content = &content;
        while (rows--)
            AddRow();
        Layout::Update();
    }
    // Does not update the layout; the constructor does so once, after its last row.
    Node& AddRow() {
        Node& row = content.AddChild("row");
        row.rect.SetSize({100, 100});
        return row;
    }
    double Offset() const { return content.rect.position.y; }
};

}  // namespace

TEST_F(Widgets, AListFollowsTheFingerStretchesAtItsEndAndSwingsBack) {
    ScrollSample list(Place("list", {}, {600, 400}), 10);
    double top = list.Offset();
    EXPECT_EQ(list.view.Vertical(), 1);
    int changes = 0;
    list.view.changed.Add(&list.view, [&](Vec2) { ++changes; });
    loop.Run(0.1);
    EXPECT_EQ(changes, 0);

    Vec2 middle = Middle(list.view.GetNode());
    Drag(middle, {0, 200}, 20, false);
    EXPECT_NEAR(list.Offset() - top, 180, 1);  // the first steps only begin the drag
    EXPECT_GT(changes, 15);
    Pointer::Up(middle + Vec2{0, 200});
    double released = list.Offset();
    loop.Run(5);
    EXPECT_GT(list.Offset(), released + 50);  // it ran on
    EXPECT_EQ(list.view.velocity, Vec2{});

    // Back at the top, a pull downwards leads past the end. The list gives way by 40 to 120 of the
    // finger's 200 and returns within a second of the release.
    list.view.SetVertical(1);
    Drag(middle, {0, -200}, 20, false);
    double stretched = top - list.Offset();
    EXPECT_GT(stretched, 40);
    EXPECT_LT(stretched, 120);  // less than the finger went
    Pointer::Up(middle - Vec2{0, 200});
    loop.Run(1);
    EXPECT_NEAR(list.Offset(), top, 0.5);

    list.view.movement = ScrollView::Movement::Clamped;
    Drag(middle, {0, -200}, 20);
    EXPECT_NEAR(list.Offset(), top, 1e-6);
}

TEST_F(Widgets, AListFadesOutWhereItHidesRows) {
    ScrollSample list(Place("list", {}, {600, 400}), 10);
    list.view.fade = 50;
    // low.y is the fade at the lower edge, high.y at the upper one. Both are as wide as what is
    // hidden beyond their edge, up to fade: scrolled by 20 the upper one is 20, by 220 it stays at
    // 50.
    const auto expect = [&](double lower, double upper) {
        EXPECT_EQ(list.view.FadingNow().low, (Vec2{0, lower}));
        EXPECT_EQ(list.view.FadingNow().high, (Vec2{0, upper}));
    };
    expect(50, 0);
    list.content.rect.position.y += 20;
    expect(50, 20);
    list.content.rect.position.y += 200;
    expect(50, 50);
    list.view.SetVertical(0);
    expect(0, 50);
    list.content.rect.position.y += 30;  // pulled past its end
    expect(0, 50);
    list.view.fade = 0;
    expect(0, 0);
}

TEST_F(Widgets, AMovingListStopsUnderAFingerAndByCode) {
    ScrollSample list(Place("list", {}, {600, 400}), 100);
    Vec2 middle = Middle(list.view.GetNode());
    for (bool byCode : {false, true}) {
        // Four moves of 37.5 make a quick flick, and the pause shows that the list runs on by
        // itself. With 100 rows it does not stop merely by reaching its end.
        Drag(middle, {0, 150}, 4);
        loop.Run(0.1);
        EXPECT_GT(list.view.velocity.y, 100);
        if (byCode)
            list.view.Stop();
        else
            Pointer::Down(middle);
        double stopped = list.Offset();
        loop.Run(0.5);
        EXPECT_EQ(list.Offset(), stopped);
        Pointer::Up(middle);
    }
}

TEST_F(Widgets, PlacesInAListHoldAtOnce) {
    ScrollSample list(Place("list", {}, {600, 400}), 3);
    EXPECT_EQ(list.view.Vertical(), 0);  // all of it is seen
    Node* last = nullptr;
    for (int i = 0; i < 17; ++i)
        last = &list.AddRow();
    // The 17 new rows have not been laid out yet, so SetVertical must take them into account
    // itself: 20 rows are 2000 high, and the end lies 1600 down instead of at the 0 that held for
    // three rows.
    list.view.SetVertical(0);  // in the same frame
    EXPECT_EQ(list.view.Vertical(), 0);
    auto seen = [&](const Node& row) {
        Area a = row.rect.WorldBounds(), v = list.view.GetNode().rect.WorldBounds();
        return a.y >= v.y - 0.01 && a.Top() <= v.Top() + 0.01;
    };
    EXPECT_TRUE(seen(*last));
    // At the end the window holds the last four rows, so the fifth is far above it. Once it is
    // revealed the sixth is in view too, and revealing that must not move the list.
    Node& fifth = list.content.Child(4);
    EXPECT_FALSE(seen(fifth));
    list.view.Reveal(fifth);
    EXPECT_TRUE(seen(fifth));
    double before = list.Offset();
    list.view.Reveal(list.content.Child(5));
    EXPECT_EQ(list.Offset(), before);  // it was in view
    list.view.SetVertical(0.25);
    EXPECT_NEAR(list.view.Vertical(), 0.25, 1e-9);
}

TEST_F(Widgets, AChatKeepsItsPlaceWhenOlderMessagesCome) {
    Node& node = Place("chat", {}, {600, 400});
    ScrollSample list(node, 10);
    // The view is off while keep_bottom changes, so it comes on with the setting in place.
    node.SetActive(false);
    list.view.keep_bottom = true;
    node.SetActive(true);
    list.view.SetVertical(0.5);
    loop.Frame();
    Node& read = list.content.Child(5);
    double before = read.rect.WorldBounds().y;
    // Five rows put first push the others down by 500 within the content. The view must scroll by
    // as much during the layout, or the message being read would jump. The row is fetched
    // beforehand because Child(5) is another one afterwards.
    for (int i = 0; i < 5; ++i)
        list.AddRow().MakeFirst();
    Layout::Update();
    EXPECT_NEAR(read.rect.WorldBounds().y, before, 0.01);
}

TEST_F(Widgets, ADragAcrossGoesToTheListAround) {
    Node& page = Place("page", {}, {800, 800});
    ScrollSample outer(page, 20);
    Node& strip = outer.AddRow();
    strip.MakeFirst();
    strip.Add<TouchArea>();
    auto& inner = strip.Add<ScrollView>();
    inner.horizontal = true;
    inner.vertical = false;
    Node& wide = strip.AddChild("wide");
    wide.rect.SetSize({3000, 100});
    inner.content = &wide;
    auto& slider = outer.content.Child(1).Add<Slider>();
    slider.GetNode().Add<TouchArea>();
    Layout::Update();

    double x = wide.rect.position.x, y = outer.Offset();
    Drag(Middle(strip), {0, 200});
    EXPECT_GT(outer.Offset(), y + 100);
    EXPECT_EQ(wide.rect.position.x, x);
    // Without the stop the list would run on from the last drag and spoil the comparison with y.
    outer.view.SetVertical(1);
    outer.view.Stop();
    Drag(Middle(strip), {-200, 0});
    EXPECT_LT(wide.rect.position.x, x - 100);
    EXPECT_NEAR(outer.Offset(), y, 1e-6);

    // The finger goes down in the middle of the slider but moves 200 along the list and only 10
    // across, so the list takes the drag.
    Drag(Middle(slider.GetNode()), {10, 200});
    EXPECT_EQ(slider.Value(), 0);  // a list that scrolls under the finger changes no slider
    EXPECT_GT(outer.Offset(), y + 100);
}

namespace {

class Typing : public Widgets {
protected:
    // Off() switches the node off before TextInput is added, and it comes on again once the label
    // is set, so the input starts with its label in place. Focus comes last, on an active field.
    Typing()
        : node(Place("input", {}, {600, 80})),
          label(node.AddChild("text").Add<Label>()),
          input(Off().Add<TextInput>()) {
        label.GetNode().rect.Stretch();
        label.style.align = Align::Start;
        label.style.wrap = false;
        label.style.overflow = Overflow::Visible;
        input.label = &label;
        node.SetActive(true);
        input.Focus();
    }
    Node& Off() {
        node.SetActive(false);
        return node;
    }
    void Press(InputKey key, int times = 1, bool shift = false) {
        while (times--)
            Keyboard::Press(key, shift);
    }
    // Measured within the label's text block, so it does not tell where the label itself has slid
    // to.
    double CaretX() { return label.Block()->CaretAt(input.caret).x; }

    // The order matters, as members are initialised in the order of declaration: label needs node,
    // and input is added through Off(), which uses node too.
    Node& node;
    Label& label;
    TextInput& input;
};

}  // namespace

TEST_F(Typing, LettersOfBothDirectionsAndEmojiAreEditedWhole) {
    Keyboard::Type("سلام Sam 👨‍👩‍👧");
    EXPECT_EQ(input.caret, input.Text().size());
    // The family is three emoji held together by two joiners, and one Backspace removes them
    // together.
    Press(InputKey::Backspace);
    EXPECT_EQ(input.Text(), "سلام Sam ");
    Press(InputKey::Right, 9);  // the start of a Persian text lies on the right
    EXPECT_EQ(input.caret, 0u);
    double start = CaretX();
    // Left goes forward in Persian text. The caret counts bytes of UTF-8 and the letter takes two,
    // hence the 2.
    Press(InputKey::Left);
    EXPECT_EQ(input.caret, 2u);
    EXPECT_LT(CaretX(), start);
    Press(InputKey::Delete);
    EXPECT_EQ(input.Text(), "سام Sam ");
    Press(InputKey::Left, 2, true);
    EXPECT_EQ(input.Selected(), "ام");
    Keyboard::Type("🇮🇷");
    EXPECT_EQ(input.Text(), "س🇮🇷 Sam ");
    Press(InputKey::Backspace);
    EXPECT_EQ(input.Text(), "س Sam ");
    Press(InputKey::SelectAll);
    Press(InputKey::Cut);
    EXPECT_EQ(input.Text(), "");
    Press(InputKey::Paste, 2);
    EXPECT_EQ(input.Text(), "س Sam س Sam ");
    Press(InputKey::Backspace, 99);
    EXPECT_EQ(input.Text(), "");
}

TEST_F(Typing, TheLimitCounts16BitUnitsAndCutsNoLetter) {
    // The limit counts as UTF-16 does: a Persian letter is 1, a simple emoji 2, the family 3 * 2 +
    // 2 joiners = 8, so with the x it needs 9. Text is dropped from the first letter that does not
    // fit, even if a later one would: a limit of 2 keeps the a but not the b. Zero means no limit.
    struct {
        int limit;
        const char* typed;
        const char* kept;
    } cases[] = {
        {3, "سلام", "سلا"},
        {3, "a😀b", "a😀"},
        {2, "a😀b", "a"},
        {4, "😀😀😀", "😀😀"},
        {7, "x👨‍👩‍👧", "x"},
        {9, "x👨‍👩‍👧", "x👨‍👩‍👧"},
        {0, "😀😀😀", "😀😀😀"},
    };
    for (auto& c : cases) {
        input.limit = c.limit;
        input.Set("");
        Keyboard::Type(c.typed);
        EXPECT_EQ(input.Text(), c.kept) << c.limit;
        input.Set(c.typed);
        EXPECT_EQ(input.Text(), c.kept);
    }
    input.limit = 3;
    input.Set("abc");
    // Caret and selection enclose ab, which frees two units: x and y fit beside the c, and z is
    // left out.
    input.caret = 0;
    input.selection = 2;
    Keyboard::Type("xyz");  // what it replaces makes room
    EXPECT_EQ(input.Text(), "xyc");
}

TEST_F(Typing, ContentsTakeWhatSuitsThem) {
    using Content = TextInput::Content;
    // kept is what Text() returns and shown is what the label displays. Digits are kept as Latin
    // ones even where Persian ones are shown, and a password or pin shows a dot for each letter.
    struct {
        Content content;
        const char* typed;
        const char* kept;
        const char* shown;
    } cases[] = {
        {Content::Integer, "-۱۲a3٤.5", "-12345", "-۱۲۳۴۵"},
        {Content::Decimal, "۱۲٫۵.0", "12.50", "۱۲.۵۰"},
        {Content::Alphanumeric, "کدAb-۱۲", "Ab12", "Ab12"},
        {Content::Id, "\u2068ZUV-۰۰۱۰۱\u2069 ", "ZUV-00101", "ZUV-00101"},
        {Content::Id, "+۹۸ ۹۱۲\u00A0۳۴۵", "+98912345", "+98912345"},
        {Content::Standard, "شب\u200Cگرد علي\u200F", "شب\u200Cگرد علی", "شب\u200Cگرد علی"},
        {Content::Email, "sara@@x.ir ۷", "sara@x.ir7", "sara@x.ir7"},
        {Content::Name, " سارا  رضایی7!", "سارا رضایی", "سارا رضایی"},
        {Content::Password, "رمز1", "رمز1", "••••"},
        {Content::Pin, "12x۳", "123", "•••"},
        {Content::Standard, "یک\nدو", "یک دو", "یک دو"},
    };
    for (auto& c : cases) {
        input.content = c.content;
        input.Set("");
        // Read moves at past one code point, so substr cuts out exactly that one. A rule such as
        // the single @ must then hold against what the field already contains, while Set gets the
        // text in one piece and must come to the same result.
        for (std::size_t at = 0; std::string_view(c.typed).size() > at;) {  // key by key
            std::size_t from = at;
            utf8::Read(c.typed, at);
            Keyboard::Type(std::string_view(c.typed).substr(from, at - from));
        }
        EXPECT_EQ(input.Text(), c.kept);
        EXPECT_EQ(label.Text(), c.shown);
        input.Set(c.typed);
        EXPECT_EQ(input.Text(), c.kept);
    }
    Device::Get().SetClipboard("before");
    input.content = Content::Password;
    input.Set("secret");
    Press(InputKey::SelectAll);
    Press(InputKey::Copy);
    EXPECT_EQ(Device::Get().Clipboard(), "before");
}

TEST_F(Typing, InAnotherLanguageTheCaretStaysAtItsLetter) {
    Texts::SetLocale("en");
    // The Persian percent sign takes two bytes, the Latin one a single byte. If the label swapped
    // it, as plain labels do in English, the byte places after it would be off by one.
    input.Set("50٪ off");
    EXPECT_EQ(label.Block()->Plain(), label.Text()) << "each place in it is the same letter";
    const double end = CaretX();
    Press(InputKey::Left);
    EXPECT_EQ(input.caret, input.Text().size() - 1);
    EXPECT_LT(CaretX(), end);
    Texts::SetLocale("fa");
}

TEST_F(Typing, TheCaretOfAnEmptyFieldLiesOnNoLetterOfTheHint) {
    Label& hint = node.AddChild("hint").Add<Label>();
    hint.GetNode().rect.Stretch();
    input.placeholder = &hint;
    const auto& caret = *node.FindBelow<TextCaret>();
    for (const char* text : {"کد هدیه", "Gift code"}) {
        hint.SetText(text);
        // With both centred, a caret in the middle of the empty field would stand among the
        // letters of the hint.
        hint.style.align = label.style.align = Align::Center;
        loop.Frame();
        const Area letters = hint.Block()->Ink(), place = caret.Place(input);
        const double begin = hint.BlockCorner().x + letters.x;
        EXPECT_TRUE(place.x >= begin + letters.w || place.Right() <= begin) << text;
    }
    Keyboard::Type("12");
    EXPECT_NEAR(caret.Place(input).Center().x, label.BlockCorner().x + CaretX(), 1) << "the hint has gone";
}

TEST_F(Typing, SubmitsAndEndsOnce) {
    std::string told;
    input.submitted.Add(&input, [&](std::string text) { told += "submit:" + text + " "; });
    input.ended.Add(&input, [&](std::string text) { told += "end:" + text + " "; });
    Keyboard::Type("بله");
    Press(InputKey::Enter);
    EXPECT_EQ(told, "submit:بله end:بله ");
    EXPECT_FALSE(input.Focused());
    told.clear();
    Pointer::Tap(node);
    EXPECT_TRUE(input.Focused());
    Pointer::Tap({5, 5});
    EXPECT_EQ(told, "end:بله ");
    input.multiline = true;
    input.Focus();
    // Equal places mean that nothing is selected, so Enter puts its line break before the word and
    // replaces none of it.
    input.caret = input.selection = 0;
    Press(InputKey::Enter);
    EXPECT_EQ(input.Text(), "\nبله");
    node.SetActive(false);
    EXPECT_EQ(Keyboard::Focused(), nullptr);
}

TEST_F(Typing, ATapSetsTheCaretAndLongTextsFollowIt) {
    input.Set("یکی بود یکی نبود");
    loop.Frame();
    Vec2 corner = label.BlockCorner();
    auto block = label.Block();
    for (std::size_t at : {std::size_t(0), std::string("یکی ").size(), input.Text().size()}) {
        auto caret = block->CaretAt(at);
        // The block's top counts downwards, hence the minus signs. The tap falls a pixel beside
        // the caret, on a letter: to the left at the start, since Persian begins at the right, and
        // to the right at the other two places.
        Pointer::Tap(LocalToScreen(label.GetNode(),
                                   {corner.x + caret.x + (at ? 1 : -1), corner.y - caret.top - caret.height / 2}));
        EXPECT_EQ(input.caret, at);
    }
    std::string tale;
    for (int i = 0; i < 20; ++i)
        tale += "غیر از خدا هیچکس نبود ";
    input.Set(tale);
    // Takes the caret through the label into the field's own measure, which shows whether the
    // label slid to keep it in view: within 40 of the left edge at the end of the tale, and of the
    // right edge after Home.
    auto caretPlace = [&] { return label.GetNode().rect.ToParent() * Vec2{label.BlockCorner().x + CaretX(), 0}; };
    Area room = node.rect.Local();
    EXPECT_TRUE(caretPlace().x > room.x && caretPlace().x < room.x + 40) << caretPlace().x;
    Press(InputKey::Home);
    EXPECT_NEAR(label.GetNode().rect.position.x, 0, 5);
    EXPECT_TRUE(caretPlace().x < room.Right() + 1 && caretPlace().x > room.Right() - 40);
}

TEST_F(Widgets, ADropDownOpensItsListAndTakesAChoice) {
    Node& node = Place("drop", {0, -800}, {400, 80});
    auto& drop = node.Add<DropDown>();
    drop.caption = &node.AddChild("caption").Add<Label>();
    drop.SetOptions({{"یک"}, {"دو"}, {"سه"}});
    EXPECT_EQ(drop.caption->Text(), "یک");
    // -1 is no index, so the 2 expected later can come only from the listener.
    int told = -1;
    drop.changed.Add(&drop, [&](int index) { told = index; });
    Pointer::Tap(node);
    EXPECT_TRUE(drop.Shown());
    loop.Frame();
    auto* scroll = world.Find<ScrollView>();
    Area panel = scroll->GetNode().Parent()->rect.WorldBounds(), own = node.rect.WorldBounds();
    EXPECT_GT(panel.y, own.Top());  // no room below
    Pointer::Tap(scroll->content->Child(2));
    EXPECT_EQ(told, 2);
    EXPECT_EQ(drop.caption->Text(), "سه");
    EXPECT_FALSE(drop.Shown());
    loop.Frame();
    Pointer::Tap(node);
    Pointer::Tap({10, 10});
    EXPECT_FALSE(drop.Shown());
    EXPECT_EQ(drop.Value(), 2);
}

TEST_F(Widgets, RowsAreUsedAgain) {
    auto pool = Make<RowPool>(*screen_, "Spinner");
    Node& first = pool->Take();
    Node& second = pool->Take();
    pool->Give(first);
    EXPECT_FALSE(first.ActiveSelf());
    // A row that was given back is used before a new one is made, and goes behind those in use,
    // hence the larger index.
    EXPECT_EQ(&pool->Take(), &first);
    EXPECT_GT(first.Index(), second.Index());
    // A row can be destroyed while the pool counts it as in use. GiveAll must leave it out, so
    // that Take returns the first row and not a dead one.
    second.Destroy();
    loop.Frame();
    pool->GiveAll();
    EXPECT_EQ(pool->InUse().size(), 0u);
    EXPECT_EQ(&pool->Take(), &first);
}

TEST_F(Widgets, TextsOfAnotherLanguageReadLeftToRightWithLatinDigits) {
    Texts::SetLocale("en");
    struct Case {
        const char *text, *shown;
        bool endsAtRight;  // the last letter lies to the right of the first
    };
    // A Persian name does not turn an English sentence round. Digits become Latin in an English
    // sentence and in a text without letters, but stay as they are in a Persian one.
    for (const Case& expected : {Case{"Pay ۱٬۲۰۰ coins?", "Pay 1,200 coins?", true},
                                 {"سارا joined!", "سارا joined!", true},
                                 {"سارا ۷۷", "سارا ۷۷", false},
                                 {"آره، باشه ok", "آره، باشه ok", false},
                                 {"۲۰٪", "20%", true}}) {
        auto& label = Place("Label", {}, {600, 80}).Add<Label>();
        label.SetText(expected.text);
        EXPECT_EQ(label.Block()->Plain(), expected.shown);
        const auto& letters = label.Block()->Glyphs();
        EXPECT_EQ(letters.back().x > letters.front().x, expected.endsAtRight) << expected.text;
    }
    // EXPECT lets a test go on after a failure, so the locale is set back in that case too.
    Texts::SetLocale("fa");
}

TEST_F(Widgets, ATextForReadingBeginsWhereItsLanguageDoes) {
    auto& label = Place("Label", {}, {900, 80}).Add<Label>();
    const auto leftEnd = [&](const char* locale, const char* text, Align align) {
        Texts::SetLocale(locale);
        label.style.align = align;
        label.SetText(text);
        return label.Block()->Glyphs().front().x;
    };
    EXPECT_LT(leftEnd("en", "Closed", Align::Reading), 10);
    EXPECT_GT(leftEnd("en", "Open", Align::Start), 450) << "a lone name stays on its side of the row";
    EXPECT_GT(leftEnd("fa", "بسته", Align::Reading), 450);
    // The direction concerns the order of the letters; the side still follows the locale.
    label.style.direction = Direction::LeftToRight;
    EXPECT_GT(leftEnd("fa", "G-1042", Align::Reading), 450) << "what is typed stands where the hint did";
}

TEST_F(Widgets, PersianTextsHavePersianDigits) {
    // The keys are pointers, so the cases run in the order of addresses and must not depend on
    // each other. ZUV-001 keeps its digits while the 25 in the same sentence changes.
    for (auto [text, shown] : std::map<const char*, const char*>{{"1", "۱"},
                                                                 {"25%", "۲۵٪"},
                                                                 {"X3", "X3"},
                                                                 {"شناسهٔ ZUV-001 تا 25 روز", "شناسهٔ ZUV-001 تا ۲۵ روز"},
                                                                 {"gg 10 wp", "gg 10 wp"}}) {
        auto& label = Place("Label", {}, {900, 80}).Add<Label>();
        label.SetText(text);
        EXPECT_EQ(label.Block()->Plain(), shown);
        label.style.direction = Direction::LeftToRight;
        EXPECT_EQ(label.Block()->Plain(), text);
    }
}

TEST(Utf8Test, LettersAndUnits) {
    EXPECT_EQ(utf8::Units("aس😀"), 4);
    std::string broken = "a\xFF\xE2\x82z";
    // 0xFF occurs nowhere in UTF-8, so it reads as the replacement character and the place moves
    // on by a single byte, from 1 to 2.
    std::size_t at = 1;
    EXPECT_EQ(utf8::Read(broken, at), 0xFFFDu);
    EXPECT_EQ(at, 2u);
    std::string text;
    // One letter for each length in UTF-8, from one byte to four.
    for (char32_t c : {U'a', U'\u0633', U'\u20AC', U'\U0001F600'})
        utf8::Append(text, c);
    EXPECT_EQ(text, "aس€😀");
    EXPECT_EQ(utf8::PersianDigits("7٤x"), "۷۴x");
    EXPECT_EQ(utf8::LatinDigits("۷٤x"), "74x");
}

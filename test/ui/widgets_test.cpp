/*
 * Builds small widgets from JSON text and drives them with simulated taps, typing and time, then
 * checks sizes, positions, events and what the recording device caught. Each test builds its
 * nodes, lets the loop run for a chosen time, and looks at the result just before or just after a
 * moment that matters. The times therefore belong together: changing a delay or one run shifts the
 * checks after it.
 */
#include "test/support/recording_device.h"
#include "test/support/screen_test.h"
#include "ui/rtl/input_field_controller.h"
#include "ui/rtl/rtl_curved_text.h"
#include "ui/toasts/toasts.h"
#include "ui/widgets/btn_open_link.h"
#include "ui/widgets/bubble_handler.h"
#include "ui/widgets/button_blocker.h"
#include "ui/widgets/button_pointer_down.h"
#include "ui/widgets/daru_path_move.h"
#include "ui/widgets/tab_selection_motion.h"
#include "ui/widgets/zolvane_id_btn.h"

using namespace engine;
using namespace ui;

namespace {

struct SmallWidgets : test::ScreenTest {
    test::RecordingDevice device;
    Node& Build(std::string_view text) {
        Json json = Json::Parse(text);
        // The default name is what lets a test reach its only widget with Tap("Widget").
        if (!json.Has("name")) json.Set("name", "Widget");
        return Template(json).Build(*screen);
    }
};

TEST_F(SmallWidgets, ACanvasWithAMainCameraFinderStaysOnTheScreen) {
    const Json json = Json::Parse(R"({"name": "Overlay", "Canvas": {"mode": "World"}, "MainCameraFinder": {}})");
    Node& overlay = Template(json).Build(world.Lasting());
    Node& camera = world.Lasting().AddChild("Camera");
    camera.Add<Camera>();
    // With the camera this far to the side, the overlay's origin is in the middle of the screen
    // only if the canvas goes by the camera and not by its own place in the world.
    camera.rect.position.x = 5000;
    loop.Frame();
    EXPECT_NEAR(LocalToScreen(overlay, {}).x, Screen::width / 2., 1e-6);
}

TEST_F(SmallWidgets, ATabJumpsFirstThenGrowsFromItsBottomEdge) {
    Node& node = Build(R"({"size": [200, 100], "Panel": {}})");
    Panel* tab = node.Find<Panel>();
    loop.Frame();
    // Taken before the first Show, as the edge that must stay put while the height changes.
    const double bottom = node.rect.WorldBounds().y;
    TabSelectionMotion::Show(tab, true, TabGrowth::FromBottom);
    // No frame runs between Show and this check, so the jump to 1.08 has to happen within the call
    // itself.
    EXPECT_DOUBLE_EQ(node.rect.scale.y, 1.08);
    EXPECT_NEAR(node.rect.WorldBounds().y, bottom, 1e-6);

    // The way back takes time: after 0.1 s the scale must be strictly between 1 and 1.08.
    TabSelectionMotion::Show(tab, false, TabGrowth::FromBottom);
    loop.Run(0.1);
    EXPECT_GT(node.rect.scale.y, 1);
    EXPECT_LT(node.rect.scale.y, 1.08);
    EXPECT_NEAR(node.rect.WorldBounds().y, bottom, 1e-6);
    // Hiding the tab halfway must put it at 1 at once, again without a frame in between.
    node.SetActive(false);
    EXPECT_EQ(node.rect.scale.y, 1);
}

TEST_F(SmallWidgets, TabsThatAreTappedQuicklyEndAtTheirRestingSizes) {
    Node& bar = Build(R"({"template": "Tab_Bar", "children": [
        {"name": "A", "template": "Tab", "Toggle": {"group": "..", "on": true}},
        {"name": "B", "template": "Tab", "Toggle": {"group": ".."}}]})");
    for (Toggle* tab : bar.FindAll<Toggle>())
        TabSelectionMotion::Follow(*tab);
    Settle();
    // Five taps of 0.15 s each, some on the tab that is already on. B comes last, so B must end
    // large and A at its normal size.
    for (const char* name : {"B", "A", "A", "B", "B"}) {
        const Vec2 middle = CanvasOf(bar)->WorldToScreen(bar.At(name).rect.WorldPosition());
        Pointer::Down(middle);
        loop.Run(0.1);
        Pointer::Up(middle);
        loop.Run(0.05);
    }
    Settle(1);
    Picture("tabs");
    EXPECT_NEAR(bar.At("A").rect.scale.x, 1, 1e-3);
    EXPECT_NEAR(bar.At("B").rect.scale.x, 1.08, 1e-3);
}

TEST_F(SmallWidgets, ABlockedButtonIgnoresTapsAndRecoversAlsoWhileHidden) {
    Node& node = Build(R"({"template": "Button_Gold", "ButtonBlocker": {"delay": 1}, "ButtonPointerDown": {}})");
    std::string heard;
    node.Find<ButtonPointerDown>()->PointerDown.Add(&node, [&] { heard += "down "; });
    node.Find<Button>()->clicked.Add(&node, [&] { heard += "click "; });
    Settle();
    Pointer::Tap(node);
    // The second tap comes 0.9 s into a block of 1 s, so neither the press nor the click may be
    // heard.
    loop.Run(0.9);
    Pointer::Tap(node);
    EXPECT_EQ(heard, "down click ");
    // The block runs out while the button is hidden: 0.9 + 0.2 s is more than its delay of 1 s.
    node.SetActive(false);
    loop.Run(0.2);
    node.SetActive(true);
    Tap("Widget");
    EXPECT_EQ(heard, "down click down click ");
}

TEST_F(SmallWidgets, TheIdButtonCopiesTheIdWithoutItsCaption) {
    foundation::ServiceLocator::Register(Make<ToastController>());
    Node& node =
        Build(R"({"template": "Button_Gold", "ZolvaneIdBtn": {"idText": "Text"}, "Button": {"click": "Execute"}})");
    // The first text loses everything up to the colon and the space; the second has no colon and
    // is copied whole.
    for (auto [shown, copied] : {std::pair{"شناسه: ZUV-1234", "ZUV-1234"}, {"id zuv-1", "id zuv-1"}}) {
        node.FindBelow<Label>()->SetText(shown);
        node.Find<Button>()->Click();
        EXPECT_EQ(device.clipboard, copied);
    }
    EXPECT_TRUE(Shows("کپی شد"));
}

TEST_F(SmallWidgets, LinkButtonsOpenTheirLinks) {
    Build(R"({"name": "Site", "Panel": {}, "BtnOpenLink": {"Link": "https://a.example"}})");
    // Set apart from the first button, so that each tap meets one button only.
    Build(R"({"name": "Once", "at": [0, 300], "Panel": {}, "BtnOpenLinkOneoffReward": {"Link": "https://b.example"}})");
    Tap("Site");
    Tap("Once");
    EXPECT_EQ(device.links, (std::vector<std::string>{"https://a.example", "https://b.example"}));
}

TEST_F(SmallWidgets, ABubbleThatIsOpenedAgainStartsItsTimeAgain) {
    // The reference turns false once the node is destroyed, which the last check relies on.
    const Ref<Node> node = &Build(R"({"BubbleHandler": {"shouldDestroyAfterClosing": true}})");
    auto& bubble = *node->Find<BubbleHandler>();
    node->rect.scale = {0, 0};
    bubble.OpenMessageBubble();
    loop.Run(1);
    bubble.OpenMessageBubble();
    // Now 3.4 s after the first opening but 2.4 s after the second. Closing starts between 2.4 and
    // 2.7 s after an opening, so a time that still counted from the first would show here.
    loop.Run(2.4);
    EXPECT_EQ(node->rect.scale.x, 1);
    loop.Run(0.3);
    EXPECT_LT(node->rect.scale.x, 1);
    bubble.OpenMessageBubble();  // while it closes
    loop.Run(2.4);
    EXPECT_EQ(node->rect.scale.x, 1);
    loop.Run(0.8);
    EXPECT_FALSE(node);
}

TEST_F(SmallWidgets, APathMoveLeavesItsLineArrivesAndFadesAway) {
    const Ref<Node> node = &Build(R"({"Image": {"sprite": "coin"}, "DaruPathMove": {"image": "."}})");
    loop.Frame();
    node->Find<DaruPathMove>()->Setup({0, 0}, {400, 0}, 1);
    // Both ends have y = 0, so any height on the way shows the bend.
    loop.Run(0.66);
    EXPECT_GT(std::abs(node->rect.WorldPosition().y), 10);
    loop.Run(0.8);
    EXPECT_NEAR((node->rect.WorldPosition() - Vec2{400, 0}).Length(), 0, 0.01);
    // Three full turns, 3 * 360, kept as they are and not folded back to 0.
    EXPECT_EQ(node->rect.rotation, 1080);
    EXPECT_NEAR(node->Find<Image>()->color.a, 0.5, 0.1);
    loop.Run(0.7);
    EXPECT_FALSE(node);
}

TEST_F(SmallWidgets, CurvedTextRisesInTheMiddleByItsLength) {
    auto& text = *Build(R"({"size": [900, 100], "RTLCurvedText": {"look": "title", "text": "جشن بزرگ شب یلدا"}})")
                      .Find<RTLCurvedText>();
    EXPECT_EQ(text.RiseAt(0), 0);
    // The text has 16 characters, spaces included, and each adds 5 to the rise in the middle.
    EXPECT_EQ(text.RiseAt(0.5), 5 * 16);
    EXPECT_EQ(text.RiseAt(1), 0);
    text.SetCurve(2);
    // By the same rule curve 2 gives 2 * 16 = 32 in the middle, and a quarter of the way is half
    // of that.
    EXPECT_EQ(text.RiseAt(0.25), 16);
    Picture("curved_text");
}

TEST_F(SmallWidgets, AGrowingFieldFollowsItsTextUpToItsLimit) {
    Node& field = Templates::Build("Input_Growing", *screen);
    TextInput& input = *field.Find<TextInput>();
    // Typing goes to the focused field and adds to what is there, so the calls below build one
    // text and their order matters.
    const auto heightAfterTyping = [&](const char* text) {
        Keyboard::Type(text);
        Settle();
        return field.rect.Size().y;
    };
    input.Focus();
    const double empty = heightAfterTyping("");
    const Vec2 textPosition = input.label->GetNode().rect.position;
    EXPECT_EQ(heightAfterTyping("سلام"), empty);
    EXPECT_GT(heightAfterTyping("\nخوبی؟"), empty + 30);
    EXPECT_NEAR(input.label->GetNode().rect.position.y, textPosition.y, 5) << "the first line stays in view";
    Picture("growing_field");
    // Six lines by now, more than fit: the height stops at exactly 280.
    EXPECT_EQ(heightAfterTyping("\n۳\n۴\n۵\n۶"), 280);
    input.Set("");
    EXPECT_EQ(heightAfterTyping(""), empty);
}

}  // namespace

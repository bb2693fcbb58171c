/*
 * Drives popups through a real screen: each test opens them with Open or OpenPopup, then acts by
 * taps, the back button or direct calls, and reads the outcome from the popup list, the picture or
 * a log of callbacks. Popup_Rate is the sample popup; it gives 5 on its button and leaves the
 * answer at its default otherwise. Opening and closing take time, so a test calls Settle or runs
 * the loop for a stated span before it checks. The later tests look inside the motion itself:
 * scales, scrim darkness, touch blocking and the order of callbacks.
 */
#include "ui/popups/base_popup.h"
#include "engine/draw/sprite.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "test/support/screen_test.h"
#include "ui/loading/popup_loading.h"
#include "ui/popups/popup_registry.h"

using namespace engine;
using namespace ui;

namespace {

/// A popup as features write them, with a look that is made from its fields.
class Popup_Rate final : public BasePopup, public Answers<int> {
public:
    static const TypeOf<Popup_Rate> type;
    Popup_Rate& Setup(const std::string& text) {
        question->SetText(text);
        return *this;
    }
    // Give stands before Close, so the answer is already 5 when the popup ends. Ends that bypass
    // this handler leave the int at 0.
    void OnCreate() override {
        BasePopup::OnCreate();
        send->clicked.Add(this, [this] {
            Give(5);
            Close();
        });
    }
    Ref<Label> question;
    Ref<Button> send;
};
// The field names given here are also the node names that the tests tap, such as "send", so
// renaming one breaks the taps.
const TypeOf<Popup_Rate> Popup_Rate::type{
    "Test.Popup_Rate", {Base<BasePopup>(), Field("question", &Popup_Rate::question), Field("send", &Popup_Rate::send)}};

struct BasePopupTest : test::ScreenTest {
    std::vector<std::string> events;
    // The callback belongs to the screen, not to a popup, because it has to work while the popup
    // that calls it is going away.
    Callback<void()> Note(std::string what) {
        return {screen.Get(), [this, what] { events.push_back(what); }};
    }
};

TEST_F(BasePopupTest, GivesItsAnswerHoweverItEnds) {
    for (auto [way, answer] :
         std::map<std::string, int>{{"send", 5}, {"Close", 0}, {"Scrim", 0}, {"back", 0}, {"scene", 0}}) {
        auto& popup = Open<Popup_Rate>().Setup("بازی را دوست داشتی؟");
        Picture("rate");
        // The result is taken before the popup is ended, since afterwards the reference may point
        // at a destroyed popup.
        auto result = popup.Answer();
        EXPECT_TRUE(Shows("دوست داشتی"));
        if (way == "back")
            PressBack();
        else if (way == "scene")
            popups->CloseAllPopups();
        else if (way == "Scrim")
            Pointer::Tap(Vec2{270, 20});
        else
            Tap(way);
        EXPECT_EQ(Result(result), answer) << way;
        Settle();
        EXPECT_EQ(popups->GetOpenPopupCount(), 0u) << way;
    }
}

TEST_F(BasePopupTest, TheSecondTapOfADoubleTapDoesNothing) {
    // These are moments after opening at which the second tap lands on the scrim: at once, during
    // the opening motion and shortly after it. Even at 0.4 s the tap must not close the popup.
    for (double seconds : {0.0, 0.18, 0.4}) {
        auto& popup = *popups->OpenPopup<Popup_Rate>();
        if (seconds > 0) loop.Run(seconds);
        Pointer::Tap(Vec2{270, 20});
        Settle();
        EXPECT_EQ(popups->CurrentPopup(), &popup) << seconds;
        popups->CloseAllPopups();
    }
}

TEST_F(BasePopupTest, ATapBesideOneWithAFieldKeepsWhatWasTyped) {
    auto& popup = Open<Popup_Rate>();
    // An input field anywhere in the body changes what a tap on the scrim does: it no longer
    // closes the popup. The back button still does, as the end of this test shows.
    Templates::Build("Input", popup.GetNode().At("Panel/Body"));
    Settle();
    Pointer::Tap(Vec2{270, 20});
    Settle();
    EXPECT_EQ(popups->CurrentPopup(), &popup);
    PressBack();
    Settle();
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(BasePopupTest, OneThatMustBeAnsweredStays) {
    auto& popup = Open<Popup_Rate>();
    popup.DisableBackgroundClose().DisableBackButton();
    Settle();
    Pointer::Tap(Vec2{270, 20});
    PressBack();
    EXPECT_EQ(popups->CurrentPopup(), &popup);
}

TEST_F(BasePopupTest, OnlyTheNewestShowsAndTheOthersComeBack) {
    // Joins the texts of the questions that are on screen, so two visible popups would give two
    // letters and fail the comparison.
    const auto shown = [&] {
        std::string questions;
        for (auto* popup : world.FindAll<Popup_Rate>())
            if (popup->question->OnScreen()) questions += popup->question->Text();
        return questions;
    };
    for (const char* letter : {"الف", "ب", "پ"}) {
        Open<Popup_Rate>().Setup(letter);
        Settle();
        EXPECT_EQ(shown(), letter);
    }
    // Closing the middle popup, which is hidden, must leave the visible one alone. It must also
    // drop out of the order, so that the first question follows the third.
    Ref<foundation::Page> second = popups->OpenPopups()[1];
    popups->ClosePopup(second.Get());
    Settle();
    EXPECT_EQ(shown(), "پ");
    Tap("send");
    EXPECT_EQ(shown(), "الف");

    auto& loading = Open<Popup_Loading>().Setup("یک لحظه", 0, {});
    Settle();
    EXPECT_EQ(shown(), "الف") << "a wait doesn't take away what the player was doing";
    // The list starts with the newest, so index 1 is the question under the loading popup. With it
    // gone, the loading popup is the one left for the next to cover.
    popups->ClosePopup(popups->OpenPopups()[1].Get());
    auto& upper = Open<Popup_Rate>().Setup("ت");
    const auto* spinner = loading.GetNode().Named("Spinner")->FindBelow<Graphic>();
    Settle();
    EXPECT_FALSE(spinner->OnScreen());
    upper.Close();
    Settle();
    EXPECT_TRUE(spinner->OnScreen()) << "it still blocks touches";
}

/// How much of a white screen shows beside the popups, from 0 to 255.
int LightBesidePopups() { return int(App::Picture()->Pixels()[0] & 255); }

TEST_F(BasePopupTest, TheScreenBehindKeepsItsDarknessWhileOneFollowsAnother) {
    // The page fills the screen with a plain panel, so the corner pixel that is measured shows the
    // scrim's darkness and no popup.
    Node& page = screen->AddChild("Page");
    page.rect.Stretch();
    page.Add<Panel>().style = "plain";
    Open<Popup_Rate>();
    Settle();
    const int light = LightBesidePopups();
    EXPECT_LT(light, 160);
    // Checks 45 frames of 1/60 s, which is 0.75 s and longer than a popup's motion. A flicker of
    // more than 3 steps of 255 in a single frame fails.
    const auto holds = [&](const std::string& when) {
        for (int frame = 0; frame < 45; ++frame) {
            loop.Run(1.0 / 60);
            EXPECT_NEAR(LightBesidePopups(), light, 3) << when << ", frame " << frame;
        }
    };
    auto& upper = Open<Popup_Rate>();
    holds("one opens over another");
    upper.Close();
    holds("the upper one closes");
    // The next popup opens while the previous one is still closing, so one scrim has to take over
    // from the other without a lighter frame between them.
    popups->CurrentPopup()->Close();
    Open<Popup_Rate>();
    holds("one takes another's place");
    popups->CurrentPopup()->Close();
    Settle();
    EXPECT_EQ(LightBesidePopups(), 255);
}

TEST_F(BasePopupTest, ClosesOnceAndTellsAllWhoAsked) {
    Ref<Popup_Rate> popup = &Open<Popup_Rate>();
    Settle();
    // The second Close must neither restart the motion nor drop its callback. At 0.27 s the popup
    // still lives; 0.1 s later it is past the full 0.3 s, and the callbacks have run in the order
    // they were given, ahead of the back button event.
    popup->Close(Note("first"), 0.1f);
    popup->Close(Note("second"));
    loop.Run(0.27);
    EXPECT_TRUE(popup && events.empty()) << "the motion takes 0.1 s + 0.2 s";
    popups->OnBackButton.Add(screen.Get(), [this](foundation::Page*) { events.push_back("gone"); });
    loop.Run(0.1);
    EXPECT_EQ(events, (std::vector<std::string>{"first", "second", "gone"}));
    EXPECT_FALSE(popup);
}

TEST_F(BasePopupTest, RegistryClosesAllThatAreOn) {
    // With no popup open there is no motion to wait for, so the callback runs before the call
    // returns.
    PopupRegistry::CloseAllImmediate(Note("none"));
    EXPECT_EQ(events.size(), 1u);
    for (int i = 0; i < 3; ++i)
        Open<Popup_Rate>();
    // A hidden popup leaves the registry's count but stays in the popup list. CloseAll therefore
    // closes two of the three, and one is still open at the end.
    popups->CurrentPopup()->SetVisible(false);
    EXPECT_EQ(PopupRegistry::Count(), 2);
    PopupRegistry::CloseAll(0, Note("all"));
    EXPECT_EQ(events.size(), 1u);
    Settle();
    EXPECT_EQ(events, (std::vector<std::string>{"none", "all"}));
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
}

TEST_F(BasePopupTest, ContentSquashesAndSettles) {
    auto& popup = Open<Popup_Rate>();
    Node& panel = popup.GetNode().At("Panel");
    Node& blocker = popup.GetNode().At("Blocker");
    auto* scrim = popup.GetNode().At("Scrim").Find<Graphic>();
    // The opening motion starts from a panel at 0.7 and a clear scrim, with the blocker on to keep
    // touches away until the panel is at rest.
    EXPECT_EQ(panel.rect.scale.x, 0.7f);
    EXPECT_EQ(scrim->color.a, 0);
    EXPECT_TRUE(blocker.Active());
    // 0.1925 s is eleven steps of 0.0175 s, which lands on the squash: 1.06 * 1.14 is about 1.21
    // wide and 1.06 * 0.86 about 0.91 high.
    loop.Run(0.1925, 0.0175);
    EXPECT_NEAR(panel.rect.scale.x, 1.06 * 1.14, 0.01);
    EXPECT_NEAR(panel.rect.scale.y, 1.06 * 0.86, 0.01);
    loop.Run(0.2);
    EXPECT_EQ(panel.rect.scale, (Vec2{1, 1}));
    EXPECT_EQ(scrim->color.a, 1);
    EXPECT_FALSE(blocker.Active());

    // Switched off in mid-motion, it comes back anew and lets touches through again.
    popup.Close();
    // This is half of the 0.2 s closing motion. Hiding the popup here has to cancel the close as
    // well, or it would vanish after being shown again.
    loop.Run(0.1);
    popup.SetVisible(false);
    popup.SetVisible(true);
    Settle();
    EXPECT_EQ(panel.rect.scale, (Vec2{1, 1}));
    EXPECT_FALSE(blocker.Active());
    EXPECT_EQ(popups->CurrentPopup(), &popup);
}

TEST_F(BasePopupTest, ScaleCanFollowTheScreensShape) {
    auto& motion = screen->AddChild("popup").Add<BasePopupAnimationWithCustomScaler>();
    motion.contentTransform = &motion.GetNode();
    Screen::Resize(900, 2000);
    // The screen is 900 by 2000, so the 0.7 is multiplied by height over width, 20/9, which gives
    // about 1.56.
    EXPECT_NEAR(motion.GetTargetScale(), 0.7 * 20 / 9, 1e-6);
    motion.keepScreenShare = true;  // the canvas keeps its width, so the popup does
    EXPECT_NEAR(motion.GetTargetScale(), 0.7 / 0.5625, 1e-6);
    screen->Find<Canvas>()->match = 1;
    // With match at 1 the canvas follows the height, so the share of the width shrinks by 0.45 /
    // 0.5625 = 0.8: from about 1.244 to 0.996.
    EXPECT_NEAR(motion.GetTargetScale(), 0.7 / 0.5625 * 0.45 / 0.5625, 1e-6);
}

}  // namespace

/*
 * Checks what the player sees while waiting: the loading overlay, the loading bar and the toasts.
 * Each fixture registers its controller in the service locator, so the short forms Loading and
 * Toast reach the same object that the test calls directly. Time is advanced by running the loop,
 * and what is then visible tells whether a countdown, a bar or a toast has ended. Separate checks
 * cover the breaking of long lines.
 */
#include "test/support/screen_test.h"
#include "ui/loading/loading_bar.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/toasts.h"
#include "ui/toasts/toasts_parent.h"

using namespace ui;
using foundation::ServiceLocator;

namespace {

struct LoadingOverlayTest : test::ScreenTest {
    LoadingOverlay& overlay = ServiceLocator::Register(engine::Make<LoadingOverlay>());
};

TEST_F(LoadingOverlayTest, ShowsOnlyTheFirstMessageUntilItIsStopped) {
    {
        // Holds the overlay open until the end of this block. The later message is ignored, and it
        // leaves no claim that would keep the overlay up afterwards.
        auto first = Loading("یک");
        overlay.StartShowingLoadingOverlay("دو");
        EXPECT_TRUE(Shows("یک") && !Shows("دو"));
        EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
        PressBack();
        EXPECT_TRUE(overlay.IsLoadingOverlayBeingShown());
    }
    loop.Frame();
    EXPECT_FALSE(Shows("یک") || overlay.IsLoadingOverlayBeingShown());
    // A stop with nothing on show must be harmless.
    overlay.StopShowingLoadingOverlay();
}

TEST_F(LoadingOverlayTest, StaysAsLongAsAnyRequestRuns) {
    // Two requests overlap. Ending one must not hide the overlay while the other still runs.
    auto first = std::make_unique<Loading>();
    const auto second = std::make_unique<Loading>();
    first.reset();
    popups->CloseAllClosablePopup();  // as when the page changes
    loop.Frame();
    EXPECT_TRUE(overlay.IsLoadingOverlayBeingShown());
    // A direct stop ends the overlay although the second request still lives. Otherwise the next
    // message would be ignored, since the first one stays.
    overlay.StopShowingLoadingOverlay();
    overlay.StartShowingLoadingOverlay("دو");
    first = std::make_unique<Loading>();
    first.reset();
    EXPECT_TRUE(Shows("دو")) << "what a call has started, a call stops";
}

TEST_F(LoadingOverlayTest, ComesBackInTheFrameOfAForcedClose) {
    overlay.StartShowingLoadingOverlay("یک");
    // No frame runs between the forced close and the new start, so the overlay must not take the
    // closing popup for one that is still open.
    popups->CloseAllPopups();
    overlay.StartShowingLoadingOverlay("دو");
    EXPECT_TRUE(Shows("دو"));
    Picture("loading");
}

TEST_F(LoadingOverlayTest, CountsDownInRealTime) {
    int done = 0;
    // The game runs at a hundredth of its speed, yet the numbers must change once a second.
    loop.time_scale = 0.01;
    overlay.StartShowingLoadingOverlay(LoadingOverlayMessages::PleaseWait, 3, {&overlay, [&] { ++done; }});
    for (auto number : {"۳", "۲", "۱"}) {
        EXPECT_TRUE(Shows(number));
        EXPECT_EQ(done, 0);
        loop.Run(1);
    }
    // Runs far past the end to prove that the callback comes once and is not repeated.
    loop.Run(5);
    EXPECT_EQ(done, 1);
    EXPECT_TRUE(Shows("۱")) << "it stays until it is stopped";
}

TEST_F(LoadingOverlayTest, BarKnowsWhenItIsFull) {
    auto& bar = engine::Templates::Build<LoadingBar>(*screen);
    // Progress above 1 counts as full, and a lower value afterwards takes that back.
    bar.SetProgress(1.5f, 0);
    EXPECT_TRUE(bar.IsCompleted());
    bar.SetProgress(0.5f, 0);
    EXPECT_FALSE(bar.IsCompleted());
    Picture("loading_bar");
    // Filling takes the given second: after 0.5 the bar is not yet full, after 1.1 it is.
    bar.CompleteLoadingBar(1);
    loop.Run(0.5);
    EXPECT_FALSE(bar.IsCompleted());
    loop.Run(0.6);
    EXPECT_TRUE(bar.IsCompleted());
}

struct ToastTest : test::ScreenTest {
    ToastController& toasts = ServiceLocator::Register(engine::Make<ToastController>());
};

TEST_F(ToastTest, ComeTogetherAndGoByThemselves) {
    Toast(ToastKey::FriendRequestReceived, {"سارا"});
    Toast(
        std::string(
            "این یک پیام بلندتر است که در یک خط جا نمی‌شود و باید در چند خط کوتاه و خوانا نوشته شود."),
        2);
    Picture("toasts");
    EXPECT_TRUE(Shows("سارا می‌خواهد") && Shows("پیام بلندتر"));
    // The long toast was given 2 seconds and is gone after 2.2. The other keeps its own longer
    // time and leaves within the next second.
    loop.Run(2.2);
    EXPECT_TRUE(Shows("سارا می‌خواهد") && !Shows("پیام بلندتر"));
    loop.Run(1);
    EXPECT_FALSE(Shows("سارا می‌خواهد"));
}

TEST_F(ToastTest, LieWhereNothingStands) {
    // Only the vertical range matters here, so the toast has to lie wholly above or wholly below
    // the title. Sharing an edge is allowed.
    const auto band = [](engine::Node& node) {
        const engine::Area box = node.rect.WorldBounds();
        return std::pair(box.y, box.Top());
    };
    engine::Node& title = screen->AddChild("Title");
    title.rect.anchorMin = title.rect.anchorMax = {0.5, 1};
    title.rect.sizeDelta = {900, 60};
    title.rect.position = {0, -250};
    title.Add<engine::Label>().SetText("عنوان");
    Toast(ToastKey::FeatureComingSoon);
    Settle();
    const auto [low, high] = band(engine::World::Get().Find<ToastItem>()->GetNode());
    const auto [titleLow, titleHigh] = band(title);
    EXPECT_TRUE(low >= titleHigh || high <= titleLow) << low << " to " << high;
}

TEST_F(ToastTest, WaitForTheirPlace) {
    // Neither toast shows at once. The event releases only the one that was waiting for it, and
    // the other stays hidden.
    toasts.FireToast("هرگز", 3, TriggerPlace::Default);
    toasts.FireToast("خوش آمدی", 3, TriggerPlace::MetaLoaded);
    EXPECT_FALSE(Shows("هرگز") || Shows("خوش آمدی"));
    foundation::Raise(foundation::MetaSceneWasLoaded());
    EXPECT_TRUE(!Shows("هرگز") && Shows("خوش آمدی"));
    // A key without a message shows no toast but logs an error, which is taken here and compared.
    toasts.FireToast(ToastKey::None);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"[ToastMessagesConfig]: No message mapped for key 'None'."});
}

TEST_F(ToastTest, CanAskForAgreement) {
    int agreed = 0;
    toasts.FireApprovalToast("بازی لغو شد. گزارش می‌دهی؟", {&toasts, [&] { ++agreed; }}, 10,
                             ApprovalTriggerPlace::Instantly);
    Picture("approval_toast");
    // Agreeing runs the callback once and closes the toast well before its 10 seconds are over.
    Tap("agreedButton");
    EXPECT_EQ(agreed, 1);
    EXPECT_FALSE(Shows("گزارش"));
}

TEST(BreakLinesTest, KeepsWordsWhole) {
    // A space gives way to the break: "one two" fits in 7 but splits at 6. Breaks already in the
    // text restart the count. Length is in letters and not bytes, so the four letters of the
    // Persian word fit in 5. A word longer than the limit is cut, 120 into 50, 50 and 20.
    struct {
        std::string text;
        int length;
        std::string lines;
    } cases[] = {
        {"", 5, ""},
        {"one two", 7, "one two"},
        {"one two", 6, "one\ntwo"},
        {"a\nb c", 3, "a\nb c"},
        {"سلام دنیا", 5, "سلام\nدنیا"},
        {std::string(120, 'x'), 50, std::string(50, 'x') + "\n" + std::string(50, 'x') + "\n" + std::string(20, 'x')}};
    for (auto& c : cases)
        EXPECT_EQ(BreakLines(c.text, c.length), c.lines);
}

}  // namespace

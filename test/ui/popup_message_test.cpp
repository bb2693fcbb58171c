#include "test/support/screen_test.h"
#include "ui/popups/popup_message.h"

using namespace ui;

namespace {

struct PopupMessage : test::ScreenTest {
    int confirmed = 0, cancelled = 0;
    engine::Callback<void()> Confirm() { return {screen.Get(), [this] { ++confirmed; }}; }
    engine::Callback<void()> Cancel() { return {screen.Get(), [this] { ++cancelled; }}; }
};

TEST_F(PopupMessage, ShowsAButtonForEachAction) {
    for (bool confirms : {false, true}) for (bool cancels : {false, true}) {
        Popup_Message::Show({.Title = "خروج از بازی", .Content = "مطمئنی که می‌خواهی از این بازی بیرون بروی؟",
                             .ConfirmButtonAction = confirms ? Confirm() : engine::Callback<void()>(),
                             .CancelButtonAction = cancels ? Cancel() : engine::Callback<void()>()});
        Picture(std::string("message") + (confirms ? "_confirm" : "") + (cancels ? "_cancel" : ""));
        EXPECT_EQ(Has("confirm"), confirms);
        EXPECT_EQ(Has("cancel"), cancels);
        EXPECT_EQ(Has("xButton"), !confirms && !cancels);
        Tap(confirms ? "confirm" : cancels ? "cancel" : "xButton");
        EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
    }
    EXPECT_EQ(confirmed, 2);
    EXPECT_EQ(cancelled, 1);
}

}  // namespace

/*
 * Tests messages that must be seen one at a time. ModeratorQueue replaces the opening of popups
 * with a log entry and keeps each close callback, so a test decides when a popup closes and reads
 * the order from the log. The last test uses a real screen to show which actions dismiss the
 * missing data popup.
 */
#include "ui/popups/moderator.h"

#include "test/support/screen_test.h"
#include "ui/popups/error_event_presentation_handler.h"

using namespace engine;
using namespace ui;

namespace {

struct ModeratorQueue : test::GameTest {
    ModeratorQueue() {
        moderator->openPopup = {&world, [this](const ModeratorData& entry, Moderator::OnClose close) {
                                    log += "show " + entry.message + ", ";
                                    closers.push_back(close);
                                }};
    }
    void Say(const std::string& message, Moderator::Waiting waiting = Moderator::Waiting::Keep) {
        moderator->AddModerator(message, {&world, [this, message] { log += "read " + message + ", "; }}, Sprite(),
                                waiting);
    }
    // Calls a copy of the callback, because closing can open the next message, and that appends to
    // closers and may move its elements while the call is running.
    void Close(std::size_t popup) { Moderator::OnClose(closers.at(popup))(); }

    Own<Moderator> moderator = Make<Moderator>();
    std::vector<Moderator::OnClose> closers;
    std::string log;
};

TEST_F(ModeratorQueue, ShowsOneMessageAfterAnother) {
    for (auto message : {"a", "b", "c"})
        Say(message);
    EXPECT_EQ(log, "show a, ");
    Close(0);
    Close(1);
    EXPECT_EQ(log, "show a, read a, show b, read b, show c, ");
}

TEST_F(ModeratorQueue, AfterAResetTheOldPopupSkipsNoMessage) {
    Say("a");
    Say("dropped");
    // Drop throws away what is waiting and shows "b" at once, though the popup of "a" is still
    // open. Closing "a" later reports it as read but must not bring up "c" while "b" is showing.
    Say("b", Moderator::Waiting::Drop);
    Say("c");
    Close(0);
    EXPECT_EQ(log, "show a, show b, read a, ");
    Close(1);
    EXPECT_EQ(log, "show a, show b, read a, read b, show c, ");
}

TEST_F(ModeratorQueue, APopupLostWithItsSceneHoldsUpNothing) {
    world.Define("Match", [](Node&) {});
    // The second load takes away the scene of "lost" without its close callback being called. The
    // queue must notice this by itself, or "a" would wait forever.
    for (auto message : {"lost", "a"}) {
        world.Load("Match");
        loop.Run(0.1);
        Say(message);
    }
    EXPECT_EQ(log, "show lost, show a, ");
}

using EventPopups = test::ScreenTest;

TEST_F(EventPopups, MissingDataIsToldUntilThePlayerConfirms) {
    auto handler = Make<ErrorEventPresentationHandler>();
    foundation::Raise(CouldntGetDataFromServerEvent());
    Picture("no_data");
    // Neither the back button nor a tap beside the popup may dismiss it; the button does.
    PressBack();
    Pointer::Tap(Vec2{270, 30});
    Settle();
    EXPECT_TRUE(Shows("سرور پاسخ نمی‌دهد")) << "the device has a network";
    Tap("xButton");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

}  // namespace

#include "app/startup/startup_configuration.h"
#include "foundation/application/scene_controller.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "test/support/home_test.h"

// What the server changes while the home page is open.
namespace {

using OpenHome = test::HomeTest;

TEST_F(OpenHome, ADiscountThatBeginsOrEndsMeanwhileIsSeen) {
    constexpr double kLongestDelay = 65;
    constexpr auto kDiscount = "server_authoritative.discount";
    ComeHome();
    EXPECT_FALSE(Shows("۵۰٪"));
    server.Change("match_types.json", kDiscount, {{"percent", 50}, {"every_minutes", 60}, {"lasts_minutes", 60}});
    engine::App::paused.Raise(true);
    engine::App::paused.Raise(false);
    test::RunFor(5, 0.25);
    EXPECT_TRUE(Shows("۵۰٪")) << "the game was only just started, and came back from the background";
    Picture("home_golden_hour");
    server.Change("match_types.json", kDiscount, nullptr);
    test::RunFor(kLongestDelay, 0.25);
    EXPECT_FALSE(Shows("۵۰٪"));
}

TEST_F(OpenHome, AfterAMatchTheServersNoticesBeginAnewAndComeOnce) {
    ComeHome();
    constexpr auto kPlace = foundation::MessagePopupFromServerPlace::MainMenu;
    foundation::ServiceLocator::Find<app::StartupConfiguration>().popupsList = {
        {.title = "خبر یک", .confirmButtonText = "خواندم", .place = kPlace},
        {.title = "خبر دو", .confirmButtonText = "خواندم", .place = kPlace}};
    const auto comeHomeAgain = [] {
        foundation::ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    };
    comeHomeAgain();
    ASSERT_TRUE(Says("خبر یک"));
    Settle();
    auto turn = foundation::Popups().HoldTurn(std::numeric_limits<int>::max());
    Tap("خواندم");
    Settle();
    const engine::Ref<engine::Node> left = &world.Root();
    comeHomeAgain();  // while the second waits
    ASSERT_TRUE(RunUntil([&] { return !left; }));
    turn.reset();
    for (auto notice : {"خبر یک", "خبر دو"}) {
        ASSERT_TRUE(RunUntil([&] { return Shows("خبر "); }));
        Settle();
        EXPECT_TRUE(Shows(notice));
        Tap("خواندم");
        Settle();
    }
    test::RunFor(5);
    EXPECT_FALSE(Shows("خبر "));
}

}  // namespace

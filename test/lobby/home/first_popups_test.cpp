#include "app/scenes/meta_entrance.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "rewards/wheel/lucky_wheel_manager.h"
#include "test/support/home_test.h"
#include "test/support/shipped_data.h"
#include "ui/loading/popup_loading.h"

namespace {

using Names = std::vector<std::string>;
using Delays = std::map<std::string, double>;  // in seconds, by the call

const std::string kEvents = "GET /api/event/", kPrizes = "GET /api/daily_reward/",
                  kEventPicture = "GET /pictures/event_moon.png", kSeasonPicture = "GET /pictures/season_banner.png";

/// A player comes home who has yet to see all that introduces itself there, and some of it is late.
struct FirstPopups : test::HomeTest {
    void SetUp() override {
        ComeHome();
        for (auto file : {"prizes.json", "boards.json", "starter_pack.json", "season.json"})
            test::UseShippedData(server, file);
    }

    /// Closes each popup after a moment.
    Names Visit() {
        Restart();
        EXPECT_TRUE(ComesHome());
        const double start = loop.real.now;
        Names opened;
        while (loop.real.now < start + 10) {
            test::RunFor(0.25);
            auto* popup = foundation::Popups().CurrentPopup();
            if (!popup || dynamic_cast<ui::Popup_Loading*>(popup)) continue;
            if (opened.empty()) secondsToTheFirst = loop.real.now - start;
            opened.push_back(popup->GetType()->ShortName());
            foundation::Popups().ClosePopup(popup, 0);
        }
        return opened;
    }
    static bool IsFirstOpen() {
        auto* popup = foundation::Popups().CurrentPopup();
        return popup && !dynamic_cast<ui::Popup_Loading*>(popup);
    }
    double secondsToTheFirst = 0;
};

struct LateInTurn : FirstPopups, testing::WithParamInterface<Delays> {};

TEST_P(LateInTurn, FirstPopupsOpenByPriority) {
    for (auto& [call, seconds] : GetParam())
        server.Fail(call, {.late = seconds});
    EXPECT_EQ(Visit(), (Names{"Popup_LiveOpsIntroduction", "Popup_DailyReward", "Popup_StarterPack"})) << log;
    EXPECT_EQ(Visit(), (Names{"Popup_DailyReward", "Popup_SeasonPassIntroduction"}))
        << "one offer a visit, and the prize until it is claimed" << log;
}
INSTANTIATE_TEST_SUITE_P(FirstPopups, LateInTurn,
                         testing::Values(Delays{}, Delays{{kEvents, 2}}, Delays{{kEventPicture, 2}, {kPrizes, 1}},
                                         Delays{{kSeasonPicture, 2}}));

TEST_F(FirstPopups, OpenOnceTheLoadingPictureIsGone) {
    const auto isCovered = [&] { return world.Lasting().FindBelow<app::SplashExitView>() != nullptr; };
    Restart();
    ASSERT_TRUE(RunUntil(isCovered, 60));
    while (isCovered()) {
        test::RunFor(1.0 / 60);
        ASSERT_FALSE(IsFirstOpen());
    }
    EXPECT_TRUE(RunUntil(IsFirstOpen));
}

TEST_F(FirstPopups, ComeAlsoWhenThePlayerIsFaster) {
    server.Fail(kEventPicture, {.late = 2});  // the others wait for it
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle();
    foundation::ServiceLocator::Find<rewards::LuckyWheelManager>().OpenWheel();
    const auto isOpen = [](const std::string& name) {
        auto* popup = foundation::Popups().CurrentPopup();
        return popup && popup->GetType()->ShortName() == name;
    };
    ASSERT_TRUE(RunUntil([&] { return isOpen("Popup_LuckyWheelPresenter"); }));
    const auto closeOthers = [&] {
        if (isOpen("Popup_DailyReward")) return true;
        if (IsFirstOpen()) foundation::Popups().ClosePopup(foundation::Popups().CurrentPopup(), 0);
        return false;
    };
    Settle(3);
    EXPECT_TRUE(RunUntil(closeOthers, 10)) << log;
}

TEST_F(FirstPopups, WaitForNothingThatTakesTooLong) {
    for (auto& call : {kEvents, kSeasonPicture})
        server.Fail(call, {.late = 7});
    EXPECT_EQ(Visit(), (Names{"Popup_DailyReward", "Popup_StarterPack", "Popup_LiveOpsIntroduction"})) << log;
    EXPECT_LT(secondsToTheFirst, 3.5);
    EXPECT_EQ(Visit(), (Names{"Popup_DailyReward", "Popup_SeasonPassIntroduction"})) << log;
}

}  // namespace

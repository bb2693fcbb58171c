/*
 * Checks how experience points become a level and a bar. The level thresholds come from a scripted
 * server reply, the points last shown from stored data, and the current points from
 * `thisPlayersXp`. All three must be in place before the presenter's `Setup`, which starts at the
 * stored points; running the loop then moves the bar to the current ones. The remaining tests read
 * levels out of the player's JSON and add up a report.
 */
#include "account/progress/popup_xp_report.h"
#include "account/progress/xp_progression_presenter.h"
#include "test/support/account_test.h"

namespace account {
namespace {

using engine::Json;
using foundation::Data;

struct Experience : test::AccountTest {
    // `levels` is declared below but initialised before this body runs, so it can be used here.
    // The reply has to be registered before the request.
    Experience() {
        http.On("GET", "/api/maturity_level/",
                {{"results", Json::Array({{{"id", 1}, {"index", 1}, {"start_maturity", 0}},
                                          {{"id", 2}, {"index", 2}, {"start_maturity", 100}},
                                          {{"id", 3}, {"index", 3}, {"start_maturity", 300}}})}});
        EXPECT_TRUE(Await(levels.GetXpLevelDataFromServer()));
    }
    XpSystemManager& levels = foundation::ServiceLocator::Find<XpSystemManager>();
};

TEST_F(Experience, FillsTheBarLevelByLevel) {
    // `first` and `from` hold right after `Setup`, `last` and `to` once the loop has run, and
    // `kept` is what is stored then. With 250 points, level 2 spans 100 to 300, so the bar ends at
    // (250 - 100) / 200 = 0.75. Exactly 100 is already level 2 at 0, the last level is always
    // full, and a lower count neither moves the bar back nor overwrites the stored 150.
    struct {
        const char* what;
        int stored, now;
        const char* first;
        double from;
        const char* last;
        double to;
        int kept;
    } cases[] = {
        {"a new run shows the last step", 0, 250, "۱", 0, "۲", 0.75, 250},
        {"nothing new", 150, 150, "۲", 0.25, "۲", 0.25, 150},
        {"less than before", 150, 120, "۲", 0.25, "۲", 0.25, 150},
        {"exactly to a new level", 50, 100, "۱", 0.5, "۲", 0, 100},
        {"two levels at once, up to the last", 50, 400, "۱", 0.5, "۳", 1, 400},
        {"at the last level", 350, 350, "۳", 1, "۳", 1, 350},
    };
    for (auto& c : cases) {
        foundation::SetData<foundation::Xp>(c.stored);
        levels.thisPlayersXp = PlayerXpData{c.now};
        auto& view = engine::Templates::Build<XpPresentation>(*screen);
        const auto presenter = engine::Make<XpProgressionPresenter>(view);
        presenter->Setup();
        auto& bar = *view.GetNode().FindBelow<engine::ProgressBar>();
        auto& level = *view.GetNode().At("levelIcon/level").Find<engine::Label>();
        EXPECT_EQ(level.Text(), c.first) << c.what;
        EXPECT_DOUBLE_EQ(bar.amount, c.from) << c.what;
        loop.Run(4);
        EXPECT_EQ(level.Text(), c.last) << c.what;
        EXPECT_NEAR(bar.amount, c.to, 1e-9) << c.what;
        EXPECT_EQ(Data<foundation::Xp>(), c.kept) << c.what;
        if (c.kept == 250) Picture("xp");
        view.GetNode().Destroy();
    }
}

TEST_F(Experience, PassesALevelThatTakesNothing) {
    // Levels 2 and 3 both start at 100, so level 2 has a span of zero to divide by. The 200 points
    // lie halfway through level 3.
    levels.SetXpLevelData({{1, 0}, {2, 100}, {3, 100}, {4, 300}});
    foundation::SetData<foundation::Xp>(50);
    levels.thisPlayersXp = PlayerXpData{200};
    auto& view = engine::Templates::Build<XpPresentation>(*screen);
    const auto presenter = engine::Make<XpProgressionPresenter>(view);
    presenter->Setup();
    auto& bar = *view.GetNode().FindBelow<engine::ProgressBar>();
    // Each frame is checked, since a bad amount on the way could be gone by the end.
    for (int frame = 0; frame < 240; ++frame, loop.Frame())
        ASSERT_TRUE(std::isfinite(bar.amount));
    EXPECT_NEAR(bar.amount, 0.5, 1e-9);
}

TEST_F(Experience, ReadsThePlayersLevelAndWhatTheNextOneEarns) {
    const auto level = engine::Json::Parse(R"({"index": 2, "start_maturity": 100, "next_level": {"index": 3,
        "reward": {"image": [1], "items": [{"amount": 50, "currency": {"name": "coin"}}]}}})");
    SignIn(7, {{"maturity", 150}, {"maturity_level", level}});
    const XpItem item = levels.thisPlayersXp->Level.value().NextLevel.value().Reward.value().Items.at(0);
    EXPECT_EQ(item.Currency.Name + std::to_string(item.Amount), "coin50");

    // A level of the wrong shape must not cost the player the points beside it. 160 differs from
    // the 150 above, so a value left from that sign-in can't pass.
    for (auto odd : {R"("high")", "[]", R"({"index": "two", "next_level": 4})"}) {
        SignIn(7, {{"maturity", 160}, {"maturity_level", engine::Json::Parse(odd)}});
        EXPECT_EQ(levels.thisPlayersXp->CurrentXp, 160) << odd;
    }
}

TEST_F(Experience, ReportsWhatWasGained) {
    // No total is handed in: the popup adds 10 + 25 + 5 and shows 40 in Persian digits.
    Open<Popup_XpReport>().Setup({{"پیروزی شهروند", 10}, {"رأی درست", 25}, {"زنده ماندن", 5}});
    Picture("xp_report");
    EXPECT_TRUE(Shows("رأی درست") && Shows("۴۰"));
}

}  // namespace
}  // namespace account

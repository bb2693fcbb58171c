/*
 * Checks the splash sponsor over whole starts of the game against a practice server with shipped
 * configuration. The first launch fetches the sponsor, and a restart must show it within a
 * fraction of a second, before home appears. The second test holds the pictures back and checks
 * that neither start waits for them.
 */
#include "engine/view/graphics.h"
#include "growth/ads/ad_presenter.h"
#include "test/support/shipped_data.h"
#include "test/support/start_test.h"

namespace growth {
namespace {

struct StartAds : test::StartTest {
    StartAds() { test::UseShippedData(server, "configuration.json"); }

    bool SplashShowsASponsor(const std::string& node) {
        for (auto* presenter : world.FindAll<ADPresenter>())
            if (presenter->GetNode().name == node && presenter->GetNode().At("Sponsor Picture").Active()) return true;
        return false;
    }
};

TEST_F(StartAds, TheSplashShowsItsSponsorAlthoughItBeginsBeforeTheServices) {
    Launch();
    ASSERT_TRUE(ComesHome());
    // Time at home lets the picture download finish, so the next start has something to show.
    Settle(3);
    Restart();
    EXPECT_TRUE(test::RunUntil([&] { return SplashShowsASponsor("Logo"); }, 0.6));
    ASSERT_TRUE(ComesHome());

    Restart();
    world.Load("SubIntro");
    EXPECT_TRUE(test::RunUntil([&] { return SplashShowsASponsor("SubIntro"); }, 0.8));
    EXPECT_TRUE(ComesHome());
}

TEST_F(StartAds, PicturesThatNeverComeKeepNobodyFromHome) {
    server.Fail("GET /pictures/{name}", practice::Fault::Parse("late 100000"));
    Launch();
    ASSERT_TRUE(ComesHome(10));
    Settle(3);
    Restart();
    EXPECT_TRUE(ComesHome(10));
}

}  // namespace
}  // namespace growth

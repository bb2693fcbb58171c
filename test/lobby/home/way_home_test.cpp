/*
 * Plays two whole matches in a row, from the start button through the result page back to the home
 * page, and compares the coins shown there with the wallet the server holds. The server's match
 * file is written before the test first comes home, so that its rules are in place by then. The
 * expected sum is read from the server, so no amount is fixed here.
 */
#include "app/scenes/city_scene_loader.h"
#include "foundation/data/data_manager.h"
#include "lobby/home/home_hud.h"
#include "match/core/views/game_result_view.h"
#include "matchside/opinion/rate_app_handler.h"
#include "test/support/home_test.h"
#include "ui/util/number_text.h"

namespace {

/// The whole game and its servers, from home to home.
struct WayHome : test::HomeTest {
    void SetUp() override {
        std::filesystem::create_directories(serverFiles);
        engine::Json matches = engine::Json::Parse(engine::Resources::Text("practice/match.json"));
        matches.Set("rules", {{"speed", 100}, {"seed", 7}});
        std::ofstream(serverFiles / "match.json") << matches.Text();
        ComeHome();
        // A win would open the rating prompt and the table of bans.
        foundation::ServiceLocator::Find<matchside::RateAppHandler>().TagThatRateWasShown(true);
        foundation::SetData<foundation::IsSeenBanPopup>(true);
    }
    int CoinsOnServer() {
        const engine::Json wallet = server.Do([&] { return server.players.Wallet(me); });
        for (auto& holding : wallet.Items())
            if (holding["currency"].Get("name", "") == "coin") return holding.Get("amount", 0);
        return 0;
    }
};

TEST_F(WayHome, ShowsWhatTheMatchBroughtAndLeadsIntoTheNext) {
    for (int round = 0; round < 2; ++round) {
        const int before = CoinsOnServer();
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return world.Find<match::OpenGameResultButtonView>(); }, 300)) << log;
        Tap("دیدن نتیجه");
        Tap("ContinueButton");
        // Waits until the loader is gone too, not just until the home page exists, so that the
        // reading and the picture come after the change of scene.
        ASSERT_TRUE(RunUntil([&] { return world.Find<lobby::HomeHud>() && !world.Find<app::CitySceneLoader>(); }))
            << log;
        const int after = CoinsOnServer();
        EXPECT_NE(after, before);
        EXPECT_TRUE(Says(ui::NumberText(after))) << after;
        Picture("home_after_match_" + std::to_string(round + 1));
        EXPECT_FALSE(Shows("بازی‌ات هنوز ادامه دارد"));
    }
}

}  // namespace

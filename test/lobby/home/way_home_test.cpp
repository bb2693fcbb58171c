#include "app/scenes/city_scene_loader.h"
#include "foundation/data/data_manager.h"
#include "lobby/home/home_hud.h"
#include "match/core/views/game_result_view.h"
#include "matchside/opinion/rate_app_handler.h"
#include "test/support/start_test.h"
#include "ui/util/number_text.h"

namespace {

/// The whole game and its servers, from home to home.
struct WayHome : test::StartTest {
    void SetUp() override {
        std::filesystem::create_directories(serverFiles);
        engine::Json matches = engine::Json::Parse(engine::Resources::Text("practice/match.json"));
        matches.Set("rules", {{"speed", 100}, {"seed", 7}});
        std::ofstream(serverFiles / "match.json") << matches.Text();
        Launch();
        ASSERT_TRUE(ComesHome());
        ASSERT_TRUE(RunUntil([&] { return Has("Start"); }));
        foundation::SetData<foundation::AgeClassificationCode>(2);
        foundation::SetData<foundation::ProfileName>("سارا");
        // A win would open the rating prompt and the table of bans.
        foundation::ServiceLocator::Find<matchside::RateAppHandler>().TagThatRateWasShown(true);
        foundation::SetData<foundation::IsSeenBanPopup>(true);
        foundation::Popups().CloseAllPopups();
        me = std::stoll(foundation::Data<foundation::ID>());
        server.Do([&] { server.players.Change(me, {{"profile_name", "سارا"}, {"age_range", 2}}); });
        Settle(1);
    }
    int CoinsOnServer() {
        const engine::Json wallet = server.Do([&] { return server.players.Wallet(me); });
        for (auto& holding : wallet.Items())
            if (holding["currency"].Get("name", "") == "coin") return holding.Get("amount", 0);
        return 0;
    }
    std::int64_t me = 0;
};

TEST_F(WayHome, ShowsWhatTheMatchBroughtAndLeadsIntoTheNext) {
    for (int round = 0; round < 2; ++round) {
        const int before = CoinsOnServer();
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return world.Find<match::OpenGameResultButtonView>(); }, 300)) << log;
        Tap("دیدن نتیجه");
        Tap("ContinueButton");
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

#include "app/scenes/city_scene_loader.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "lobby/matchmaking/match_making_controller.h"
#include "lobby/matchmaking/server_authoritative_matchmaking_page.h"
#include "match/transport/link/game_server.h"
#include "test/support/start_test.h"
#include "ui/navigation/pages_holder_and_navigator.h"

using namespace lobby;
using foundation::ServiceLocator;

namespace {

constexpr auto kMatch = "ServerAuthoritativeGameplay";

/// The whole game and its servers: from the home page into a match.
struct WayIntoAMatch : test::StartTest {
    void ComeHome() {
        Launch();
        ASSERT_TRUE(ComesHome());
        ASSERT_TRUE(RunUntil([&] { return Has("Start"); }));
        foundation::SetData<foundation::AgeClassificationCode>(2);
        foundation::Popups().CloseAllPopups();  // the welcome of a new player
        const auto me = std::stoll(foundation::Data<foundation::ID>());
        server.Do([&] { server.players.Change(me, {{"profile_name", "سارا"}}); });
        foundation::SetData<foundation::ProfileName>("سارا");
        Settle(1);
    }
    const MatchMaker& Maker() { return ServiceLocator::Find<MatchMakingController>().GetMatchMaker(); }
    int Seated() { return world.Find<ServerAuthoritativeMatchmakingPageController>()->GetNode().Find<WaitingTable>()->Taken(); }
    int Page() { return ui::PagesHolderAndNavigator::currentPageIndex; }
};

TEST_F(WayIntoAMatch, FromTheStartButtonToTheTableAndBackAfterAFall) {
    ComeHome();
    Tap("Start");
    ASSERT_TRUE(RunUntil([&] { return Page() == 8; })) << log;
    ASSERT_TRUE(RunUntil([&] { return Seated() > 4; })) << log;
    Picture("practice_waiting");
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_FALSE(Maker().IsInMatchmaking());
    ASSERT_TRUE(RunUntil([&] { return log.find("StartGameSuccessResponseModel") != log.npos; })) << log;

    // The game ended in the middle of it, and is started anew.
    auto gone = ServiceLocator::Find<match::GameServerConnectionService>().DisconnectAsync();
    ASSERT_TRUE(RunUntil([&] { return gone.Done(); }));
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    ASSERT_TRUE(RunUntil([&] { return !world.Find<app::CitySceneLoader>(); })) << "the curtain";
    Picture("practice_rejoin");
    Tap("نه، بماند");
    Tap("Start");
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد")) << log;
    Tap("برمی‌گردم");
    EXPECT_TRUE(RunUntil([&] { return world.ActiveScene() == kMatch; })) << log;
    EXPECT_TRUE(foundation::Data<foundation::IsRejoining>());
}

TEST_F(WayIntoAMatch, WhoLeavesTheQueueHoldsNoPlace) {
    ComeHome();
    for (int time = 0; time < 2; ++time) {
        Tap("Start");
        ASSERT_TRUE(RunUntil([&] { return Page() == 8; })) << log;
        Tap("انصراف");
        Tap("تأیید");
        ASSERT_TRUE(RunUntil([&] { return Page() == 2 && !Maker().IsConnected(); })) << log;
    }
    const std::size_t joined = server.Calls("POST /api/match/type/{id}/join_matchmaking/").size();
    EXPECT_EQ(joined, 2u);
    EXPECT_FALSE(RunUntil([&] { return world.ActiveScene() == kMatch; }, 40)) << "nobody is taken into a match later";
}

}  // namespace

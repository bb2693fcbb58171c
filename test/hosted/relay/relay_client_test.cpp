#include "foundation/data/data_manager.h"
#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"
#include "hosted/scene/application_hooks.h"
#include "hosted/scene/game_play_manager.h"
#include "test/support/start_test.h"

using namespace hosted;
using engine::Json;
using engine::Make;
using foundation::Data;
using foundation::ServiceLocator;
using foundation::SetData;

namespace {

struct GameplayPortTest : test::StartTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(ComesHome());
        port = &ServiceLocator::Find<foundation::AbstractMetaGameplayPort>();
        port->SetupANewGameplaySession(/*isFriendly=*/true);
    }
    static VavuzMetaGameplayDataHolder& People() { return ServiceLocator::Find<VavuzMetaGameplayDataHolder>(); }
    engine::Ref<foundation::AbstractMetaGameplayPort> port;
};

TEST_F(GameplayPortTest, ANewSessionReplacesTheOpenOneAndOnlyAWipeForgetsTheMatch) {
    SetData<foundation::LastMatchID>("m");
    SetData<foundation::LastSpectatingID>("s");
    port->SetupANewGameplaySession(/*isFriendly=*/false);
    EXPECT_EQ(ServiceLocator::FindAll<NakamaManager>().size(), 1u);
    EXPECT_EQ(ServiceLocator::FindAll<NakamaMatchmaker>().size(), 1u);
    EXPECT_TRUE(port->DoesUserHaveOngoingMatchIdCached());
    port->TerminateGameplaySession(/*mustWipeMatchId=*/true);
    EXPECT_FALSE(port->DoesUserHaveOngoingMatchIdCached());
    EXPECT_EQ(Data<foundation::LastSpectatingID>(), "");
    EXPECT_FALSE(ServiceLocator::TryFind<NakamaMatchPresenceManager>());
}

TEST_F(GameplayPortTest, PlayersComeInTheOrderOfThePresenceTableAndAMissingOneIsTold) {
    ServiceLocator::Find<NakamaMatchPresenceManager>().Update(
        {.players = {{0, "1", "b"}, {1, "2", "a"}}, .spectators = {{11, "3", "c"}}});
    EXPECT_ANY_THROW(port->MakeThePlayersPresentationDataReadyForGameplay({{"Ava", "4", 2, "a"}}, false));
    EXPECT_TRUE(Says("دسترسی اینترنت"));
    EXPECT_FALSE(ServiceLocator::TryFind<MatchSessionPort>());
    Picture("relay_failure");

    port->MakeThePlayersPresentationDataReadyForGameplay({{"Ava", "4", 2, "a"}, {"Bita", "5", 1, "b"}}, false);
    ASSERT_EQ(People().GetPlayersData().size(), 2u);
    EXPECT_EQ(People().GetPlayersData()[0].playerName, "Bita");
    EXPECT_EQ(People().GetPlayersData()[1].serverId, 2);
    EXPECT_EQ(People().GetSpectatorsSmallData().at(0).level, 11);
}

TEST_F(GameplayPortTest, ALobbyListThatCannotBeReadKeepsTheOldOne) {
    port->MakeThePlayersPresentationDataInLobby(R"([{"uuid": "a", "is_host": true}])");
    for (const char* garbage : {"<html>", "7", "[3]"})
        port->MakeThePlayersPresentationDataInLobby(garbage);
    ASSERT_EQ(People().GetInLobbyPlayersData().size(), 1u);
    EXPECT_TRUE(People().roomPlayersInfo[0].isHost);
    EXPECT_FALSE(People().roomPlayersInfo[0].isPlayerReady);
}

TEST_F(GameplayPortTest, APauseLeavesARoomsSceneButKeepsTheFriendlyMatch) {
    SetData<foundation::LastFriendlyMatchID>("f");
    world.Define("Room", [](engine::Node& root) { root.Add<PhotonGamePlayManager>(); });
    world.Load("Room");
    test::RunFor(1);
    engine::App::paused.Raise(false);
    test::RunFor(1);
    EXPECT_EQ(world.ActiveScene(), "Room");
    engine::App::paused.Raise(true);
    EXPECT_TRUE(RunUntil([this] { return world.ActiveScene() != "Room"; }));
    EXPECT_EQ(Data<foundation::LastFriendlyMatchID>(), "f");
    EXPECT_FALSE(ServiceLocator::TryFind<VavuzMetaGameplayDataHolder>());
}

using RelaySocketTest = test::PracticeTest;

TEST_F(RelaySocketTest, OverRealSocketsACallIsAnsweredAndACutIsNoticed) {
    ServiceLocator::Init();
    const Json account = server.SignUp();
    const std::string token = account["credentials"]["access"].String();
    const Json entry = Ask("GET /api/match/type/10/can_join/", {}, token).json["servers"][0];
    const auto relay = Make<NakamaManager>(/*isFriendly=*/true);
    relay->clientSettings = {"http", entry["ip"].String(), entry.Get("port", 0),
                             entry["config"][0]["config"]["key"].String()};
    relay->SetCredentials(account["uuid"].String(), token);
    bool closed = false;
    relay->onSocketCloseInLobbyCallback = {relay.get(), [&] { closed = true; }};

    const auto connecting = relay->HandleNakamaActivityPrequesites(/*isFriendlyMatch=*/true);
    ASSERT_TRUE(RunUntil([&] { return connecting.Done(); }));
    const auto time = relay->GetCurrentUTCTimeFromServer();
    ASSERT_TRUE(RunUntil([&] { return time.Done(); }));
    EXPECT_EQ(time.await_resume(), server.Now() / 1000);
    Ask("POST /practice/relay/cut/");
    EXPECT_TRUE(RunUntil([&] { return closed; }));
}

}  // namespace

#include "engine/app/script.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "hosted/scene/game_play_manager.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/lobby_events.h"
#include "lobby/friendly/lobby_requests.h"
#include "lobby/friendly/popup_friend_status.h"
#include "lobby/friendly/popup_initialize_friendly_match.h"
#include "lobby/friendly/popup_lobby.h"
#include "net/socket/socket_io_manager.h"
#include "practice/match/entry_fees.h"
#include "practice/social/friends.h"
#include "practice/social/groups.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/group_screens.h"
#include "test/support/home_test.h"
#include "test/support/other_device.h"
#include "test/support/recording_device.h"
#include "ui/loading/loading_overlay.h"

using namespace lobby;
using namespace foundation;
using engine::Json;
namespace wire = hosted::relay;

namespace {

struct FriendlyLobbyTest : test::HomeTest {
    FriendlyLobbyTest() {
        server.Change("lobbies.json", "seconds", {{"answer", 0.2}, {"filling", 5}, {"arrival", 0.1}, {"life", 90}});
    }
    ~FriendlyLobbyTest() override { other.reset(); }

    void ComeHome() {
        HomeTest::ComeHome();
        server.players.Give(me, "coin", 2000 - server.players.Amount(me, "coin"));
        permission = Json::Parse(Result(CanCreateFriendlyLobbyRequest(/*shared=*/true).Send()).text);
        other = engine::Make<test::OtherDevice>(server.SignUp("other"), permission);
        server.players.Give(other->id, "coin", 2000);
        Settle();
    }
    void OpenLobby() {
        Tap("FriendlyMatchButton");
        Tap("OpenLobbyButton");
        ASSERT_TRUE(RunUntil(IsInLobby));
        Settle();
    }
    void LetOtherJoin() {
        const Json lobby = Ask("POST", "/api/lobby/" + Data<LastFriendlyLobbyID>() + "/can_join/").second;
        Result(other->Connect());
        ASSERT_TRUE(Result(other->relay->matchmaker->JoinMatchOfID(lobby["name"].String())));
        other->relay->SendMessage_AsMatchState(wire::kLobbyJoined, "");
    }
    /// Gives the lobby's id.
    int LetOtherOpenALobby(int group = 0) {
        Result(other->Connect());
        EXPECT_TRUE(Result(other->relay->matchmaker->CreateMatch()));
        const Json lobby{{"name", other->relay->matchmaker->GetMatchID()}, {"shared", true}, {"group", group}};
        const Json listed = Ask("POST", group ? "/api/group_lobby/" : "/api/lobby/", lobby).second;
        return (group ? listed["lobby"] : listed).Get("id", 0);
    }
    /// Once all are ready. The other person hosts the match.
    void LetOtherStart(int lobby) {
        hosted::EncryptionManager::Get().SetKey(Ask("GET", "/api/match/configuration/").second.Get("match_key", ""));
        test::RunFor(12);
        ASSERT_EQ(Ask("POST", "/api/match/friendly/", {{"lobby", lobby}}).first, 200);
        other->relay->SendMessage_AsMatchState(wire::kLobbyStart, "");
        ASSERT_TRUE(RunUntil([&] { return other->last.contains(wire::kLobbyStarted); }));
        other->SitDown(/*isRejoining=*/false);
    }
    void FollowLink(int lobby) {
        engine::Device::linkOpened.Raise("gloamtide://game?join_lobby?id!" + std::to_string(lobby));
    }
    /// Its lobby refuses the player, who then has coins again.
    void FollowLinkWithoutCoins() {
        const int lobby = LetOtherOpenALobby();
        server.players.Give(me, "coin", -2000);
        FollowLink(lobby);
        ASSERT_TRUE(RunUntil([] { return Popups().GetOpenPopupCount() > 0; }));
        ExpectNothingIsLeft();
        Popups().CloseAllPopups();
        server.players.Give(me, "coin", 2000);
    }
    /// As the other person.
    std::pair<int, Json> Ask(const std::string& method, const std::string& path, const Json& body = Json::Object()) {
        std::optional<engine::HttpResponse> response;
        server.network.Send(
            {.method = method,
             .url = server.Address() + path,
             .headers = {{"Authorization", "Bearer " + other->token}, {"Content-Type", "application/json"}},
             .body = method == "POST" ? body.Text() : ""},
            {&server.network, [&](const engine::HttpResponse& got) { response = got; }});
        RunUntil([&] { return response.has_value(); });
        return {response->status, Json::TryParse(response->body).value_or(Json())};
    }
    static bool IsInLobby() { return Popups().GetPopup<Popup_Lobby>(); }
    static bool IsPlaying() {
        auto* match = ServiceLocator::IsInited() ? hosted::GamePlayManager::Strategy() : nullptr;
        return match && match->gameModel.State() == hosted::GameStates::DaySpeaking;
    }
    void ExpectNothingIsLeft() {
        Settle();
        EXPECT_FALSE(IsInLobby());
        EXPECT_EQ(Data<LastFriendlyLobbyID>(), "");
        EXPECT_FALSE(ServiceLocator::TryFind<hosted::NakamaManager>());
        EXPECT_FALSE(ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown());
    }

    test::RecordingDevice device;
    Json permission;
    engine::Own<test::OtherDevice> other;
};

TEST_F(FriendlyLobbyTest, APersonTakesAGuestsSeatAndTheOwnerPaysOnceAndFindsTheWayBack) {
    ComeHome();
    OpenLobby();
    ASSERT_TRUE(Says("همه آماده‌اند"));
    const std::string id = Data<LastFriendlyLobbyID>();
    Result(other->Connect());
    EXPECT_FALSE(Result(other->relay->matchmaker->JoinMatchOfID(Data<LastFriendlyRoomName>()))) << "not admitted yet";
    const Json lobby = Ask("POST", "/api/lobby/" + id + "/can_join/").second;
    EXPECT_TRUE(lobby["link"].String().ends_with("join_lobby?id!" + id));
    ASSERT_TRUE(Result(other->relay->matchmaker->JoinMatchOfID(lobby["name"].String())));
    other->relay->SendMessage_AsMatchState(wire::kLobbyJoined, "");
    ASSERT_TRUE(Says("۸ نفر از ۹"));

    EXPECT_EQ(Ask("DELETE", "/api/lobby/" + id + "/").first, 403);
    other->relay->SendMessage_AsMatchState(wire::kLobbyReady, R"({"is_ready": true})");
    other->relay->SendMessage_AsMatchState(wire::kLobbyStart, "");
    ASSERT_TRUE(Says("همه آماده‌اند"));
    EXPECT_EQ(Ask("POST", "/api/match/friendly/", {{"lobby", StoredId(id)}}).first, 403);
    EXPECT_FALSE(other->last.contains(wire::kLobbyStarted)) << "only the owner starts";

    server.Fail("POST /api/match/friendly/", {.status = 500});
    Tap("StartGameButton");
    EXPECT_TRUE(Says("بازی شروع نشد"));
    server.Heal();
    Settle();
    Tap("StartGameButton");
    ASSERT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
    EXPECT_TRUE(other->last.contains(wire::kLobbyStarted));
    EXPECT_EQ(server.players.Amount(me, "coin"), 1000);

    other.reset();
    server.Fail("POST /api/match/{id}/re_join/", {.status = 503});
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(3);
    server.Heal();
    ASSERT_TRUE(Says("بازی‌ات هنوز ادامه دارد"));
    EXPECT_FALSE(Shows("جایزه")) << "friends play for none";
    Tap("برمی‌گردم");
    EXPECT_TRUE(test::RunUntil(IsPlaying, 300, 0.2));
    EXPECT_EQ(server.players.Amount(me, "coin"), 1000);
    for (int start = 0; start < 2; ++start)
        practice::EntryFees::ReturnAll(server);  // as at the start of a server whose last run ended here
    EXPECT_EQ(server.players.Amount(me, "coin"), 2000);
}

TEST_F(FriendlyLobbyTest, AStrangerMakesWayForAFriendWhoComesOnceFree) {
    ComeHome();
    const std::int64_t practiceFriend = practice::FriendsOf(server, me).front();
    bool isBusy = true;
    server.players.hasSeat.push_back([&](std::int64_t player) { return isBusy && player == practiceFriend; });
    OpenLobby();
    ASSERT_TRUE(Says("همه آماده‌اند"));
    const auto isHere = [&] {
        const auto& players = Popups().GetPopup<Popup_Lobby>()->Players();
        const std::string uuid = server.players.Card(practiceFriend)["uuid"].String();
        return std::ranges::count(players, uuid, &hosted::RoomPlayerInfo::uuid) == 1;
    };
    Tap("OnlineFriendsButton");
    ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<Popup_FriendStatus>() != nullptr; }));
    Settle();
    Tap("Friend_" + std::to_string(practiceFriend));
    Tap("ConfirmButton");
    test::RunFor(3);
    EXPECT_FALSE(isHere());
    isBusy = false;
    EXPECT_TRUE(RunUntil(isHere));
    EXPECT_TRUE(Says("همه آماده‌اند"));
}

TEST_F(FriendlyLobbyTest, EveryEndOfALobbyIsExplainedAndANewOneCanFollow) {
    ComeHome();
    const int lobby = LetOtherOpenALobby();
    FollowLink(lobby);
    ASSERT_TRUE(RunUntil(IsInLobby));
    Settle();
    EXPECT_FALSE(Has("StartGameButton"));
    const auto placeIn = [](const char* grid) {
        return Popups().CurrentPopup()->GetNode().Named(grid)->Child(0).rect.WorldPosition().x;
    };
    EXPECT_NEAR(placeIn("FriendsContent"), placeIn("MockItemContent"), 1) << "a lone guest takes the first place";
    Tap("ReadyButton");
    EXPECT_NE(other->last[wire::kLobbyPlayers].find("\"is_ready\":true"), std::string::npos);
    other->relay->KillTheSession();
    EXPECT_TRUE(Says("توسط مدیر گروه بسته شد"));
    ExpectNothingIsLeft();
    EXPECT_EQ(Popups().GetOpenPopupCount(), 1u);
    Tap("باشه");

    OpenLobby();
    PressBack();
    Tap("خیر");
    EXPECT_TRUE(IsInLobby());
    PressBack();
    Tap("بله");
    ExpectNothingIsLeft();

    OpenLobby();
    Ask("POST", "/practice/relay/cut/", {{"player", me}});
    EXPECT_TRUE(Says("این اتاق دیگر وجود ندارد"));
    ExpectNothingIsLeft();
    PressBack();

    OpenLobby();
    const auto tablet = engine::Make<test::OtherDevice>(server.players.Own({me, "tablet"}), permission);
    Result(tablet->Connect());
    EXPECT_TRUE(Says("روی دستگاه دیگرت"));
    Picture("lobby_elsewhere");
    ExpectNothingIsLeft();
    EXPECT_EQ(Popups().GetOpenPopupCount(), 1u);
    PressBack();
    tablet->relay->KillTheSession();

    OpenLobby();
    EXPECT_TRUE(test::RunUntil([] { return !IsInLobby(); }, 100, 0.2));
    EXPECT_TRUE(Says("زمان اتاق به اتمام رسید"));
    ExpectNothingIsLeft();

    FollowLink(lobby);
    EXPECT_TRUE(Says("این اتاق دیگر وجود ندارد"));
    const auto attempts = server.Calls("POST /api/lobby/{id}/can_join/").size();
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle(2);
    EXPECT_EQ(server.Calls("POST /api/lobby/{id}/can_join/").size(), attempts) << "the lobby is gone";
    EXPECT_EQ(server.players.Amount(me, "coin"), 2000);
}

TEST_F(FriendlyLobbyTest, AMomentWithoutNetworkCostsNobodyTheRoom) {
    server.Change("lobbies.json", "seconds.return", 30);
    ComeHome();
    OpenLobby();
    ASSERT_TRUE(Says("همه آماده‌اند"));
    server.network.SetOnline(false);
    test::RunFor(1);
    Picture("lobby_reconnecting");
    server.network.SetOnline(true);
    test::RunFor(5);
    ASSERT_TRUE(IsInLobby()) << "the owner";
    EXPECT_TRUE(Shows("همه آماده‌اند"));
    server.network.SetOnline(false);
    EXPECT_TRUE(test::RunUntil([&] { return Shows("قطع بود و اتاق بسته شد"); }, 40, 0.2));
    ExpectNothingIsLeft();
    server.network.SetOnline(true);
    EXPECT_TRUE(RunUntil([&] { return !server.Calls("DELETE /api/lobby/{id}/").empty(); })) << "its guests are told";
    Popups().CloseAllPopups();

    const int lobby = LetOtherOpenALobby();
    FollowLink(lobby);
    ASSERT_TRUE(RunUntil(IsInLobby));
    Settle();
    Tap("ReadyButton");
    const std::string token = "Bearer " + Data<AccessToken>();
    server.network.SetAsleep(token, true);
    LetOtherStart(lobby);
    Ask("POST", "/practice/relay/cut/", {{"player", me}});
    server.network.SetAsleep(token, false);
    EXPECT_TRUE(test::RunUntil(IsPlaying, 200, 0.2)) << "a guest who had no connection at the start";
}

TEST_F(FriendlyLobbyTest, AConnectionThatIsLostAgainWhileItComesBackCostsNobodyTheRoom) {
    server.Change("lobbies.json", "seconds.return", 180);
    ComeHome();
    OpenLobby();
    for (int frames = 0; frames < 8; ++frames) {
        const auto cut = [&] { Ask("POST", "/practice/relay/cut/", {{"player", me}}); };
        cut();
        test::RunFor(frames / 60.0);
        cut();
        test::RunFor(5);
        ASSERT_TRUE(IsInLobby()) << frames << " frames later";
        EXPECT_EQ(ServiceLocator::Find<hosted::NakamaManager>().connectionStatus,
                  hosted::NakamaConnectionStatus::Connected)
            << frames << " frames later";
    }
}

TEST_F(FriendlyLobbyTest, TheRoomWaitsForAnOwnerWhoSharesItsLinkInAnotherApp) {
    server.Change("lobbies.json", "seconds.return", 180);
    server.Change("lobbies.json", "seconds.life", 900);
    ComeHome();
    OpenLobby();
    engine::App::paused.Raise(true);
    server.network.SetOnline(false);
    test::RunFor(100, 0.2);
    server.network.SetOnline(true);
    engine::App::paused.Raise(false);
    test::RunFor(5);
    EXPECT_TRUE(IsInLobby());
    EXPECT_TRUE(Says("همه آماده‌اند"));
    Tap("StartGameButton");
    EXPECT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
}

TEST_F(FriendlyLobbyTest, AGuestWhoIsAwayIsNotReadyAndAStrangerKeepsTheSeatWarm) {
    server.Change("lobbies.json", "seconds.return", 180);
    ComeHome();
    OpenLobby();
    ASSERT_TRUE(Says("همه آماده‌اند"));
    LetOtherJoin();
    other->relay->SendMessage_AsMatchState(wire::kLobbyReady, R"({"is_ready": true})");
    ASSERT_TRUE(Says("همه آماده‌اند"));
    Ask("POST", "/practice/relay/cut/", {{"player", other->id}});
    EXPECT_TRUE(Says("۸ نفر از ۹"));
    EXPECT_FALSE(world.Root().Named("StartGameButton")->Find<engine::Button>()->interactable);
    EXPECT_TRUE(Says("همه آماده‌اند")) << "with a stranger";
    const std::string token = "Bearer " + Data<AccessToken>();
    server.network.SetAsleep(token, true);
    Ask("POST", "/practice/relay/cut/", {{"player", me}});
    LetOtherJoin();
    server.network.SetAsleep(token, false);
    EXPECT_TRUE(Says("۸ نفر از ۹")) << "who has made way again";
    EXPECT_EQ(Ask("GET", "/practice/relay/").second[0].Get("host", hosted::kNobody), 0)
        << "the owner, who was away too";
}

TEST_F(FriendlyLobbyTest, TheOwnersSettingsOutliveCutsWhileTheTableIsLaid) {
    ComeHome();
    OpenLobby();
    LetOtherJoin();
    other->relay->SendMessage_AsMatchState(wire::kLobbyReady, R"({"is_ready": true})");
    for (auto button : {"SettingButton", "RightButton", "Save"})
        Tap(button);
    ASSERT_TRUE(Says("همه آماده‌اند"));
    Tap("StartGameButton");
    const auto cut = [&] { Ask("POST", "/practice/relay/cut/", {{"player", me}}); };
    test::RunFor(5);
    cut();
    test::RunFor(5);
    other->SitDown(/*isRejoining=*/false);
    auto& theirs = other->agent->GetGame();
    ASSERT_TRUE(RunUntil([&] { return !theirs.playerController.players.empty(); }));
    cut();
    ASSERT_TRUE(test::RunUntil(IsPlaying, 300, 0.2));
    EXPECT_TRUE(other->agent->IsHost());
    const auto roles = hosted::GamePlayManager::Strategy()->gameModel.roleCardController.shuffledRoleCards;
    EXPECT_FALSE(hosted::Contains(roles, RoleList::Mayor)) << "simple ones were chosen";
    EXPECT_EQ(theirs.roleCardController.shuffledRoleCards, roles);
}

TEST_F(FriendlyLobbyTest, ALobbyOnAnotherDeviceMakesRoomForOneThatIsPaidOtherwise) {
    ComeHome();
    const auto tablet = engine::Make<test::OtherDevice>(server.players.Own({me, "tablet"}), permission);
    other->token = tablet->token;
    Result(tablet->Connect());
    EXPECT_TRUE(Result(tablet->relay->matchmaker->CreateMatch()));
    Ask("POST", "/api/lobby/", {{"name", tablet->relay->matchmaker->GetMatchID()}, {"shared", true}});
    server.players.Give(me, "coin", -1500);
    Tap("FriendlyMatchButton");
    Tap("OpenLobbyButton");
    EXPECT_TRUE(Says("موجودی کافی نیست"));
    EXPECT_TRUE(server.Calls("DELETE /api/lobby/{id}/").empty()) << "for a room that can't be paid";
    Popups().CloseAllPopups();
    Settle(1.2);
    server.players.Give(me, "coin", 1500);
    OpenLobby();
    EXPECT_EQ(server.Calls("DELETE /api/lobby/{id}/").size(), 1u);
}

TEST_F(FriendlyLobbyTest, ALinkThatWasRefusedForWantOfCoinsIsTriedAgainWhenHomeLoadsNext) {
    ComeHome();
    FollowLinkWithoutCoins();
    Raise(MainMenuLoaded_GameStartupEvent());
    ASSERT_TRUE(RunUntil(IsInLobby));
    LobbyService().LeaveLobby();
    Popups().CloseAllPopups();
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle(2);
    EXPECT_FALSE(IsInLobby()) << "it has been followed";
}

TEST_F(FriendlyLobbyTest, ARefusedLinkIsForgottenInTheNextLobby) {
    ComeHome();
    FollowLinkWithoutCoins();
    OpenLobby();
    PressBack();
    Tap("بله");
    ExpectNothingIsLeft();
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle(2);
    EXPECT_FALSE(IsInLobby());
}

TEST_F(FriendlyLobbyTest, AFailureAtAnyStepOfCreatingLeavesNothingBehind) {
    ComeHome();
    for (auto call : {"GET /api/match/type/", "POST /api/match/type/{id}/can_create_friendly/",
                      "GET /api/match/configuration/", "POST /api/lobby/"}) {
        SCOPED_TRACE(call);
        server.Fail(call, {.status = 500});
        Tap("FriendlyMatchButton");
        Tap("OpenLobbyButton");
        EXPECT_TRUE(Says("به اتاق وصل نشدیم"));
        ExpectNothingIsLeft();
        server.Heal();
        Popups().CloseAllPopups();
        Settle(1.2);
    }
    OpenLobby();
}

TEST_F(FriendlyLobbyTest, AnInvitationArrivesAtOnceAndOnlyFromAFriend) {
    ComeHome();
    const Json invitation{{"lobby", LetOtherOpenALobby()}, {"invitee", me}};
    EXPECT_EQ(Ask("POST", "/api/lobby/invitation/", invitation).first, 403);
    const Json third = server.SignUp("third");
    server.store.Set(other->id, "friends", Json::List{me, third["id"]});
    Ask("POST", "/api/lobby/invitation/", {{"lobby", invitation["lobby"]}, {"invitee", third["id"]}});
    Tap("FriendlyMatchButton");
    EXPECT_TRUE(Says("دعوتنامه‌ای نداری"));
    for (int times = 0; times < 2; ++times) {
        Ask("POST", "/api/lobby/invitation/", invitation);
        Ask("POST", "/api/lobby/invitation/", invitation);
        Settle();
        EXPECT_FALSE(Has("AcceptFreeMatchButton"));
        if (times > 0) break;
        Tap("DeclineButton");
        EXPECT_FALSE(Has("DeclineButton")) << "one row for each player";
    }
    for (auto call : {"GET /api/match/type/", "POST /api/lobby/invitation/{id}/accept/"}) {
        server.Fail(call, {.status = 503});
        Tap("AcceptSharedPaymentMatchButton");
        Settle(3);
        server.Heal();
        EXPECT_FALSE(IsInLobby());
        if (Has("confirm")) Tap("confirm");
    }
    Tap("AcceptSharedPaymentMatchButton");
    EXPECT_TRUE(RunUntil(IsInLobby)) << "an invitation that couldn't be accepted stays";
    EXPECT_EQ(Data<LastFriendlyLobbyOwner>(), std::to_string(other->id));
    other->token = third["credentials"]["access"].String();
    EXPECT_EQ(Ask("GET", "/api/lobby/invitation/").second.Size(), 1u) << "only the player has declined";
}

TEST_F(FriendlyLobbyTest, TheBadgeForgetsAnInvitationWhoseRoomHasClosed) {
    ComeHome();
    server.store.Set(other->id, "friends", Json::List{me});
    Ask("POST", "/api/lobby/invitation/", {{"lobby", LetOtherOpenALobby()}, {"invitee", me}});
    const auto hasBadge = [] { return !engine::FindNodes("FriendlyMatchButton/Badge").empty(); };
    EXPECT_TRUE(RunUntil(hasBadge));
    other->relay->SendMessage_AsMatchState(wire::kLobbyLeft, "");
    Settle();
    Raise(LookAgain());
    EXPECT_TRUE(RunUntil([&] { return !hasBadge(); }));
}

TEST_F(FriendlyLobbyTest, FriendsWhoRepeatAnInvitationDoNotUseUpThePlayersRequests) {
    ComeHome();
    server.store.Set(other->id, "friends", Json::List{me});
    const Json invitation{{"lobby", LetOtherOpenALobby()}, {"invitee", me}};
    const auto asked = [this] { return server.Calls("GET /api/lobby/invitation/").size(); };
    Settle(2);
    const auto before = asked();
    for (int times = 0; times < 50; ++times) {
        server.Do([&] { server.Push(me, "friendly_match_invited", {{"invitation", {{"lobby", 1}}}}); });
        Settle(0.1);
    }
    EXPECT_GE(asked(), before + 5);
    EXPECT_LE(asked(), before + 7) << "about one a second";

    int pushed = 0;
    ServiceLocator::Find<net::SocketIOManager>().OnFriendlyMatchInvited.Add(
        other.get(), [&](const net::AddFriendDto&) { ++pushed; });
    for (int times = 0; times < 5; ++times)
        Ask("POST", "/api/lobby/invitation/", invitation);
    Settle();
    EXPECT_EQ(pushed, 1) << "it is still open";
}

TEST_F(FriendlyLobbyTest, AGuestWhoLosesTheConnectionFindsTheInvitationAgain) {
    ComeHome();
    server.store.Set(other->id, "friends", Json::List{me});
    Ask("POST", "/api/lobby/invitation/", {{"lobby", LetOtherOpenALobby()}, {"invitee", me}});
    const auto invitations = [this] { return Result(GetAllInvitationsRequest().Send())->size(); };
    for (int visit = 1; visit <= 2; ++visit) {
        EXPECT_EQ(invitations(), 1u);
        Tap("FriendlyMatchButton");
        Settle();
        Tap("AcceptSharedPaymentMatchButton");
        ASSERT_TRUE(RunUntil(IsInLobby));
        EXPECT_EQ(invitations(), 0u) << "the guest is there";
        Raise(OnLobbyConnectionProblem());
        ExpectNothingIsLeft();
        Popups().CloseAllPopups();
        Settle();
    }
}

TEST_F(FriendlyLobbyTest, APracticeFriendDoesNotWaitForVisitorsForEver) {
    server.Change("lobbies.json", "practice_hosts", {{"after_matches", 0}, {"every_minutes", 2}});
    ComeHome();
    const std::int64_t host = server.players.People().front();
    server.store.Set(me, "friends", Json::List{host});
    ASSERT_EQ(Result(GetAllInvitationsRequest().Send())->size(), 1u);
    EXPECT_TRUE(server.players.IsSeated(host));
    test::RunFor(125);
    EXPECT_FALSE(server.players.IsSeated(host));
}

TEST_F(FriendlyLobbyTest, APracticeMemberStartsOnceThePlayerIsReadyAndOnlyTheGroupSeesIt) {
    server.Change("lobbies.json", "practice_hosts.after_matches", 0);
    ComeHome();
    auto listed = Result(GetGroupLobbiesRequest(1).Send());
    const int lobby = listed->Lobbies.at(0).lobbyID;
    EXPECT_TRUE(Result(RetrieveGroupLobbyRequest(lobby).Send()));
    EXPECT_TRUE(Result(GroupLobbyCanJoinRequest(lobby).Send())->permission.canJoin);
    ASSERT_TRUE(Result(LobbyService().TryJoinALobby(SetupLobby::Group, lobby)));
    Popup_Lobby::Open(SetupLobby::Group);
    ASSERT_TRUE(Says("۸ نفر از ۹"));

    auto group = practice::groups::LoadGroup(server, 1);
    std::erase_if(group.members, [&](auto& member) { return member.id == other->id; });
    practice::groups::SaveGroup(server, group);
    EXPECT_EQ(Ask("GET", fmt::format("/api/group_lobby/{}/can_join/", lobby)).first, 403);
    EXPECT_NE(Ask("GET", "/api/group_lobby/?group=1").first, 200);

    Tap("ReadyButton");
    ASSERT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
    EXPECT_EQ(server.players.Amount(me, "coin"), 1900);
    const std::string match = Result(GetGroupActiveMatchesRequest(1).Send())->Lobbies.at(0).uuid;
    EXPECT_EQ(match + wire::kNodeSuffix, Data<LastFriendlyMatchID>());
    EXPECT_EQ(Ask("POST", "/api/match/" + match + "/can_spectate/").first, 200);
}

TEST_F(FriendlyLobbyTest, AGuestTakesOverTheMatchWhenTheOwnerLeavesIt) {
    ComeHome();
    const int lobby = LetOtherOpenALobby();
    FollowLink(lobby);
    ASSERT_TRUE(RunUntil(IsInLobby));
    Settle();
    Tap("ReadyButton");
    LetOtherStart(lobby);
    ASSERT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
    auto& ours = *hosted::GamePlayManager::Strategy();
    EXPECT_FALSE(ours.AmIHost());
    EXPECT_EQ(server.players.State(me), 2) << "friends see it";
    const std::string match = Data<LastFriendlyMatchID>().substr(0, Data<LastFriendlyMatchID>().find('.'));
    EXPECT_EQ(Ask("POST", "/api/match/" + match + "/can_spectate/").first, 200) << "by the link that the table shares";

    other.reset();
    EXPECT_TRUE(test::RunUntil([&] { return ours.gameModel.State() == hosted::GameStates::InitialVote; }, 900, 0.5));
    EXPECT_TRUE(ours.AmIHost());
}

TEST_F(FriendlyLobbyTest, AGroupsRunningMatchIsCountedAndCanBeWatchedFromItsList) {
    ComeHome();
    auto group = practice::groups::LoadGroup(server, 1);
    if (!group.Find(other->id)) group.members.push_back({.id = other->id});
    practice::groups::SaveGroup(server, group);
    const auto running = [&] { return practice::groups::LoadGroup(server, 1).activeMatches; };
    const int lobby = LetOtherOpenALobby(/*group=*/1);
    EXPECT_EQ(running(), 0);
    LetOtherStart(lobby);
    auto& theirs = other->agent->GetGame();
    ASSERT_TRUE(test::RunUntil([&] { return theirs.Flow().hasFirstSpoken; }, 200, 0.2));
    EXPECT_EQ(running(), 1);

    social::groups::GroupLobbyHooks::Get().openMatches(1);
    Settle();
    Picture("group_running_match");
    Tap("SpectateBtn");
    ASSERT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
    auto& ours = hosted::GamePlayManager::Strategy()->gameModel;
    const int speaker = theirs.Flow().currentSpeakerId;
    EXPECT_TRUE(test::RunUntil([&] { return ours.Flow().currentSpeakerId != speaker; }, 60, 0.2));
    EXPECT_GT(ours.playerController.myId, hosted::kGodSeat);
    test::RunFor(2);
    Picture("group_match_watched");

    other->relay->LeaveMatchAsync(other->relay->matchmaker->GetMatchID()).Forget();
    EXPECT_TRUE(test::RunUntil([&] { return running() == 0; }, 30, 0.5)) << "nobody is left to host it";
}

TEST_F(FriendlyLobbyTest, AGroupThatRisesALevelPaysLessForAWhile) {
    ComeHome();
    server.players.Give(me, "gem", 100);
    other->token = Data<AccessToken>();  // from here on the requests are the player's own
    ASSERT_EQ(Ask("POST", "/api/social/group/donation/6/donate/", {{"group", 1}}).first, 200);
    Result(social::groups::GroupServerManager::Get().RetrieveGroup(1));
    SetData<LastOpenedGroup>(1);
    Popup_InitializeFriendlyMatch::Open(SetupLobby::Group);
    Settle();
    Tap("DangiDongiButton");
    EXPECT_TRUE(Shows("۸۰"));
    Picture("group_level_discount");
    Tap("OpenLobbyButton");
    ASSERT_TRUE(Says("همه آماده‌اند"));
    const auto coins = server.players.Amount(me, "coin");
    Tap("StartGameButton");
    ASSERT_TRUE(RunUntil([&] { return server.players.Amount(me, "coin") != coins; }));
    EXPECT_EQ(server.players.Amount(me, "coin"), coins - 80);

    Ask("POST", "/practice/clock/", {{"hours", 25}});
    EXPECT_EQ(practice::groups::LobbyDiscountPercent(server, practice::groups::LoadGroup(server, 1)), 0);
}

TEST_F(FriendlyLobbyTest, WhoCanPayTheGroupsPriceMayOpenALobby) {
    ComeHome();
    server.players.Give(me, "coin", 60 - server.players.Amount(me, "coin"));  // a share costs 100
    EXPECT_FALSE(Result(CanCreateFriendlyLobbyRequest(/*shared=*/true).Send()));
    practice::groups::Group group = practice::groups::LoadGroup(server, 1);
    group.members.push_back({.id = me});
    group.discountPercent = 50;
    group.discountEnd = server.Now() + 60'000;
    practice::groups::SaveGroup(server, group);
    EXPECT_TRUE(Result(CanCreateFriendlyLobbyRequest(/*shared=*/true).Send()));
}

TEST_F(FriendlyLobbyTest, AGroupsDiscountCountsOnceAndEnds) {
    ComeHome();
    SetData<GroupHasLobbyDiscount>(true);
    SetData<LastGroupLobbyDiscount>("0.25");
    SetData<LastGroupLobbyDiscountExpirationTime>(
        FormatDateTime(DateTime(std::chrono::milliseconds(server.Now() + 10'000))));
    ReplaceData<GroupsThatHaveTimeLimitedOffer>({1, 2});
    Popup_InitializeFriendlyMatch::Open(SetupLobby::Group);
    Settle();
    Tap("DangiDongiButton");
    EXPECT_TRUE(Shows("۷۵"));
    EXPECT_FALSE(Shows("دعوتنامه"));
    Picture("group_discount");
    EXPECT_TRUE(Says("۱۰۰"));
}

TEST_F(FriendlyLobbyTest, SettingsStayInTheirBoundsAndAreKeptOnlyWhenSaved) {
    ComeHome();
    OpenLobby();
    for (auto way : {"Cancel", "Save"}) {
        EXPECT_NE(Data<FriendlyMatchSettingTurnTime>(), 50);
        Tap("SettingButton");
        for (auto path : {"Turn/Up", "Challenge/Down"})
            Popups().CurrentPopup()->GetNode().Named("Steppers")->At(path).Find<engine::Button>()->Click();
        for (auto button : {"LeftButton", "RightButton", "RightButton", way})
            Tap(button);
    }
    EXPECT_EQ(Data<FriendlyMatchSettingTurnTime>(), 50);
    EXPECT_EQ(Data<FriendlyMatchSettingChallengeTime>(), 20);
    EXPECT_EQ(Data<FriendlyMatchSettingScenario>(), 1);
}

TEST(FriendlyMatchType, IsFoundByItsExactNameAndWinsBackTheEntry) {
    const auto read = [](const char* text) { return ReadFriendlyMatchType(Json::Parse(text)); };
    EXPECT_EQ(read(R"([{"name": "friendly", "id": 10}])").matchTypeID, 0);
    const auto type = read(R"([{"name": "Friendly", "id": 10, "entry_cost": {"amount": 100},
                                "winner_package": {"items": [{"amount": 7, "currency": {"name": "Coin"}}]}}])");
    EXPECT_EQ(type.winCoinAmount, 107);
    EXPECT_EQ(type.sharedRatio, 1);
    const std::string practice = engine::Resources::Text("practice/match_types.json");
    EXPECT_EQ(read(practice.c_str()).matchTypeID, hosted::relay::kFriendlyMatchType);
}

}  // namespace

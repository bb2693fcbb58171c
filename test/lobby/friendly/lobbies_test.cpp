#include "foundation/data/data_manager.h"
#include "hosted/scene/game_play_manager.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/friendly/popup_initialize_friendly_match.h"
#include "lobby/friendly/popup_lobby.h"
#include "practice/social/groups.h"
#include "test/support/recording_device.h"
#include "test/support/start_test.h"
#include "ui/loading/loading_overlay.h"

using namespace lobby;
using namespace foundation;
using engine::Json;
namespace wire = hosted::relay;

namespace {

/// Another person's connection to the relay.
struct OtherPerson final : engine::Object {
    OtherPerson(const Json& account) : id(account["id"].Int()), token(account["credentials"].Get("access", "")) {
        relay->SetCredentials(account["uuid"].String(), token);
        relay->RegisterLobbyStateCallback({this, [this](int opCode, const std::string& text) { last[opCode] = text; }});
    }
    engine::Task<> Connect(const Json& permission) {
        const Json& server = permission["servers"][0];
        relay->clientSettings = {"http", server["ip"].String(), server.Get("port", 0),
                                 server["config"][0]["config"]["key"].String()};
        return relay->HandleNakamaActivityPrequesites(true);
    }

    std::int64_t id;
    std::string token;
    std::map<int, std::string> last;  // by opcode
    engine::Own<hosted::NakamaManager> relay = engine::Make<hosted::NakamaManager>(true);
};

struct FriendlyLobbyTest : test::StartTest {
    FriendlyLobbyTest() {
        server.Change("lobbies.json", "seconds", {{"answer", 0.2}, {"filling", 5}, {"arrival", 0.1}, {"life", 90}});
    }
    ~FriendlyLobbyTest() override { other.reset(); }

    void ComeHome() {
        Launch();
        ASSERT_TRUE(ComesHome());
        Popups().CloseAllPopups();
        me = server.PlayerOf(Data<AccessToken>());
        server.players.Give(me, "coin", 2000 - server.players.Amount(me, "coin"));
        other = engine::Make<OtherPerson>(server.SignUp("other"));
        server.players.Give(other->id, "coin", 2000);
        Settle();
    }
    void OpenLobby() {
        Tap("FriendlyMatchButton");
        Tap("OpenLobbyButton");
        ASSERT_TRUE(RunUntil(IsInLobby));
        Settle();
    }
    /// Gives the lobby's id.
    int LetOtherOpenALobby() {
        Result(other->Connect(Ask("POST", "/api/match/type/10/can_create_friendly/").second));
        EXPECT_TRUE(Result(other->relay->matchmaker->CreateMatch()));
        return Ask("POST", "/api/lobby/", {{"name", other->relay->matchmaker->GetMatchID()}, {"shared", true}})
            .second.Get("id", 0);
    }
    void FollowLink(int lobby) {
        engine::Device::link_opened.Raise("gloamtide://game?join_lobby?id!" + std::to_string(lobby));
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
    std::int64_t me = 0;
    engine::Own<OtherPerson> other;
};

TEST_F(FriendlyLobbyTest, APersonTakesAGuestsSeatAndTheOwnerPaysOnceAndFindsTheWayBack) {
    ComeHome();
    OpenLobby();
    ASSERT_TRUE(Says("همه آماده‌اند"));
    const std::string id = Data<LastFriendlyLobbyID>();
    Result(other->Connect(Ask("POST", "/api/match/type/10/can_create_friendly/").second));
    EXPECT_FALSE(Result(other->relay->matchmaker->JoinMatchOfID(Data<LastFriendlyRoomName>()))) << "not admitted yet";
    const Json lobby = Ask("POST", "/api/lobby/" + id + "/can_join/").second;
    EXPECT_TRUE(lobby["link"].String().ends_with("join_lobby?id!" + id));
    ASSERT_TRUE(Result(other->relay->matchmaker->JoinMatchOfID(lobby["name"].String())));
    other->relay->SendMessage_AsMatchState(wire::kLobbyJoined, "");
    ASSERT_TRUE(Says("۸ نفر از ۹"));

    EXPECT_EQ(Ask("DELETE", "/api/lobby/" + id + "/").first, 403);
    other->relay->SendMessage_AsMatchState(wire::kLobbyReady, "true");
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
    Restart();
    EXPECT_TRUE(test::RunUntil(IsPlaying, 300, 0.2));
    EXPECT_EQ(server.players.Amount(me, "coin"), 1000);
}

TEST_F(FriendlyLobbyTest, EveryEndOfALobbyIsExplainedAndANewOneCanFollow) {
    ComeHome();
    const int lobby = LetOtherOpenALobby();
    FollowLink(lobby);
    ASSERT_TRUE(RunUntil(IsInLobby));
    Settle();
    EXPECT_FALSE(Has("StartGameButton"));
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
    EXPECT_TRUE(Says("به میز وصل نشدیم"));
    ExpectNothingIsLeft();
    PressBack();

    OpenLobby();
    EXPECT_TRUE(test::RunUntil([] { return !IsInLobby(); }, 100, 0.2));
    EXPECT_TRUE(Says("زمان اتاق به اتمام رسید"));
    ExpectNothingIsLeft();

    FollowLink(lobby);
    EXPECT_TRUE(Says("این میز دیگر وجود ندارد"));
    EXPECT_EQ(Data<OpenedUsingLobbyDeepLink>(), std::to_string(lobby));
    EXPECT_EQ(server.players.Amount(me, "coin"), 2000);
}

TEST_F(FriendlyLobbyTest, AFailureAtAnyStepOfCreatingLeavesNothingBehind) {
    ComeHome();
    for (auto call : {"GET /api/match/type/", "POST /api/match/type/{id}/can_create_friendly/",
                      "GET /api/match/configuration/", "POST /api/lobby/"}) {
        SCOPED_TRACE(call);
        server.Fail(call, {.status = 500});
        Tap("FriendlyMatchButton");
        Tap("OpenLobbyButton");
        EXPECT_TRUE(Says("به میز وصل نشدیم"));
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
    server.store.Set(other->id, "friends", Json::List{me});
    Tap("FriendlyMatchButton");
    EXPECT_TRUE(Says("دعوتنامه‌ای نداری"));
    for (auto answer : {"DeclineButton", "AcceptSharedPaymentMatchButton"}) {
        Ask("POST", "/api/lobby/invitation/", invitation);
        Ask("POST", "/api/lobby/invitation/", invitation);
        Settle();
        EXPECT_FALSE(Has("AcceptFreeMatchButton"));
        Tap(answer);
        EXPECT_FALSE(Has(answer)) << "one row for each player";
    }
    EXPECT_TRUE(RunUntil(IsInLobby));
    EXPECT_EQ(Data<LastFriendlyLobbyOwner>(), std::to_string(other->id));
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
    EXPECT_EQ(Ask("GET", "/api/group_lobby/" + std::to_string(lobby) + "/can_join/").first, 403);
    EXPECT_NE(Ask("GET", "/api/group_lobby/?group=1").first, 200);

    Tap("ReadyButton");
    ASSERT_TRUE(test::RunUntil(IsPlaying, 200, 0.2));
    EXPECT_EQ(server.players.Amount(me, "coin"), 1900);
    const std::string match = Result(GetGroupActiveMatchesRequest(1).Send())->Lobbies.at(0).uuid;
    EXPECT_EQ(match + wire::kNodeSuffix, Data<LastFriendlyMatchID>());
    EXPECT_EQ(Ask("POST", "/api/match/" + match + "/can_spectate/").first, 200);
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
}

}  // namespace

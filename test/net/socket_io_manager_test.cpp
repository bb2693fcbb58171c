#include "net/socket/socket_io_manager.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/services/game_events.h"
#include "net/socket/group_lobby_record.h"
#include "test/support/fake_socket_io.h"
#include "test/support/net_test.h"

using namespace net;
using engine::Json;
using foundation::Raise;
using foundation::SetData;

namespace {

struct SocialSocket : test::NetTest {
    SocialSocket() {
        SetData<foundation::SocketIP>("http://social.example:9001/social");
        SetData<foundation::ProfileName>("Sara");
        http.On("GET", "/api/social/group/", Json::Array({Json{{"id", 7}, {"name", "x"}}, Json{{"id", 8}}}));
    }
    test::FakeSocketIo::Link& Connect() {
        Raise(foundation::MetaSceneWasLoaded());
        sockets.Last().Accept();
        return sockets.Last();
    }
    static std::vector<std::string> Sent(const test::FakeSocketIo::Link& link) {
        std::vector<std::string> all;
        for (auto& sent : link.sent)
            all.push_back(sent.event + sent.argument.Text());
        return all;
    }
    test::FakeSocketIo sockets;
    SocketIOManager& social = foundation::ServiceLocator::Register(engine::Make<SocketIOManager>());
    std::vector<std::string> heard;
};

TEST_F(SocialSocket, ConnectsWithTheHomeSceneAndJoinsItsRooms) {
    auto& link = Connect();
    EXPECT_EQ(link.url, "http://social.example:9001");
    EXPECT_EQ(link.space, "/social");
    EXPECT_EQ(link.Query("token"), "access-1");
    link.Push("connected", {{"data", 77}});
    EXPECT_TRUE(social.Connected);
    EXPECT_EQ(social.MySocketId, "77");
    link.Push("subscribe", Json());
    loop.Run(1);
    std::vector<std::string> rooms{R"(subscribe{"room":"single"})", R"(join_rooms{"rooms":[7,8]})"};
    EXPECT_EQ(Sent(link), rooms);
    social.OnJoinRoom.Add(&Root(), [&](const joinRoomsResponse& joined) { heard.push_back(joined.message); });
    link.Push("join_rooms", {{"message", "joined"}});
    EXPECT_EQ(heard, std::vector<std::string>{"joined"});

    // A connection that comes back subscribes again, with the groups of that time.
    const std::pair<Json, std::string> groups[] = {{Json::Array({Json{{"id", 9}}}), R"(join_rooms{"rooms":[9]})"},
                                                   {Json::Array(), ""}};
    for (auto& [list, joined] : groups) {
        link.Lose();
        EXPECT_FALSE(social.Connected);
        link.sent.clear();
        http.On("GET", "/api/social/group/", list);
        link.Accept();
        link.Push("subscribe", Json());
        loop.Run(1);
        EXPECT_EQ(Sent(link), joined.empty() ? std::vector{rooms[0]} : (std::vector{rooms[0], joined}));
    }
}

TEST_F(SocialSocket, HoldsOneConnectionAtATime) {
    social.OnChat.Add(&social, [&](const std::string& to, const SocketChatMessageModel&) { heard.push_back(to); });
    Connect();
    Connect();
    loop.Frame();
    ASSERT_EQ(sockets.links.size(), 1u);
    sockets.Last().Push("chat", {{"id", "1"}, {"recipient", "9"}});
    EXPECT_EQ(heard, std::vector<std::string>{"9"});

    social.DisconnectSocket();
    social.Emit("chat", Json());
    loop.Frame();
    EXPECT_TRUE(sockets.links.empty());

    SetData<foundation::SocketIP>("");
    Raise(foundation::MetaSceneWasLoaded());
    EXPECT_TRUE(sockets.links.empty());
}

TEST_F(SocialSocket, RenewsARefusedToken) {
    SetData<foundation::RefreshToken>("refresh-1");
    http.On("POST", "/api/player/token/refresh/", {.body = R"({"access": "access-2"})", .delay = 1});
    Raise(foundation::MetaSceneWasLoaded());
    sockets.Last().Refuse("NOT AUTHORIZED");
    sockets.Last().Refuse("NOT AUTHORIZED");
    loop.Run(2);
    EXPECT_EQ(http.Count("POST", "/api/player/token/refresh/"), 1u);
    EXPECT_EQ(sockets.links.size(), 1u);
    EXPECT_EQ(sockets.Last().Query("token"), "access-2");

    sockets.Last().Refuse("NOT AUTHORIZED");
    loop.Run(0.5);
    EXPECT_EQ(http.Count("POST", "/api/player/token/refresh/"), 1u) << "the next attempt waits";
    loop.Run(3);
    EXPECT_EQ(http.Count("POST", "/api/player/token/refresh/"), 2u);

    sockets.Last().Accept();
    sockets.Last().Refuse("NOT AUTHORIZED");
    social.DisconnectSocket();
    loop.Run(2);
    EXPECT_TRUE(sockets.links.empty()) << "a match has begun meanwhile";
}

TEST_F(SocialSocket, ConnectsAgainAfterThePausesThatTheServerNeeds) {
    const auto expectNextAfter = [&](double seconds) {
        const auto* before = &sockets.Last();
        loop.Run(seconds - 0.5);
        EXPECT_EQ(&sockets.Last(), before) << seconds;
        loop.Run(1);
        EXPECT_NE(&sockets.Last(), before) << seconds;
    };
    Raise(foundation::MetaSceneWasLoaded());
    sockets.Last().Refuse("busy");
    expectNextAfter(1);
    sockets.Last().Accept();
    EXPECT_TRUE(social.Connected);
    sockets.Last().Lose("io server disconnect");
    EXPECT_FALSE(social.Connected);
    expectNextAfter(2);
    sockets.Last().Accept();
    loop.Run(40);
    sockets.Last().Lose("io server disconnect");
    expectNextAfter(1);

    sockets.Last().Accept();
    sockets.Last().Lose();
    const auto* before = &sockets.Last();
    Raise(foundation::LookAgain());
    EXPECT_NE(&sockets.Last(), before) << "the network is back";
}

TEST_F(SocialSocket, EndsWhenThePlayerSignsOut) {
    http.On("POST", "/api/player/token/refresh/", {.body = R"({"access": "access-2"})", .delay = 1});
    Connect().Refuse("NOT AUTHORIZED");
    foundation::EndAccount();
    SetData<foundation::AccessToken>("");
    loop.Run(2);
    EXPECT_TRUE(sockets.links.empty());
    EXPECT_EQ(foundation::Data<foundation::AccessToken>(), "") << "a late renewal signs nobody in again";
}

TEST_F(SocialSocket, TellsWhatTheServerTells) {
    auto& link = Connect();
    link.Push("connected", {{"data", "77"}});
    Json sender{{"id", 5}, {"profile_name", "Omid"}, {"avatar", Json{{"current", "3"}}}};
    Json chat{
        {"id", "m1"}, {"message", "salaam"}, {"date", "2026-03-01T10:00:00+03:30"}, {"sender", sender}, {"room", "7"}};

    SocketChatMessageModel received, own;
    social.OnGetChat.Add(&social, [&](const SocketChatMessageModel& message) { received = message; });
    social.OnChat.Add(&social, [&](const std::string&, const SocketChatMessageModel& message) { own = message; });
    link.Push("get_chat", chat);
    link.Push("chat", chat);
    EXPECT_EQ(received.message + received.sender.uuid + received.sender.profileName + received.sender.avatarId,
              "salaam5Omid3");
    EXPECT_EQ(received.dateTime, foundation::ParseDateTime("2026-03-01T06:30:00Z"));
    EXPECT_EQ(received.isMyMessage, false);
    EXPECT_EQ(own.sender.uuid + own.sender.profileName, "77Sara");
    EXPECT_EQ(own.isMyMessage, true);

    SocketGroupMessageModel group;
    social.OnGetChatGroup.Add(&social,
                              [&](const SocketGroupMessageModel& message, const std::string&) { group = message; });
    link.Push("get_chat__group", chat);
    EXPECT_EQ(group.GroupId + group.id + group.sender.profileName, "7m1Omid");

    AddFriendDto invitation;
    social.OnFriendlyMatchInvited.Add(&social, [&](const AddFriendDto& dto) { invitation = dto; });
    Json party{{"id", 1}, {"lobby", 44}, {"name", "party"}, {"is_shared", true}, {"owner", sender}};
    link.Push("friendly_match_invited", {{"invitation", party}});
    EXPECT_EQ(invitation.LobbyName + invitation.FriendName + invitation.Id, "44Omid5");

    auto note = [&](auto& notification, const char* name) {
        notification.Add(&social, [this, name](const GroupEventResponse& e) {
            heard.push_back(name + std::to_string(e.GroupId()));
        });
    };
    note(social.OnGroupLeveledUp, "level ");
    note(social.OnGroupPlayerDonated, "gift ");
    note(social.OnGroupPlayerDonated, "the same class twice ");
    link.Push("group_player_donated", {{"group", Json{{"id", 12}}}, {"message", Json{{"type", "donation"}}}});
    link.Push("group_player_donated", {{"group", "unreadable"}});
    link.Push("nobody_knows", Json());
    EXPECT_EQ(heard, std::vector<std::string>{"gift 12"});

    GroupGameStartedResponse started;
    social.OnGroupGameStarted.Add(&social, [&](const GroupGameStartedResponse& match) { started = match; });
    const Json server{{"port", "7350"}, {"configs", Json::Array({{{"config", {{"port", 443}}}}})}};
    link.Push("group_game_started", {{"group", {{"id", 12}}}, {"lobby", {{"servers", Json::Array({server})}}}});
    EXPECT_EQ(started.group.id, 12);
    const auto lobby = engine::FromJson<Lobby>(started.lobby);
    EXPECT_EQ(lobby.servers.at(0).port, 7350);
    EXPECT_EQ(lobby.servers.at(0).configs.at(0).config.port, "443");
}

TEST(SocialRecords, AreReadFromTheServersJson) {
    auto summary = engine::FromJson<ChatSummaryResponse>(
        Json::Parse(R"({"conversations": [{"count": 3, "sender": {"id": "5", "profileName": "Omid"}}]})"));
    ASSERT_EQ(summary.conversations.size(), 1u);
    EXPECT_EQ(summary.conversations[0].count, 3);
    EXPECT_EQ(summary.conversations[0].sender.profileName, "Omid");
    auto conversation =
        engine::FromJson<Conversation>(Json::Parse(R"({"sender": {"profileName": "Omid", "id": 5}, "Count": 2})"));
    EXPECT_EQ(conversation.ProfileName + conversation.Id + std::to_string(conversation.Count), "Omid52");
    EXPECT_EQ(engine::FromJson<ReportResponse>({{"result", "done"}}).result, "done");
    auto refused = engine::FromJson<CustomError>(Json::Parse(R"({"message": "no", "data": {"code": 401}})"));
    EXPECT_EQ(refused.Text(), "[CustomError no, 401, ]");
    EXPECT_EQ(CustomError{.message = "no"}.Text(), "[CustomError no, , ]");
}

}  // namespace

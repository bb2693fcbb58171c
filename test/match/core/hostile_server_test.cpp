/*
 * Feeds a running match with what a broken server might send and checks that its scene, model and
 * role survive. The first test sends real packets from a peer through a connected client, once
 * over each transport, and tells rejected packets from ignored ones by the errors logged. The
 * second goes past the transport: it builds a distorted body for each wire type that is listened
 * to and hands it straight to the presenters. Both rely on the state the fixture sets up, seat 3
 * with the doctor's role.
 */
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/core/model/game_model.h"
#include "match/transport/contract/names.h"
#include "test/match/transport/game_server_peer.h"
#include "test/support/match_test.h"

using namespace foundation;
using engine::Json;

namespace match {
namespace {

/// A match with all its features, whose server talks nonsense.
struct HostileServer : test::MatchTest {
    HostileServer() {
        StartGame(3);
        Tell(RoleDistributionResponse{.Role = RoleType::DoctorRoleType});
        loop.Run(30, 0.25);
    }
    // Takes the response by value, so that the match id can be stamped on it before it is moved
    // into its envelope.
    template <class R> static Message Of(const Guid& match, R response) {
        response.MatchId = match;
        return GeneralResponseModel<R>{std::move(response)};
    }
    GameModel& Model() { return *MatchObjects::TryFind<GameModel>(); }
};

TEST_F(HostileServer, WhatCannotBeReadOrIsMeantForOthersLeavesTheMatchAsItIs) {
    GameServerPeer peer;
    const GameServerEndpoint endpoints[] = {
        {.Kind = GameTransportKind::Udp, .Host = "127.0.0.1", .Port = peer.UdpPort()},
        {.Kind = GameTransportKind::WebSocket, .Url = peer.WsUrl()}};
    const std::string over = RpcProtocolV2_0::PackMessage(Of(id, GameEnded()));
    // Replaces the first occurrence only. The text must occur in the packet, since replace throws
    // when find comes back with npos.
    auto changed = [](std::string packet, const std::string& from, const std::string& to) {
        return packet.replace(packet.find(from), from.size(), to);
    };
    const Guid other = Guid::New();
    // Each of these must log exactly one error, seven for each endpoint. The first needs its
    // length spelled out, because a literal that begins with a zero byte would otherwise give an
    // empty string.
    const std::string unreadable[] = {std::string("\0\xff", 2),
                                      "{}",
                                      "null",
                                      over.substr(0, over.size() / 2),
                                      std::string(50'000, '['),
                                      changed(over, "\"rawData\":\"", "\"rawData\":\"!"),
                                      changed(over, std::string(names::kResponses) + ".GameEnded",
                                              std::string(names::kCommands) + ".CancelGameNotification")};
    // These must pass without an error and without reaching a presenter; an extra error would
    // upset the count compared with the unreadable packets below.
    const std::string ignored[] = {
        changed(over, "GameEnded", "GameBegun"),
        changed(over, names::kAdapters, "System"),
        RpcProtocolV2_0::PackMessage(Of(other, GameEnded())),
        RpcProtocolV2_0::PackMessage(Of(other, RoleDistributionResponse{.Role = RoleType::MayorRoleType})),
        RpcProtocolV2_0::PackMessage(CancelGameNotification{.MatchId = other}),
        RpcProtocolV2_0::PackMessage(ClientMatchToken{.matchId = id, .token = MatchSession::Get().clientToken})};

    // The reference empties when its node is destroyed, which shows whether the scene was left and
    // built anew.
    const engine::Ref<engine::Node> scene = &Root();
    // Both run on across the endpoints: day is the number sent and also the total of messages that
    // should have arrived, 1 after the first endpoint and 2 after the second.
    int day = 0, arrived = 0;
    PresenterRegistry::Arrived().Add(&world, [&](const Message&) { ++arrived; });
    for (auto& endpoint : endpoints) {
        SCOPED_TRACE(endpoint.Text());
        auto client = engine::Make<LiteNetLibClient>();
        auto connecting = client->ConnectAsync({endpoint}, {});
        ASSERT_TRUE(RunUntil([&] { return connecting.Done(); }, test::kHoldClock) && connecting.await_resume());
        for (auto& packet : unreadable)
            peer.SendRaw(packet);
        for (auto& packet : ignored)
            peer.SendRaw(packet);
        // The one good message goes last, so the wait ends on something that is known to come. The
        // run after it gives stragglers time to show up, and the exact comparison of arrived would
        // catch them.
        peer.Send(Of(id, DayAnnouncementResponse{.Day = ++day}));
        ASSERT_TRUE(RunUntil([&] { return arrived >= day; }, test::kHoldClock));
        loop.Run(10, 0.25);
        ASSERT_TRUE(scene);
        EXPECT_EQ(arrived, day);
        EXPECT_EQ(Model().SectionNumber, day);
        EXPECT_EQ(TakeErrors().size(), std::size(unreadable));
        EXPECT_EQ(Model().MyRole, RoleType::DoctorRoleType);
        EXPECT_FALSE(Shows("بازی لغو شد"));
        EXPECT_TRUE(client->IsConnected());
    }
}

/// Every number of a message becomes this one, and every list that takes numbers holds it twice.
Json Twisted(const WireType& type, int number) {
    // Goes down through nested maps and swaps integers and booleans; strings and lists stay as
    // they are. It is a std::function because a lambda held by auto could not call itself by name.
    const std::function<Json(const Json&)> twist = [&](const Json& value) {
        if (!value.IsMap()) return value.IsInt() ? Json(number) : value.IsBool() ? Json(true) : value;
        Json all = Json::Object();
        for (auto& [name, member] : value.Members())
            all.Set(name, twist(member));
        return all;
    };
    // Reading an empty object and writing it back yields a payload with the type's default
    // members, so there is something to twist.
    Json payload = twist(type.write(type.read(Json::Object()).get()));
    for (auto& [name, member] : payload.MutableMembers()) {
        if (!member.IsList()) continue;
        // The item type is found by trial: first a bare number, then an object. With 99, a list of
        // integers becomes [99, 99]. A trial that does not fit is emptied again, or it would spoil
        // the reading of the other lists.
        for (const Json& item : {Json(number), Json{{"PlayerId", number}, {"playerId", number}, {"VoteCount", number}}})
            try {
                member = Json::Array({item, item});
                type.read(payload);
                break;
            } catch (const engine::JsonError&) {
                member = Json::Array();
            }
    }
    return payload;
}

// Presenters may complain of these. The sanitizers see to it that they do no worse.
TEST_F(HostileServer, SeatsAndNumbersThatCannotBeDoNoHarm) {
    // Messages that begin or end a match would change the scene or the seat by right, and the
    // checks at the end need both unchanged.
    auto beginsOrEnds = [](const Message& m) {
        return m.Body<StartGameSuccessResponseModel>() || m.Body<GameMasterModeStartGameSuccessResponseModel>() ||
               m.Body<GameEnded>();
    };
    for (Envelope envelope : {Envelope::General, Envelope::Rejoin})
        for (int number : {-7, 99})
            for (auto& type : WireType::All()) {
                Message message;
                message.kind = {&type, envelope};
                if (!PresenterRegistry::IsHeard(message.kind)) continue;
                message.body = type.read(Twisted(type, number));
                if (beginsOrEnds(message)) continue;
                PresenterRegistry::InvokePresenters(message);
                loop.Run(1, 0.5);
            }
    loop.Run(30, 0.5);
    // Complaints are allowed here, so the errors are taken and dropped.
    TakeErrors();
    ASSERT_EQ(world.ActiveScene(), kScene);
    EXPECT_EQ(Model().MyLogicalId, 3);
    EXPECT_EQ(Model().Players.size(), kNames.size());
}

}  // namespace
}  // namespace match

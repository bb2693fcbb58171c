/*
 * Runs the reconnection service against a link that fails in a scripted way and checks that it
 * stops after three attempts. The service gets no link passed to it, so the link is registered in
 * the ServiceLocator before Reconnect starts and unregistered before the next round registers its
 * own. The test loop drives the coroutine to its end, and the outcome is then read from the
 * finished task.
 */
#include "match/transport/link/game_server_socket_reconnection_service.h"

#include "test/match/transport/game_server_peer.h"

namespace match {
namespace {

/// Reaches the peer at its `good` attempt; fails in one way or another before.
struct FlakyLink final : engine::Object, GameServerConnectionService {
    FlakyLink(GameServerPeer& peer, int good) : peer(peer), good(good) {}
    LiteNetLibClient& GetClient() override { return *client; }
    // The first attempt ends in an exception, and later ones hand the client an empty candidate
    // list until `attempts` equals `good`. With 3 the sequence is throw, empty list, peer; with 4
    // the third list is still empty, so no attempt succeeds.
    engine::Task<bool> ConnectAsync() override {
        if (++attempts == 1) throw std::runtime_error("no network");
        std::vector<GameServerEndpoint> candidates;
        if (attempts == good)
            candidates.push_back({.Kind = GameTransportKind::Udp, .Host = "127.0.0.1", .Port = peer.UdpPort()});
        co_return co_await client->ConnectAsync(candidates, {});
    }
    engine::Task<> DisconnectAsync() override { return client->DisconnectAsync(); }
    engine::Task<bool> EnsureConfiguredTransportAsync() override { return ConnectAsync(); }
    engine::Task<bool> ReconnectForRunningMatchAsync(GameTransportKind) override { return ConnectAsync(); }
    void Send(const Message& message) override { client->SendDataToServer(message); }

    GameServerPeer& peer;
    int good, attempts = 0;
    engine::Own<LiteNetLibClient> client = engine::Make<LiteNetLibClient>();
};

struct Reconnection : test::NetTest {
    GameServerPeer peer;
};

TEST_F(Reconnection, TriesThreeTimes) {
    for (int good : {3, 4}) {
        auto& link = foundation::ServiceLocator::Register(engine::Make<FlakyLink>(peer, good));
        auto service = engine::Make<GameServerReconnectionServiceImplementation>();
        auto reconnecting = service->Reconnect();
        ASSERT_TRUE(RunUntil([&] {
            RunUntil([&] { return !link.client->IsConnecting(); }, test::kHoldClock);  // an attempt takes no time
            return reconnecting.Done();
        }));
        // The coroutine's exception is kept in the task and comes out only at await_resume, which
        // is why the task must be done first.
        if (good == 3)
            EXPECT_NO_THROW(reconnecting.await_resume());
        else
            EXPECT_THROW(reconnecting.await_resume(), ReconnectionFailedException);
        EXPECT_EQ(link.attempts, 3);
        EXPECT_EQ(service->IsSocketConnected(), good == 3);
        EXPECT_EQ(TakeErrors().size(), 1u);
        foundation::ServiceLocator::UnRegister<GameServerConnectionService>();
    }
}

}  // namespace
}  // namespace match

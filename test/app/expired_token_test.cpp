/*
 * Checks that a match connection survives an access token that has run out. The fixture brings a
 * signed-in player home, then the tests plant a bad token, reconnect and count the refresh
 * requests at the server. The last test is about the refresher alone and an account that ends
 * while it waits.
 */
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "match/transport/link/game_server_connection_service.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "net/http/access_token_refresher.h"
#include "practice/tokens.h"
#include "test/support/start_test.h"

namespace app {
namespace {

using namespace foundation;

struct ExpiredToken : test::StartTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(ComesHome());
        test::RunFor(5);
    }
    void ForceTransport(const std::string& transport) {
        const engine::Json how{{"force_transport", transport},
                               {"udp", "127.0.0.1:" + std::to_string(server.MatchPort())},
                               {"ws_url", "ws" + server.Address().substr(4) + "/match"}};
        SetData<GameServerNetworkConfigJson>(engine::Json{{"transport", how}}.Text());
    }
    /// Whether a new connection is still open after the server has seen its token.
    bool Reconnects() {
        // The old connection is closed first, as it was let in with an earlier token and would
        // prove nothing about the new one.
        auto closing = Client().DisconnectAsync();
        RunUntil([&] { return closing.Done(); });
        auto connecting = ServiceLocator::Find<match::GameServerSocketReconnectionService>().Reconnect();
        RunUntil([&] { return connecting.Done(); });
        // A refusal may follow after the connection was opened, so the result is read a second
        // later.
        test::RunFor(1);
        return Client().IsConnected();
    }
    match::LiteNetLibClient& Client() { return ServiceLocator::Find<match::GameServerConnectionService>().GetClient(); }
    std::size_t Refreshes() { return server.Calls("POST /api/player/token/refresh/").size(); }
};

TEST_F(ExpiredToken, IsRenewedBeforeTheGameServerSeesIt) {
    for (auto transport : {"udp", "ws"}) {
        SCOPED_TRACE(transport);
        ForceTransport(transport);
        const auto before = Refreshes();
        EXPECT_TRUE(Reconnects());
        EXPECT_EQ(Refreshes(), before) << "a good token is kept";
        // The token names an expiry that has already passed, so the game can see for itself that
        // it needs a new one, and one refresh is enough.
        SetData<AccessToken>(practice::Tokens(server).Make({std::stoll(Data<ID>())}, "access", -1));
        EXPECT_TRUE(Reconnects());
        EXPECT_EQ(Refreshes(), before + 1);
    }
}

TEST_F(ExpiredToken, OneThatNamesNoExpiryIsRenewedAfterTheRefusal) {
    ForceTransport("ws");
    SetData<JwtToken>("");  // without one for matches, the access token opens the connection
    // This text carries no expiry that could be read beforehand. The refusal by the server is what
    // leads to the refresh, and the connection must still stand at the end.
    SetData<AccessToken>("revoked");
    EXPECT_TRUE(Reconnects());
    EXPECT_EQ(Refreshes(), 1u);
}

TEST_F(ExpiredToken, ALateRenewalDoesNotReachTheNextAccount) {
    server.Fail("POST /api/player/token/refresh/", practice::Fault::Parse("late 3"));
    auto refreshing = net::AccessTokenRefresher::Get().Refresh();
    // The account ends while the answer is on its way. The late token belongs to the former player
    // and must not overwrite the one that is set next.
    EndAccount();
    SetData<AccessToken>("next access token");
    ASSERT_TRUE(RunUntil([&] { return refreshing.Done(); }));
    EXPECT_EQ(Data<AccessToken>(), "next access token");
}

}  // namespace
}  // namespace app

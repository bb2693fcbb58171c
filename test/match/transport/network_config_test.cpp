/*
 * Checks how the server's JSON becomes an ordered list of endpoints, how reconnect times are kept
 * within bounds, and how the store holds on to a usable configuration. Selected parses a transport
 * section, lets the selector choose and joins the result into one text, so a whole order can be
 * compared at once.
 */
#include "match/transport/link/network_config.h"

#include "foundation/data/data_manager.h"
#include "test/support/game_test.h"

namespace match {
namespace {

// The host and port are the fallback for UDP when the JSON names none; last is the transport that
// worked before.
std::string Selected(const std::string& transport, const std::string& last = "",
                     const std::string& host = "old.example", int port = 9050) {
    auto config = GameServerNetworkConfig::Parse(R"({"transport":)" + transport + "}");
    if (!config) return "not valid";
    std::string all;
    for (auto& endpoint : GameServerTransportSelector::Select(*config, host, port, last))
        all += (all.empty() ? "" : ", ") + endpoint.Text();
    return all;
}

TEST(NetworkConfig, EndpointsInTheServersOrder) {
    const std::string both = R"("ws_url":" ws://w.example:81/x ","wss_url":"wss://s.example")";
    // Without a mode the forced transport is used, and UDP steps in if that has no usable address.
    // In auto the usual order is wss, udp, ws; a last "ws" moves ahead of udp. For
    // ["ws","x","WS","wss"] the unknown "x" and the repeated "WS" drop out and wss still goes
    // first, which leaves wss, ws; the last "udp" is not added, as the list lacks it. A wss
    // address comes first even when the list names just "udp".
    struct {
        std::string transport, last, endpoints;
    } cases[] = {
        {"{}", "", "udp://old.example:9050"},
        {R"({"mode":"force","force_transport":" WS ",)" + both + "}", "", "ws://w.example:81/x"},
        {R"({"force_transport":"wss","ws_url":"ws://w.example"})", "", "udp://old.example:9050"},  // it has no address
        {R"({"force_transport":"pigeon"})", "", "udp://old.example:9050"},
        {R"({"mode":"AUTO",)" + both + "}", "", "wss://s.example, udp://old.example:9050, ws://w.example:81/x"},
        {R"({"mode":"auto",)" + both + "}", "ws", "wss://s.example, ws://w.example:81/x, udp://old.example:9050"},
        {R"({"mode":"auto","auto_order":["ws","x","WS","wss"],)" + both + "}", "udp",
         "wss://s.example, ws://w.example:81/x"},  // replaces the usual order
        {R"({"mode":"auto","auto_order":["udp"],)" + both + "}", "", "wss://s.example, udp://old.example:9050"},
        {R"({"mode":"auto","auto_order":["ws"],"ws_url":"wss://s.example"})", "",
         "udp://old.example:9050"},  // another scheme
        {R"({"udp":"u.example:77"})", "", "udp://u.example:77"},
        {R"({"udp":"u.example"})", "", "udp://u.example:9050"},
        {R"({"udp":"any://u.example:78/path"})", "", "udp://u.example:78"},
        {R"({"udp":5})", "", "not valid"},
    };
    for (auto& c : cases)
        EXPECT_EQ(Selected(c.transport, c.last), c.endpoints) << c.transport << " after " << c.last;
    // Without a host, or with port 0, UDP is no candidate, and nothing else is configured.
    EXPECT_EQ(Selected("{}", "", "", 9050), "");
    EXPECT_EQ(Selected("{}", "", "old.example", 0), "");
}

TEST(NetworkConfig, TimesOfAReconnect) {
    GameServerNetworkConfig config;
    EXPECT_EQ(config.ReconnectWindow().count(), 2);
    EXPECT_EQ(config.BackoffForAttempt(0), 500);
    // An attempt far beyond the first gets 4000, so the wait does not grow without end.
    EXPECT_EQ(config.BackoffForAttempt(9), 4000);
    config = *GameServerNetworkConfig::Parse(
        R"({"transport":{"connect_timeout_ms":0},"reconnect":{"client_margin_seconds":9,"backoff_ms":[50]}})");
    // A margin of 9 exceeds the window, which stops at 0 instead of turning negative. Likewise a
    // backoff of 50 is raised to 100, and a timeout of 0 gives way to 10000.
    EXPECT_EQ(config.ReconnectWindow().count(), 0);
    EXPECT_EQ(config.BackoffForAttempt(0), 100);
    EXPECT_EQ(config.Transport.ConnectTimeoutMs, 10000);
}

struct NetworkConfigStore : test::GameTest {};

TEST_F(NetworkConfigStore, KeepsTheLastGoodOne) {
    foundation::ServiceLocator::Init();
    foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
    EXPECT_EQ(GameServerNetworkConfigStore::Current().Transport.ForceTransport, "udp");
    GameServerNetworkConfigStore::Update(
        R"({"transport":{"force_transport":"ws"},"reconnect":{"enabled":true,"backoff_ms":[700]}})", "test");
    // Empty text, a JSON null, a cut-off object and a section of the wrong type must each leave
    // the earlier configuration whole.
    for (auto* broken : {"", "null", "{", R"({"reconnect":[]})"})
        GameServerNetworkConfigStore::Update(broken, "test");
    auto current = GameServerNetworkConfigStore::Current();
    EXPECT_EQ(current.Transport.ForceTransport, "ws");
    EXPECT_TRUE(current.Reconnect.Enabled);
    EXPECT_EQ(current.Reconnect.BackoffMs, std::vector{700});
}

}  // namespace
}  // namespace match

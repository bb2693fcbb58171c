/*
 * Checks that a partly unusable server configuration still takes effect where it can be read, and
 * that a seed out of range is turned down.
 */
#include "foundation/settings/static_data_container.h"
#include "lobby/matchmaking/game_server_config_container_service.h"
#include "test/support/game_test.h"

namespace lobby {
namespace {

using GameServerConfig = test::GameTest;

// The game master's mode is an object where a name belongs, so it falls back to the client's rule.
// The normal mode beside it is still read, even with the largest signed 64-bit number as its
// version.
TEST_F(GameServerConfig, AnOddMemberLeavesTheRestInForce) {
    auto service = engine::Make<GameServerConfigContainerService>();
    service->SetGameServerConfig(engine::Json::Parse(R"({
        "god_mode": {"game_server_mode": {"a": 1}},
        "normal_mode": {"game_server_mode": "server_authoritative",
                        "server_authoritative": {"minimum_version": 9223372036854775807, "is_active": true}}})"));
    const GameConfigDto& config = service->GetGameServerConfig();
    EXPECT_EQ(config.GodMode.GameServerMode, "client_authoritative");
    EXPECT_EQ(config.NormalMode.GameServerMode, "server_authoritative");
    EXPECT_TRUE(config.NormalMode.ServerAuthoritative.IsActive);
}

TEST_F(GameServerConfig, TheSeedOfHostedMatchesIsNeverNegative) {
    using Container = foundation::StaticDataContainer;
    Container::SetNakamaMatchmakingSeed(300);
    // The refusal throws before anything is stored, so the 300 from before remains.
    EXPECT_THROW(Container::SetNakamaMatchmakingSeed(-1), std::out_of_range);
    EXPECT_EQ(Container::NakamaMatchmakingSeed(), 300);
}

}  // namespace
}  // namespace lobby

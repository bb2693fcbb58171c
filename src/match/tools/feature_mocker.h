#pragma once
#include "match/transport/link/game_server_connection_service.h"

namespace match {

/// The match's scene without a game server. The console's options seat a table in it and play messages to it.
inline constexpr const char* kMatchSandboxScene = "MatchSandbox";

/// A connection that only logs. No response ever arrives.
class MockedGameServerConnectionService final : public engine::Object, public GameServerConnectionService {
public:
    LiteNetLibClient& GetClient() override;
    engine::Task<bool> ConnectAsync() override { return Log("Connecting"); }
    engine::Task<> DisconnectAsync() override { return Log("DisconnectAsync").Finished(); }
    engine::Task<bool> EnsureConfiguredTransportAsync() override { return Log("EnsureConfiguredTransportAsync"); }
    engine::Task<bool> ReconnectForRunningMatchAsync(GameTransportKind) override {
        return Log("ReconnectForRunningMatchAsync");
    }
    void Connect(const std::string&, int) override { Log("Connecting").Forget(); }
    void Send(const Message& message) override { Log("Sending request: " + message.kind.Name()).Forget(); }

private:
    static engine::Task<bool> Log(std::string what);

    engine::Own<LiteNetLibClient> client_;  // never connected
};

/// When the scene is opened without the game's start-up, as `draw` and tests do, installs the services that a match
/// needs, with a filled wallet. Otherwise it installs nothing.
class FeatureMockerInitializer final : public engine::Component {
public:
    static const engine::TypeOf<FeatureMockerInitializer> type;
    void OnCreate() override;
};

}  // namespace match

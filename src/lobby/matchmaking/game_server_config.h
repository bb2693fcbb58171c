#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/event_manager.h"

namespace lobby {

/// Who runs the matches: "server_authoritative" (the game server), "client_authoritative" (a player's device), or "both", which
/// means that none is to be found by the start button.
struct GameModeConfig {
    std::string GameServerMode = "client_authoritative";
    template <class V> void Fields(V& v) { v("game_server_mode", GameServerMode); }
};
struct GameConfigDto {
    GameModeConfig GodMode, NormalMode;  // with a game master, and without
    template <class V> void Fields(V& v) { v("god_mode", GodMode), v("normal_mode", NormalMode); }
};

/// Keeps it as the server's configuration said it; without a word of the server's the players' devices run the matches.
class GameServerConfigContainerService final : public engine::Object, public foundation::Service {
public:
    void SetGameServerConfig(const engine::Json& config) {
        config_ = {};
        if (!config.IsNull()) engine::Guarded("game server mode", [&] { config_ = engine::FromJson<GameConfigDto>(config); });
    }
    const GameConfigDto& GetGameServerConfig() const { return config_; }

private:
    GameConfigDto config_;
};

/// Asks for a match of the game server.
struct StartServerAuthoritativeMatchmakingEvent : foundation::GameEvent {
    StartServerAuthoritativeMatchmakingEvent(std::string matchType, std::string playerType)
        : MatchType(std::move(matchType)), PlayerType(std::move(playerType)) {}
    std::string MatchType;   // "server_authoritative", and with "_god" or "_liveops" behind it
    std::string PlayerType;  // "player" or "god"
};

}  // namespace lobby

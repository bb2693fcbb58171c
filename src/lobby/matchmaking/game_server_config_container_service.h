#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/event_manager.h"

namespace lobby {

/// What the server says of one kind of match on the start button. It is only carried: GameServerMode alone decides.
struct ModeConfigDto {
    bool IsActive = false;
    std::string ButtonText;
    int MinimumVersion = 0, MaximumVersion = 0;
    FIELDS(kSnakeCase, IsActive, ButtonText, MinimumVersion, MaximumVersion)
};

/// Who runs the matches: "server_authoritative" (the game server), "client_authoritative" (a player's device), or
/// "both", which means that none is to be found by the start button.
struct GameModeConfig {
    std::string GameServerMode = "client_authoritative";
    ModeConfigDto ClientAuthoritative, ServerAuthoritative;
    FIELDS(kSnakeCase, GameServerMode, ClientAuthoritative, ServerAuthoritative)
};
struct GameConfigDto {
    GameModeConfig GodMode, NormalMode;  // with a game master, and without
    FIELDS(kSnakeCase, kLenient, GodMode, NormalMode)
};

/// Keeps it as the server's configuration said it; without a word of the server's the players' devices run the matches.
class GameServerConfigContainerService final : public engine::Object, public foundation::Service {
public:
    void SetGameServerConfig(const engine::Json& config) {
        config_ = {};
        if (!config.IsNull())
            engine::Guarded("game server mode", [&] { config_ = engine::FromJson<GameConfigDto>(config); });
    }
    const GameConfigDto& GetGameServerConfig() const { return config_; }
    /// The type of match that the home page's start button finds.
    std::string NormalMatchType() const {
        return config_.NormalMode.GameServerMode == "server_authoritative" ? "server_authoritative" : "simple";
    }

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

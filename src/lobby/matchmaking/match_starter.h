#pragma once
#include "lobby/matchmaking/popup_game_mode.h"

namespace lobby {

/// Handles the start button and the choice of modes: asks the player what is needed, then searches for a server-run or
/// a player-hosted match, as the server's configuration says.
class MatchStarter final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    MatchStarter();
    /// Back into a match that still runs, or into a new one without a game master.
    engine::Task<> Start();
    engine::Task<> ChooseMode();
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    enum class Part { Player, PlayerWithGameMaster, GameMaster };
    engine::Task<> StartEventMatch();
    engine::Task<> FindMatch(Part part);
    engine::Task<> FindHostedMatch(Part part);
    void StartFlow(engine::Task<> (MatchStarter::*flow)());  // ignored while the last flow runs
    std::optional<engine::Task<>> flow_;
};

}  // namespace lobby

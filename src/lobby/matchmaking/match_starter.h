#pragma once
#include "lobby/matchmaking/popup_game_mode.h"

namespace lobby {

/// What the home page's start button and its choice of modes do: some questions, and then the way to a match of the
/// game server or to one that a player's device hosts, as the server's configuration wants it.
class MatchStarter final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    MatchStarter();
    /// Back into a match that still runs, or into a new one without a game master.
    engine::Task<> Start();
    engine::Task<> ChooseMode();
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    enum class Part { Player, PlayerWithGameMaster, GameMaster };
    engine::Task<> FindMatch(Part part);
    engine::Task<> FindHostedMatch(Part part);
    void Begin(engine::Task<> (MatchStarter::*way)());  // unless the last tap still works
    std::optional<engine::Task<>> way_;
};

}  // namespace lobby

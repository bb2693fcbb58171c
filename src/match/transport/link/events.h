#pragma once
#include "foundation/services/event_manager.h"
#include "match/transport/link/game_transport.h"

namespace match {

// What the link to the game server tells the rest of the game, always on the main thread.

struct GameServerSocketConnected : foundation::GameEvent {};
struct GameServerSocketFailedToConnecte : foundation::GameEvent {};  // no endpoint answered
struct GameServerSocketDisconnected : foundation::GameEvent {        // a link that stood is lost; once
    explicit GameServerSocketDisconnected(DisconnectedReason reason) : Reason(reason) {}
    DisconnectedReason Reason;
};
struct ReceivedMatchMadeFromGameServer : foundation::GameEvent {};
struct StartHealthCheckEvent : foundation::GameEvent {};  // a game starts, or is told again
struct CheckVoiceConnection : foundation::GameEvent {};   // at the same moment
struct PongReceivedEvent : foundation::GameEvent {};

// What it hears from others.

struct OnApplicationPause : foundation::GameEvent {};  // the home screen is back from a pause
struct ApplicationPausedOnMatchmaking : foundation::GameEvent {
    explicit ApplicationPausedOnMatchmaking(bool paused) : isPaused(paused) {}
    bool isPaused;
};

}  // namespace match

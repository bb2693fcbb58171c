#pragma once
#include "foundation/services/event_manager.h"
#include "match/transport/link/game_transport.h"

namespace match {

// Events that the game server's connection raises, always on the main thread.

struct GameServerSocketConnected : foundation::GameEvent {};
struct GameServerSocketFailedToConnecte : foundation::GameEvent {};  // no endpoint answered
struct GameServerSocketDisconnected : foundation::GameEvent {        // an open connection was lost; once
    explicit GameServerSocketDisconnected(DisconnectedReason reason) : Reason(reason) {}
    DisconnectedReason Reason;
};
struct ReceivedMatchMadeFromGameServer : foundation::GameEvent {};
struct StartHealthCheckEvent : foundation::GameEvent {};  // a game starts or is rejoined
struct CheckVoiceConnection : foundation::GameEvent {};   // at the same moment
struct PongReceivedEvent : foundation::GameEvent {};

// Events that it listens to.

struct OnApplicationPause : foundation::GameEvent {};  // the home screen is back from a pause
struct ApplicationPausedOnMatchmaking : foundation::GameEvent {
    explicit ApplicationPausedOnMatchmaking(bool paused) : isPaused(paused) {}
    bool isPaused;
};

}  // namespace match

#pragma once
#include "match/core/entry/match_objects.h"
#include "match/transport/link/game_server.h"

namespace match {

/// Takes this client's seat in the match that was made for it, or a place among its spectators.
class JoinMatchInitializer final : public engine::Object {
public:
    /// Sends the join request without awaiting a response. Throws when the match's id is unknown.
    void Initialize();

private:
    void SendSpectatorJoinRequest(Guid matchId, Guid clientId);
    engine::Task<> WaitForSpectatorStartGame();
    void Send(const Message& join);
    Needs<GameServer> server_;
};

}  // namespace match

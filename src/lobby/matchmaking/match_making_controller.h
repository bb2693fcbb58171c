#pragma once
#include "lobby/matchmaking/socket_io_match_maker.h"

namespace match {
struct FakeMatchMade;
}

namespace lobby {

/// Starts the search for a match of the game server when StartServerAuthoritativeMatchmakingEvent asks for one, and
/// ends it when the player leaves or the game server is lost.
class MatchMakingController final : public engine::Object,
                                    public foundation::Service,
                                    public foundation::EventListener {
public:
    MatchMakingController();
    engine::Task<> StartMatchMaking(std::string matchType, std::string playerType);
    void LeaveMatchmaking();
    const MatchMaker& GetMatchMaker() const { return *matchMaker; }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    void OnGameServerLost();
    void EnterForcedMatch(const match::FakeMatchMade& match);
    engine::Own<SocketIoMatchMakerImpl> matchMaker = engine::Make<SocketIoMatchMakerImpl>();
};

}  // namespace lobby

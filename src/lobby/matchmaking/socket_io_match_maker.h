#pragma once
#include "foundation/analytics/micro_events.h"
#include "lobby/matchmaking/match_maker.h"
#include "net/http/main_server_request.h"
#include "net/socket/best_socket_io_client.h"

namespace lobby {

/// A match was found, for statistics: its type, and "WithDiscountedEntryCost" or "WithoutDiscountedEntryCost".
struct MatchMadeEvent : analytics::DesignEvent {
    using DesignEvent::DesignEvent;
};

/// Talks to the match-making service: over HTTP into the queue and out of it, and over a Socket.IO connection into the
/// lobby, where it hears who comes and that the match is made. The game server then tells its own client to load the
/// match.
class SocketIoMatchMakerImpl final : public engine::Object, public MatchMaker, public foundation::EventListener {
public:
    SocketIoMatchMakerImpl();
    engine::Task<> Join(std::string matchType, std::string userInGameType) override;
    engine::Task<> Leave() override;
    bool IsInMatchmaking() const override { return inMatchMaking; }
    bool IsConnected() const override { return socket && socket->IsConnected(); }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    struct JoinMatchMakingResponse {
        std::string ticket, userLabel;
        std::vector<std::string> player;
    };

    engine::Task<> Search(engine::Task<> left, std::string userInGameType);
    engine::Task<bool> Connect();
    engine::Task<bool> ReachGameServer();
    bool Enter(const net::Reply<std::string>& answer);
    engine::Task<> LeaveServer(engine::Own<net::BestSocketIOClient> socket);
    engine::Task<> ReportIfNoneIsFound();
    engine::Task<> ReportIfItDoesNotBegin();
    void Listen();
    void OnSocketLost(const char* step, const std::string& reason);
    void OnMatchMade(const std::string& message);
    bool AmIGod() const { return currentMatchMakingResponse.userLabel == "god"; }

    engine::Own<net::BestSocketIOClient> socket;
    std::string matchType_;
    JoinMatchMakingResponse currentMatchMakingResponse;
    bool inMatchMaking = false, hasReceivedMatchMade = false;
    engine::Lifetime run_{this};        // one search, until the player leaves or the match is made
    engine::Lifetime beginning_{this};  // from then on, until the match stands
    std::optional<engine::Task<net::Reply<std::string>>> joining_;
    std::optional<engine::Task<>> leaving_;
};

}  // namespace lobby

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

/// The match-making client. It joins and leaves the queue over HTTP, and gets the lobby's events over Socket.IO. When
/// the match is made, the game server's own connection triggers the match's scene.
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
    bool JoinLobby(const net::Reply<std::string>& answer);
    engine::Task<> LeaveServer(engine::Own<net::BestSocketIOClient> socket);
    engine::Task<> ReportIfNoneIsFound();
    engine::Task<> ReportIfItDoesNotBegin();
    void AddSocketListeners();
    void OnSocketLost(const char* step, const std::string& reason);
    void OnMatchMade(const std::string& message);
    bool AmIGod() const { return currentMatchMakingResponse.userLabel == "god"; }

    engine::Own<net::BestSocketIOClient> socket;
    std::string matchType_;
    JoinMatchMakingResponse currentMatchMakingResponse;
    bool inMatchMaking = false, hasReceivedMatchMade = false;
    engine::Lifetime search_{this};      // one search, until the player leaves or the match is made
    engine::Lifetime matchStart_{this};  // from then until the match's scene has loaded
    std::optional<engine::Task<net::Reply<std::string>>> joining_;
    std::optional<engine::Task<>> leaving_;
};

}  // namespace lobby

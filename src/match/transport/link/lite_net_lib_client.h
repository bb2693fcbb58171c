#pragma once
#include "match/transport/contract/session.h"
#include "match/transport/link/events.h"
#include "match/transport/link/network_config.h"
#include "match/transport/packet/packet.h"

namespace match {

struct InvalidGuidException : std::runtime_error {
    InvalidGuidException() : runtime_error("the client has no id") {}
};
struct HostUnreachable : GameServerNotConnected {};
struct RequestTimeoutException : std::runtime_error {
    RequestTimeoutException() : runtime_error("the game server didn't answer in time") {}
};

/// The one connection to the game server, over whichever transport answers. What the match's features shall hear goes
/// to the PresenterRegistry; what concerns the link itself is handled here and told by events (events.h).
class LiteNetLibClient final : public engine::Object, public foundation::EventListener {
public:
    LiteNetLibClient();

    bool IsConnected() const { return transport_ && transport_->IsConnected(); }
    bool IsConnecting() const { return connecting_ && !connecting_->Done(); }
    std::string ServerEndpoint() const { return transport_ ? transport_->ServerEndpoint() : ""; }
    std::optional<GameTransportKind> CurrentTransport() const;

    // For the whole run: who this client is, in which match, and what last worked.
    static inline Guid clientToken, matchId;
    static inline std::optional<GameTransportKind> LastConnectedTransport;

    /// Connects to the first that answers. While an attempt runs, others share it.
    engine::Task<bool> ConnectAsync(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config);
    /// Closes the link, or gives up to connect; nobody is told of a loss.
    engine::Task<> DisconnectAsync();
    /// Closes it as if it was lost.
    void DisconnectFromServer();

    void SendDataToServer(const Message& message);  // throws GameServerNotConnected
    /// Throws InvalidGuidException, HostUnreachable or RequestTimeoutException.
    engine::Task<RunningMatchesResponse> QueryRunningMatchesAsync(Guid clientId);

    /// Hears of a match that was made by force, for tests.
    engine::Callback<void(const FakeMatchMade&)> OnRawDataReceived;
    /// Asked first when a link is lost; true when it is taken care of.
    engine::Callback<bool(DisconnectedReason)> ConnectionLostInterceptor;
    /// Leaves the match's scene for the home screen, when nobody did.
    engine::Callback<void()> NavigateToMeta;

    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Task<bool> Connect(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config);
    engine::Task<bool> Try(GameServerEndpoint endpoint, GameServerNetworkConfig::TransportSection config);
    void Receive(const std::string& packet);
    void Handle(const Message& message);
    void Dispatch(const Message& message);
    bool IsEntered(const ClientMatchToken& token) const;
    engine::Task<> EnterMatch(ClientMatchToken token);
    void Lost(DisconnectedReason reason, const std::string& detail);

    engine::Own<IGameTransport> transport_;
    std::optional<engine::Task<bool>> connecting_;
    std::optional<engine::Task<>> entering_;
    std::optional<engine::Completion<RunningMatchesResponse>> runningMatches_;
    bool wanted_ = false;  // the connection
};

}  // namespace match

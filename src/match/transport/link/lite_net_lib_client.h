#pragma once
#include "foundation/services/state_service.h"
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

/// What outlives a connection: who this client is, in which match, and which transport last worked.
struct MatchSession final : foundation::StateService<MatchSession> {
    Guid clientToken;
    Guid matchId;
    std::optional<GameTransportKind> LastConnectedTransport;
    bool HasFallenBack = false;  // a transport that should come first has failed, and another has worked
};

/// The one connection to the game server, over the first transport that connects. Match messages go to the
/// PresenterRegistry; connection messages are handled here and raised as events (events.h).
class LiteNetLibClient final : public engine::Object, public foundation::EventListener {
public:
    LiteNetLibClient();

    bool IsConnected() const { return transport_ && transport_->IsConnected(); }
    bool IsConnecting() const { return connecting_ && !connecting_->Done(); }
    std::string ServerEndpoint() const { return transport_ ? transport_->ServerEndpoint() : ""; }
    std::optional<GameTransportKind> CurrentTransport() const;

    /// Connects to the first that answers. While an attempt runs, others share it.
    engine::Task<bool> ConnectAsync(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config);
    /// Closes the connection or cancels the attempt, without reporting a loss.
    engine::Task<> DisconnectAsync();
    /// Closes it as if it was lost.
    void DisconnectFromServer();

    void SendDataToServer(const Message& message);  // throws GameServerNotConnected
    /// Throws InvalidGuidException, HostUnreachable or RequestTimeoutException.
    engine::Task<RunningMatchesResponse> QueryRunningMatchesAsync(Guid clientId);

    /// Called for a forced test match.
    engine::Callback<void(const FakeMatchMade&)> OnRawDataReceived;
    /// Called first when the connection is lost; returns true if it handles that.
    engine::Callback<bool(DisconnectedReason)> ConnectionLostInterceptor;
    /// Leaves the match's scene for the home screen, when nobody did.
    engine::Callback<void()> NavigateToMeta;

    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Task<bool> Connect(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config);
    engine::Task<bool> TryEndpoint(GameServerEndpoint endpoint, GameServerNetworkConfig::TransportSection config);
    void HandlePacket(const std::string& packet);
    void HandleMessage(const Message& message);
    void Dispatch(const Message& message);
    bool IsEntered(const ClientMatchToken& token) const;
    engine::Task<> EnterMatch(ClientMatchToken token);
    void OnConnectionLost(DisconnectedReason reason, const std::string& detail);

    engine::Own<IGameTransport> transport_;
    std::optional<engine::Task<bool>> connecting_;
    std::optional<engine::Task<>> entering_;
    std::optional<engine::Completion<RunningMatchesResponse>> runningMatches_;
    bool wantsConnection_ = false;  // false after DisconnectAsync
};

}  // namespace match

/*
 * Keeps the client's link to the game server and routes what arrives over it. Connect tries the
 * candidate endpoints in order, each on a new transport, until one opens. Packets are unpacked in
 * HandlePacket; a few kinds are handled on the spot, a match token loads the match scene, and the
 * rest go through Dispatch to the presenters. DisconnectAsync clears wantsConnection_, which a
 * running Connect checks after its waits, so that a disconnect also stops the search. A lost
 * connection is announced as an event before any change of scene.
 */
#include "match/transport/link/lite_net_lib_client.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "match/transport/contract/flow.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/analytics.h"
#include "match/transport/link/match_token.h"
#include "match/transport/registry/presenter_registry.h"
#include "net/http/access_token_refresher.h"

namespace match {

using namespace foundation;
using Steps = FlowLogger::StepsName;

namespace {

constexpr int kDefaultPingMs = 1000;
constexpr int kDefaultSilenceMs = 5000;
constexpr int kDefaultConnectTimeoutMs = 10000;
constexpr double kQueryTimeoutSeconds = 7;
const std::string kMatchScene = "ServerAuthoritativeGameplay";

// A message without an envelope never counts as a start, whatever its body.
bool IsStartOfGame(const Message& message) {
    return message.kind.envelope != Envelope::None && (message.Body<StartGameSuccessResponseModel>() ||
                                                       message.Body<GameMasterModeStartGameSuccessResponseModel>());
}

/// All zero for a message that names no match.
Guid MatchOf(const Message& message) {
    // This notification carries the id in its own body; for other messages it comes from the
    // response part, if there is one.
    if (auto* cancelled = message.Body<CancelGameNotification>()) return cancelled->MatchId;
    return message.Response() ? message.Response()->MatchId : Guid();
}

/// A client's id in a match is a credential, so it is never logged.
std::string LoggablePayload(const Message& message) {
    return message.Body<ClientMatchToken>() || message.Body<RunningMatchesResponse>() ? "(left out)"
                                                                                      : message.Payload().Text();
}

}  // namespace

LiteNetLibClient::LiteNetLibClient() {
    FlowLogger::SetGameServerSocketConnection({this, &LiteNetLibClient::IsConnected});
}

std::optional<GameTransportKind> LiteNetLibClient::CurrentTransport() const {
    return transport_ ? std::optional(transport_->Kind()) : std::nullopt;
}

engine::Task<bool> LiteNetLibClient::ConnectAsync(std::vector<GameServerEndpoint> candidates,
                                                  GameServerNetworkConfig config) {
    // A caller that arrives during an attempt shares its task, and the candidates and config it
    // passed are dropped.
    if (!IsConnecting()) {
        // Set before Connect starts, since Connect gives up when it finds this false after a wait.
        wantsConnection_ = true;
        connecting_ = Connect(std::move(candidates), std::move(config));
    }
    return *connecting_;
}

engine::Task<bool> LiteNetLibClient::Connect(std::vector<GameServerEndpoint> candidates,
                                             GameServerNetworkConfig config) {
    // An open link is kept whatever the candidates say, and the connected event is not raised
    // again.
    if (IsConnected()) co_return true;
    // Lets OnEvent hear about pauses while connecting too; DisconnectAsync takes the registration
    // back.
    ServiceLocator::Find<EventManager>().Register(this);
    // Done before the loop, because each TryEndpoint reads the token afresh.
    if (net::AccessTokenRefresher::Get().NeedsRefresh()) {
        co_await net::AccessTokenRefresher::Get().Refresh();
        // DisconnectAsync may have run during the refresh; no transport has been made for this
        // attempt yet.
        if (!wantsConnection_) co_return false;
    }
    for (auto& endpoint : candidates) {
        if (!co_await TryEndpoint(endpoint, config.Transport)) {
            // An attempt that was called off is neither reported as failed nor followed by the
            // next candidate.
            if (!wantsConnection_) co_return false;
            GameServerConnectionAnalytics::ReportFailed(endpoint.Kind);
            continue;
        }
        MatchSession::Get().LastConnectedTransport = endpoint.Kind;
        // Once true it stays true. With UDP first and a web socket second, success on the second
        // sets it; success on a second UDP address does not.
        MatchSession::Get().HasFallenBack |= endpoint.Kind != candidates.front().Kind;
        GameServerConnectionAnalytics::ReportConnected(endpoint.Kind, candidates.size());
        Raise(GameServerSocketConnected(), this);
        co_return true;
    }
    // An empty candidate list ends here as well.
    Raise(GameServerSocketFailedToConnecte(), this);
    co_return false;
}

engine::Task<bool> LiteNetLibClient::TryEndpoint(GameServerEndpoint endpoint,
                                                 GameServerNetworkConfig::TransportSection config) {
    // Zero and negative values give way to the default, so a stored ping of 0 becomes 1000 ms. The
    // web socket intervals are passed on unchanged, as the transport applies its own minimum.
    auto orDefault = [](int stored, int usual) { return stored < 1 ? usual : stored; };  // not yet configured
    bool udp = endpoint.Kind == GameTransportKind::Udp;
    transport_ = udp ? IGameTransport::Make(endpoint.Kind, orDefault(Data<LiteNetLibPingInterval>(), kDefaultPingMs),
                                            orDefault(Data<LiteNetLibConnectionTimeout>(), kDefaultSilenceMs))
                     : IGameTransport::Make(endpoint.Kind, config.WsPingIntervalMs, config.WsCloseAfterNoMessageMs);
    // Both handlers are in place before connecting starts, so a packet that comes right after the
    // opening is not missed.
    transport_->PacketReceived.Add(this, [this](std::string packet) { HandlePacket(packet); });
    transport_->Disconnected.Add(this, &LiteNetLibClient::OnConnectionLost);

    const std::string kind = engine::EnumName(endpoint.Kind);
    LogInfo("[GameServer] connecting over {} to {}", kind, endpoint.Text());
    const std::string token = MatchToken();
    bool connected = false;
    try {
        connected = co_await transport_->ConnectAsync(endpoint, token,
                                                      RpcProtocolV2_0::PackMessage(AuthInfo{.authToken = token}),
                                                      orDefault(config.ConnectTimeoutMs, kDefaultConnectTimeoutMs));
    } catch (const std::exception&) {
        // An invalid address counts as a failed attempt, so Connect can go on to the next
        // candidate.
        engine::LogException(("[GameServer] " + endpoint.Text()).c_str());
    }
    FlowLogger::AddLogToState(Steps::GameServerSocketConnection,
                              fmt::format("[{}] {} {}", connected ? "Success" : "Failed", kind, endpoint.Text()));
    co_return connected;
}

engine::Task<> LiteNetLibClient::DisconnectAsync() {
    // Must come before the transport is closed: the close makes TryEndpoint return false, and
    // Connect would otherwise move on to the next endpoint.
    wantsConnection_ = false;
    ServiceLocator::Find<EventManager>().UnRegister(this);
    if (transport_) {
        co_await transport_->DisconnectAsync().Finished();
    }
    if (connecting_) co_await connecting_->Finished();  // the next attempt is one of its own
}

// Unlike DisconnectAsync this leaves wantsConnection_ as it is and does not silence the
// Disconnected event, so an open connection ends in OnConnectionLost.
void LiteNetLibClient::DisconnectFromServer() {
    if (transport_) transport_->DisconnectFromServer();
}

void LiteNetLibClient::SendDataToServer(const Message& message) {
    // There is no transport until the first attempt. One that exists but isn't open throws the
    // same exception from its own Send.
    if (!transport_) throw GameServerNotConnected();
    transport_->Send(RpcProtocolV2_0::PackMessage(message));
    LogInfo("data has sent to server: {}", message.kind.Name());
}

engine::Task<RunningMatchesResponse> LiteNetLibClient::QueryRunningMatchesAsync(Guid clientId) {
    if (clientId.IsEmpty()) throw InvalidGuidException();
    if (!IsConnected()) throw HostUnreachable();
    // Made before the query goes out, so that HandleMessage has somewhere to put the answer
    // however soon it comes.
    runningMatches_.emplace();
    auto answer = runningMatches_->Result();
    SendDataToServer(QueryForRunningMatches{.clientId = clientId});
    // WhenAny gives the index of the task that finished first: 0 is the answer, 1 the timer.
    if (co_await engine::WhenAny(answer, engine::RealSeconds(kQueryTimeoutSeconds)) == 1)
        throw RequestTimeoutException();
    co_return co_await answer;
}

void LiteNetLibClient::HandlePacket(const std::string& packet) {
    // An exception from unpacking or from a handler costs only this packet; the connection stays
    // up.
    engine::Guarded("[GameServer] a packet was dropped", [&] {
        Message message = RpcProtocolV2_0::UnpackMessage(packet);
        if (!message) return;
        LogInfo("get msg from server {}", message.kind.Name());
        // Checked first to save turning each payload into text when nobody records it.
        if (FlowLogger::IsRecording())
            FlowLogger::AddLogToState(Steps::NetworkReceive,
                                      "packet type: " + message.kind.Name() + "\ndata: " + LoggablePayload(message));
        HandleMessage(message);
    });
}

// The kinds named here are used up here and never reach the presenters.
void LiteNetLibClient::HandleMessage(const Message& message) {
    if (auto* forced = message.Body<FakeMatchMade>()) {
        if (OnRawDataReceived.Alive()) OnRawDataReceived(*forced);
    } else if (auto* matches = message.Body<RunningMatchesResponse>()) {
        // Without a query there is nothing to complete, and the answer is ignored.
        if (runningMatches_) runningMatches_->Set(*matches);
    } else if (message.Body<Pong>()) {
        Raise(PongReceivedEvent(), this);
    } else if (auto* token = message.Body<ClientMatchToken>()) {
        // The task is kept so that IsEntered can tell that the scene is still loading.
        if (!IsEntered(*token)) entering_ = EnterMatch(*token);
    } else {
        Dispatch(message);
    }
}

void LiteNetLibClient::Dispatch(const Message& message) {
    // Drops a message only when both ids are known and differ. One that names no match passes, and
    // so does any message while the session has no match yet.
    if (const Guid match = MatchOf(message);
        !match.IsEmpty() && !MatchSession::Get().matchId.IsEmpty() && match != MatchSession::Get().matchId)
        return LogWarning("[GameServer] a message of another match: {}", message.kind.Name());
    if (IsStartOfGame(message)) {
        // Listeners hear of the start before the presenters get the message.
        Raise(StartHealthCheckEvent(), this);
        Raise(CheckVoiceConnection(), this);
        // A start in the general envelope sends the recorded flow at once; one in another envelope
        // only marks it as done.
        if (message.kind.envelope == Envelope::General) {
            FlowLogger::AddLogToState(Steps::GamePlay, "[Success] started game");
            FlowLogger::SendAndClearLogs();
        } else {
            FlowLogger::ChangeState(FlowLogger::State::Done);
        }
    }
    if (message.Body<CancelGameNotification>()) FlowLogger::SendAndClearLogs();
    PresenterRegistry::InvokePresenters(message);
}

/// The server resends the token to a client that reconnects before the match begins. Loading the scene twice would drop
/// the connection.
bool LiteNetLibClient::IsEntered(const ClientMatchToken& token) const {
    // Being in the scene or on the way to it is not enough: match and client id must both equal
    // the stored ones, so a token for a new match still loads the scene.
    const bool there = engine::World::Get().ActiveScene() == kMatchScene || (entering_ && !entering_->Done());
    return there && token.matchId.Text() == Data<RiziMatchId>() && token.token.Text() == Data<ClientGuid>();
}

engine::Task<> LiteNetLibClient::EnterMatch(ClientMatchToken token) {
    FlagsHolder::Get().HasReceivedRiziJoinAblilityData = true;
    // Raised before the ids below are set, so a listener that reads the session still finds the
    // earlier match.
    Raise(ReceivedMatchMadeFromGameServer(), this);
    MatchSession::Get().clientToken = token.token;
    MatchSession::Get().matchId = token.matchId;
    // Stored before the wait for the scene, because IsEntered compares a resent token with these
    // values while loading goes on.
    SetData<RiziMatchId>(token.matchId.Text());
    SetData<ClientGuid>(token.token.Text());
    // May be left over from a lost connection while watching another match.
    SetData<IsServerAuthoritativeSpectator>(false);
    LogInfo("match id from server : {}", token.matchId.Text());
    co_await ServiceLocator::Find<SceneController>().LoadSceneAsync(kMatchScene);
    FlowLogger::AddLogToState(Steps::ChangeScene, "[Success] changed scene to " + engine::World::Get().ActiveScene());
    FlowLogger::ChangeState(FlowLogger::State::GamePlay);
}

// The event goes out first, whatever follows. An interceptor that returns true then keeps the
// player where they are; otherwise the way back to the menus is taken only from the match scene.
void LiteNetLibClient::OnConnectionLost(DisconnectedReason reason, const std::string& detail) {
    LogWarning("[GameServer] connection lost: {} {}", engine::EnumName(reason), detail);
    FlowLogger::AddLogToState(Steps::GameServerDisconnect,
                              fmt::format("[Failed] disconnectInfo: {} {}", engine::EnumName(reason), detail));
    Raise(GameServerSocketDisconnected(reason), this);
    if (ConnectionLostInterceptor.Alive() && ConnectionLostInterceptor(reason)) return;
    if (engine::World::Get().ActiveScene() == kMatchScene && NavigateToMeta.Alive()) NavigateToMeta();
}

void LiteNetLibClient::OnEvent(const GameEvent& event, engine::Object*) {
    // Not awaited, as an event handler can't wait; the closing goes on after it returns.
    if (event.As<ApplicationPausedOnMatchmaking>()) DisconnectAsync().Forget();
    if (event.As<OnApplicationPause>()) {
        LogInfo("LiteNetLibClient caught the OnApplicationPause event");
        // Closing this way lets the loss be reported like any other, so listeners learn that the
        // link is gone.
        DisconnectFromServer();
    }
}

}  // namespace match

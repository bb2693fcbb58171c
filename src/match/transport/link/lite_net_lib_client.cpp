#include "match/transport/link/lite_net_lib_client.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "match/transport/contract/flow.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/analytics.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

using namespace foundation;
using Steps = FlowLogger::StepsName;

namespace {

const std::string kMatchScene = "ServerAuthoritativeGameplay";

bool IsStartOfGame(const Message& message) {
    return message.Body<StartGameSuccessResponseModel>() || message.Body<GameMasterModeStartGameSuccessResponseModel>();
}

}  // namespace

LiteNetLibClient::LiteNetLibClient() {
    FlowLogger::SetGameServerSocketConnection({this, &LiteNetLibClient::IsConnected});
}

std::optional<GameTransportKind> LiteNetLibClient::CurrentTransport() const {
    return transport_ ? std::optional(transport_->Kind()) : std::nullopt;
}

engine::Task<bool> LiteNetLibClient::ConnectAsync(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config) {
    if (!connecting_ || connecting_->Done()) {
        wanted_ = true;
        connecting_ = Connect(std::move(candidates), std::move(config));
    }
    return *connecting_;
}

engine::Task<bool> LiteNetLibClient::Connect(std::vector<GameServerEndpoint> candidates, GameServerNetworkConfig config) {
    if (IsConnected()) co_return true;
    ServiceLocator::Find<EventManager>().Register(this);
    for (auto& endpoint : candidates) {
        auto trying = Try(endpoint, config.Transport);
        if (!co_await trying) {
            if (!wanted_) co_return false;
            GameServerConnectionAnalytics::ReportFailed(endpoint.Kind);
            continue;
        }
        LastConnectedTransport = endpoint.Kind;
        GameServerConnectionAnalytics::ReportConnected(endpoint.Kind, candidates.size());
        Raise(GameServerSocketConnected(), this);
        co_return true;
    }
    Raise(GameServerSocketFailedToConnecte(), this);
    co_return false;
}

engine::Task<bool> LiteNetLibClient::Try(GameServerEndpoint endpoint, GameServerNetworkConfig::TransportSection config) {
    auto set = [](int stored, int usual) { return stored < 1 ? usual : stored; };  // not yet configured
    bool udp = endpoint.Kind == GameTransportKind::Udp;
    transport_ = udp ? IGameTransport::Make(endpoint.Kind, set(Data<LiteNetLibPingInterval>(), 1000), set(Data<LiteNetLibConnectionTimeout>(), 5000))
                     : IGameTransport::Make(endpoint.Kind, config.WsPingIntervalMs, config.WsCloseAfterNoMessageMs);
    transport_->PacketReceived.Add(this, [this](std::string packet) { Receive(packet); });
    transport_->Disconnected.Add(this, &LiteNetLibClient::Lost);

    const std::string over = engine::EnumName(endpoint.Kind) + " ";
    LogInfo("[GameServer] connecting over " + over + "to " + endpoint.Text());
    const std::string& token = Data<AccessToken>();
    auto connecting = transport_->ConnectAsync(endpoint, token, Pack(AuthInfo{.authToken = token}), set(config.ConnectTimeoutMs, 10000));
    bool connected = co_await connecting;
    FlowLogger::AddLogToState(Steps::GameServerSocketConnection, (connected ? "[Success] " : "[Failed] ") + over + endpoint.Text());
    co_return connected;
}

engine::Task<> LiteNetLibClient::DisconnectAsync() {
    wanted_ = false;
    ServiceLocator::Find<EventManager>().UnRegister(this);
    if (!transport_) co_return;
    auto closing = transport_->DisconnectAsync();
    co_await closing.Finished();
    if (connecting_) co_await connecting_->Finished();  // the next attempt is one of its own
}

void LiteNetLibClient::DisconnectFromServer() { if (transport_) transport_->DisconnectFromServer(); }

void LiteNetLibClient::SendDataToServer(const Message& message) {
    if (!transport_) throw GameServerNotConnected();
    transport_->Send(Pack(message));
    LogInfo("[GameServer] sent " + message.kind.Name());
}

engine::Task<RunningMatchesResponse> LiteNetLibClient::QueryRunningMatchesAsync(Guid clientId) {
    if (clientId.IsEmpty()) throw InvalidGuidException();
    running_matches_.emplace();
    auto answer = running_matches_->Result();
    SendDataToServer(QueryForRunningMatches{.clientId = clientId});
    if (co_await engine::WhenAny(answer, engine::RealSeconds(7)) == 1) throw RequestTimeoutException();
    co_return co_await answer;
}

void LiteNetLibClient::Receive(const std::string& packet) {
    engine::Guarded("[GameServer] a packet was dropped", [&] {
        Message message = Unpack(packet);
        if (!message) return;
        LogInfo("[GameServer] received " + message.kind.Name());
        // The token of a match is a credential.
        if (FlowLogger::IsRecording() && !message.Body<ClientMatchToken>())
            FlowLogger::AddLogToState(Steps::NetworkReceive, "packet type: " + message.kind.Name() + "\ndata: " + message.Payload().Text());
        Handle(message);
    });
}

void LiteNetLibClient::Handle(const Message& message) {
    if (auto* forced = message.Body<FakeMatchMade>()) {
        if (OnRawDataReceived.Alive()) OnRawDataReceived(*forced);
    } else if (auto* matches = message.Body<RunningMatchesResponse>()) {
        if (running_matches_) running_matches_->Set(*matches);
    } else if (message.Body<Pong>()) {
        Raise(PongReceivedEvent(), this);
    } else if (auto* token = message.Body<ClientMatchToken>()) {
        EnterMatch(*token).Forget();
    } else {
        if (auto* response = message.Response(); response && !response->MatchId.IsEmpty() && !matchId.IsEmpty() && response->MatchId != matchId)
            return LogWarning("[GameServer] a message of another match: " + message.kind.Name());
        if (IsStartOfGame(message)) {
            Raise(StartHealthCheckEvent(), this);
            Raise(CheckVoiceConnection(), this);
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
}

engine::Task<> LiteNetLibClient::EnterMatch(ClientMatchToken token) {
    FlagsHolder::HasReceivedRiziJoinAblilityData = true;
    Raise(ReceivedMatchMadeFromGameServer(), this);
    clientToken = token.token;
    matchId = token.matchId;
    SetData<RiziMatchId>(matchId.Text());
    SetData<ClientGuid>(clientToken.Text());
    LogInfo("match id from server : " + matchId.Text());
    auto scene = engine::World::Get().Load(kMatchScene);
    while (!scene->Done()) co_await engine::NextFrame();
    FlowLogger::AddLogToState(Steps::ChangeScene, "[Success] changed scene to " + engine::World::Get().ActiveScene());
    FlowLogger::ChangeState(FlowLogger::State::GamePlay);
}

void LiteNetLibClient::Lost(DisconnectedReason reason, const std::string& detail) {
    LogWarning("[GameServer] connection lost: " + engine::EnumName(reason) + " " + detail);
    FlowLogger::AddLogToState(Steps::GameServerDisconnect, "[Failed] " + engine::EnumName(reason) + " " + detail);
    Raise(GameServerSocketDisconnected(reason), this);
    if (ConnectionLostInterceptor.Alive() && ConnectionLostInterceptor(reason)) return;
    if (engine::World::Get().ActiveScene() == kMatchScene && NavigateToMeta.Alive()) NavigateToMeta();
}

void LiteNetLibClient::OnEvent(const GameEvent& event, engine::Object*) {
    if (event.As<ApplicationPausedOnMatchmaking>()) DisconnectAsync().Forget();
    if (event.As<OnApplicationPause>()) DisconnectFromServer();
}

}  // namespace match

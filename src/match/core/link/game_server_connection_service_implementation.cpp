/*
 * Holds the client through which the match talks to the game server and decides which transports
 * it may use. Each way of connecting takes an ordered list of endpoints from SelectCandidates,
 * which weighs the configuration, the last success and what worked in this session. The client is
 * made on first use and given up on disconnect, so code that resumes after an await can't assume
 * that client_ is still the same or set at all. A disconnect also clears the session's matchId and
 * clientToken.
 */
#include "match/core/link/game_server_connection_service_implementation.h"

#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/in_match_reconnect.h"

using namespace foundation;
using engine::Task;

namespace match {
namespace {

std::vector<GameServerEndpoint> SelectCandidates(const GameServerNetworkConfig& config) {
    const std::string last = GameServerNetworkConfigStore::LastSuccessfulTransport();
    auto candidates = GameServerTransportSelector::Select(config, Data<GameServerIp>(), Data<GameServerPort>(), last);
    // Where the network swallows the first one, each connection would wait for its timeout. A restart tries it again.
    const MatchSession& session = MatchSession::Get();
    const auto worked = std::ranges::find_if(
        candidates, [&](auto& candidate) { return candidate.Kind == session.LastConnectedTransport; });
    // Once the session has fallen back, the kind that worked moves to the front and the others
    // keep their order: A, B, C with C working becomes C, A, B. If the configuration no longer
    // offers that kind, the list stays as selected.
    if (session.HasFallenBack && worked != candidates.end()) std::rotate(candidates.begin(), worked, worked + 1);
    return candidates;
}

// Filters its own copy, so the caller's list stays whole and can still be logged.
std::vector<GameServerEndpoint> OfKind(std::vector<GameServerEndpoint> candidates, GameTransportKind kind) {
    std::erase_if(candidates, [&](auto& candidate) { return candidate.Kind != kind; });
    return candidates;
}

std::string Joined(const std::vector<GameServerEndpoint>& candidates, const char* between, auto text) {
    std::string all;
    for (auto& candidate : candidates)
        all += (all.empty() ? "" : between) + std::invoke(text, candidate);
    return all;
}

}  // namespace

LiteNetLibClient& GameServerConnectionServiceImplementation::GetClient() {
    if (!client_) {
        client_ = engine::Make<LiteNetLibClient>();
        client_->ConnectionLostInterceptor = {
            this, [](DisconnectedReason reason) {
                // StayAtResult is asked first; when it says yes, no reconnect is started here.
                return StayAtResult() ||
                       InMatchReconnect::TryStart("connection lost (" + engine::EnumName(reason) + ")");
            }};
        client_->NavigateToMeta = {this, [] { MetaNavigator::NavigateToMetaWithoutLink(); }};
    }
    return *client_;
}

Task<bool> GameServerConnectionServiceImplementation::ConnectAsync() {
    auto config = GameServerNetworkConfigStore::Current();
    auto candidates = SelectCandidates(config);
    LogInfo("[GameServer] connecting with {}: {}", config.Transport.Mode,
            Joined(candidates, ", ", &GameServerEndpoint::Text));
    const bool connected = co_await GetClient().ConnectAsync(std::move(candidates), std::move(config));
    // The client may have been given up or replaced during the await, so client_ is looked at
    // anew. The transport remembered here is what SelectCandidates reads as the last successful
    // one.
    if (auto kind = client_ ? client_->CurrentTransport() : std::nullopt; connected && kind)
        GameServerNetworkConfigStore::RememberSuccessfulTransport(*kind);
    co_return connected;
}

Task<bool> GameServerConnectionServiceImplementation::EnsureConfiguredTransportAsync() {
    if (GetClient().IsConnected()) {
        const auto current = *client_->CurrentTransport();
        const auto wanted = SelectCandidates(GameServerNetworkConfigStore::Current());
        // The current kind may stand anywhere in the list: a link over Udp stays even if Udp is
        // now the second choice. Only when the kind is missing is the link closed and a new client
        // connected.
        if (!OfKind(wanted, current).empty()) co_return true;
        LogInfo("[GameServer] config now asks for {}; leaving {}",
                Joined(wanted, "/", [](auto& endpoint) { return engine::EnumName(endpoint.Kind); }),
                engine::EnumName(current));
        co_await DisconnectAsync();
    }
    co_return co_await ConnectAsync();
}

/// Over the transport that the match ran on, even if the configuration has changed its mind since.
Task<bool> GameServerConnectionServiceImplementation::ReconnectForRunningMatchAsync(GameTransportKind transport) {
    if (GetClient().IsConnected()) co_return true;
    const auto config = GameServerNetworkConfigStore::Current();
    auto candidates = OfKind(SelectCandidates(config), transport);
    // The configuration no longer offers this transport, so a forced copy of it is used to get
    // endpoints. The client still receives the unchanged config.
    if (candidates.empty()) {
        auto forced = config;
        forced.Transport.Mode = "force";
        forced.Transport.ForceTransport = GameServerTransportSelector::NameOf(transport);
        candidates = SelectCandidates(forced);
    }
    // It may be lost in the frame in which it opens.
    co_return co_await client_->ConnectAsync(std::move(candidates), config) && GetClient().IsConnected();
}

Task<> GameServerConnectionServiceImplementation::DisconnectAsync() {
    if (!client_) co_return;
    // The coroutine owns the old client until its disconnect has finished.
    auto client = std::move(client_);                                    // whoever asks meanwhile gets a new one
    MatchSession::Get().matchId = MatchSession::Get().clientToken = {};  // the next join takes them from what is stored
    LogInfo("Dissconnect gameServer socker was Called (async)");
    co_await client->DisconnectAsync().Finished();
}

void GameServerConnectionServiceImplementation::Send(const Message& message) {
    // A blocked message is dropped with a warning; the sender isn't told.
    if (SpectatorReadOnlyGuard::ShouldBlock(message))
        return LogWarning("[Spectator] Blocked gameplay request '{}' (read-only spectator).",
                          message.kind.type->shortName);
    GetClient().SendDataToServer(message);
}

void GameServerConnectionServiceImplementation::OnEvent(const GameEvent& event, engine::Object*) {
    if (event.As<DisconnectedFromGameCommand>() || event.As<AccountIsLeaving>()) DisconnectAsync().Forget();
}

}  // namespace match

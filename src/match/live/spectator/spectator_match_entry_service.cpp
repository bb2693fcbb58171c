/*
 * Takes the client from a match id to the loaded spectator scene. The public overloads end in
 * Enter, which checks the ids, the availability flag and the connection before it stores anything
 * about the match, and loads the scene last. Progress goes to FlowLogger along the way, and
 * failures leave as exceptions. The stored data and MatchSession are how the ids reach the code
 * that runs after the scene change.
 */
#include "match/live/spectator/spectator_match_entry_service.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/spectator_session.h"
#include "match/transport/flowlog/flow_logger.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"

using namespace foundation;
using engine::Task;
using Steps = match::FlowLogger::StepsName;

namespace match {
namespace {

// A stored id that is missing, malformed or empty falls back to the session's token.
Guid ResolveSpectatorClient() {
    const auto stored = Guid::Parse(Data<ClientGuid>());
    return stored && !stored->IsEmpty() ? *stored : MatchSession::Get().clientToken;
}

// Writes the same ids to the persistent data and to the session, so the two agree. IsRejoining is
// cleared so that this entry isn't taken for a player's return to a match.
void StoreSpectatorMatch(const Guid& matchId, const Guid& spectatorClient) {
    SetData<RiziMatchId>(matchId.Text());
    SetData<LastSpectatingID>(matchId.Text());
    SetData<ClientGuid>(spectatorClient.Text());
    SetData<IsRejoining>(false);
    SetData<IsServerAuthoritativeSpectator>(true);
    MatchSession::Get().clientToken = spectatorClient;
    MatchSession::Get().matchId = matchId;
    FlowLogger::SetMatchTicket(matchId.Text());
    FlowLogger::AddLogToState(Steps::RiziMatchId,
                              "[Success] spectator match id is assigned. matchId: " + matchId.Text());
    FlowLogger::AddLogToState(Steps::ClientId, "[Success] spectator client id is assigned.");  // a credential
}

}  // namespace

Task<> SpectatorMatchEntryService::EnterAsync(std::string matchIdRaw, std::string spectatorClientRaw) {
    const auto matchId = Guid::Parse(matchIdRaw);
    if (!matchId) throw std::invalid_argument("Invalid spectator match id: " + matchIdRaw);
    const auto spectatorClient = Guid::Parse(spectatorClientRaw);
    if (!spectatorClient) throw std::invalid_argument("Invalid spectator client id: " + spectatorClientRaw);
    co_await Enter(*matchId, spectatorClient);
}

Task<> SpectatorMatchEntryService::Enter(Guid matchId, std::optional<Guid> spectatorClient) {
    if (matchId.IsEmpty()) throw std::invalid_argument("Spectator match id cannot be empty.");
    // An absent client id is fine and is resolved later; one that is given but empty is a caller's
    // mistake.
    if (spectatorClient && spectatorClient->IsEmpty())
        throw std::invalid_argument("Spectator client id cannot be empty.");
    FlowLogger::ClearLogs();
    FlowLogger::ChangeState(FlowLogger::State::RequestJoinMatch);
    SpectatorErrorExit::Reset();
    if (!Data<IsServerAuthoritativeSpectatorAvailable>()) {
        FlowLogger::AddLogToState(Steps::JoinRequest,
                                  "[Failed] server-authoritative spectator is disabled by common config");
        throw SpectatorDisabled();
    }
    co_await EnsureGameServerConnection();

    // Comes after the connection is ensured, so a failed connection leaves the previously stored
    // match and client as they were.
    StoreSpectatorMatch(matchId, spectatorClient.value_or(ResolveSpectatorClient()));
    // Set before the load begins, so that a caller whose timeout fires from here on sees that it
    // must wait instead of cancelling.
    loadingScene_ = true;
    auto loading =
        ServiceLocator::Find<SceneController>().LoadSceneAsync(engine::EnumName(Scenes::ServerAuthoritativeGameplay));
    co_await loading;
    FlowLogger::AddLogToState(Steps::ChangeScene, "[Success] changed scene to " + engine::World::Get().ActiveScene() +
                                                      " for spectator entry");
    FlowLogger::ChangeState(FlowLogger::State::GamePlay);
}

// Tries in order: the socket as it is, a reconnection, then a fresh connection if the reconnection
// threw. An exception from ConnectAsync isn't caught here and goes to the caller.
Task<> SpectatorMatchEntryService::EnsureGameServerConnection() {
    auto log = [](const char* text) { FlowLogger::AddLogToState(Steps::GameServerSocketConnection, text); };
    auto& link = ServiceLocator::Find<GameServerSocketReconnectionService>();
    if (link.IsSocketConnected())
        co_return log("[Success] game server socket was already connected for spectator entry");

    // C++ forbids co_await inside a catch handler, so the failure is carried out in this flag and
    // the fresh connection is made below.
    bool reconnected = true;
    try {
        co_await link.Reconnect();
    } catch (const std::exception& error) {
        LogWarning("[Spectator] {}", error.what());
        reconnected = false;
    }
    if (!reconnected) {
        co_await ServiceLocator::Find<GameServer>().ConnectAsync();
    }
    // Checked anew, because a reconnection that returned without throwing doesn't prove that the
    // socket is up.
    if (link.IsSocketConnected()) co_return log("[Success] connected to game server socket for spectator entry");
    log("[Failed] cant connect to game server socket for spectator entry");
    throw SpectatorNotConnected();
}

}  // namespace match

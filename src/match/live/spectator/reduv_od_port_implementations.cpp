/*
 * Implements the two steps that the match list needs before a spectator can watch: a connected
 * game server, and entry into the match. Both wait against the same timeout and answer with a
 * Rejection, which is empty on success and otherwise holds a localized message. The joiner leaves
 * the real work to SpectatorMatchEntryService and turns its exceptions into those messages.
 */
#include "match/live/spectator/reduv_od_port_implementations.h"

#include "engine/device/texts.h"
#include "match/live/spectator/spectator_match_entry_service.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"

using namespace foundation;
using engine::Task;
using engine::Texts;
using matchside::Rejection;

namespace match {
namespace {

constexpr int kTimeoutSeconds = 10;
constexpr auto kGameEnded = "tv.error.game_ended";
constexpr auto kJoinFailed = "tv.error.join_failed";
constexpr auto kServerNotConnected = "tv.error.server_not_connected";

// An invalid id counts as an ended game. SpectatorDisabled has no case of its own and gives the
// general join failure.
std::string MapError(const std::exception& error) {
    if (dynamic_cast<const SpectatorNotConnected*>(&error)) return Texts::Get(kServerNotConnected);
    return Texts::Get(dynamic_cast<const std::invalid_argument*>(&error) ? kGameEnded : kJoinFailed);
}

}  // namespace

Task<Rejection> ReduvOdGameServerGateImplementation::EnsureConnected() {
    auto& link = ServiceLocator::Find<GameServerSocketReconnectionService>();
    if (!link.IsSocketConnected()) {
        auto reconnecting = link.Reconnect();  // it logs its failures
        co_await engine::WhenAny(reconnecting.Finished(), engine::RealSeconds(kTimeoutSeconds));
        reconnecting.Stop();
    }
    // The socket's state decides, not how the wait ended, so a reconnection that finished without
    // a connection is still rejected.
    co_return link.IsSocketConnected() ? Rejection() : Texts::Get(kServerNotConnected);
}

Task<Rejection> ReduvOdSpectatorJoinerImplementation::Join(std::string matchGuid) {
    const auto matchId = Guid::Parse(matchGuid);
    if (!matchId || matchId->IsEmpty()) co_return Texts::Get(kGameEnded);
    LogInfo("[ReduvOd] Spectator join requested for match {}", matchId->Text());

    const auto entry = engine::Make<SpectatorMatchEntryService>();
    auto entering = entry->EnterAsync(*matchId);
    co_await engine::WhenAny(entering, engine::RealSeconds(kTimeoutSeconds));
    // Once the scene is loading, the entry can't be cancelled, so the timeout no longer applies
    // and the await below waits for as long as the load takes.
    if (!entering.Done() && !entry->IsLoadingScene()) {
        LogWarning("[ReduvOd] Spectator join timed out after {}s for match {}", kTimeoutSeconds, matchId->Text());
        entering.Stop();
        const bool connected = ServiceLocator::Find<GameServerSocketReconnectionService>().IsSocketConnected();
        co_return Texts::Get(connected ? kJoinFailed : kServerNotConnected);
    }
    try {
        // Awaiting the task itself brings its exception into this try, where it becomes a message.
        co_await entering;
    } catch (const std::exception& error) {
        LogWarning("[ReduvOd] {}", error.what());
        co_return MapError(error);
    }
    co_return std::nullopt;
}

}  // namespace match

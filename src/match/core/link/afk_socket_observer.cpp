#include "match/core/link/afk_socket_observer.h"

#include "engine/app/app.h"
#include "foundation/analytics/ftue_funnel.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/core/link/in_match_reconnect.h"

using namespace foundation;

namespace match {

const engine::TypeOf<AFKSocketObserverImplementation> AFKSocketObserverImplementation::type{
    "Features.AFKSocketObserverImplementation", {}};

void AFKSocketObserverImplementation::OnCreate() {
    engine::App::paused.Add(this, [this](bool paused) {
        if (!paused) return HandleUnpause().Forget();
        analytics::FtueFunnel::OnAppLeftDuringMatch();
        HandlePause();
    });
    engine::App::quitting.Add(this, [] {
        analytics::FtueFunnel::OnAppLeftDuringMatch();
        DisconnectFromGame();
    });
}

void AFKSocketObserverImplementation::OnDestroy() { LeaveSeat(); }

void AFKSocketObserverImplementation::DisconnectFromGame() { Raise(DisconnectedFromGameCommand()); }

/// A scene that is reloaded has no seat yet. The next one needs the connection.
void AFKSocketObserverImplementation::LeaveSeat() {
    if (!InMatchReconnect::IsReloadingScene()) DisconnectFromGame();
}

/// Whoever is at the result may come back to talk, and holds up no table.
void AFKSocketObserverImplementation::HandlePause() {
    if (IsAtResult()) return;
    pausedAtRealtime = engine::Loop::Get().real.now;
    LeaveSeat();
}

void AFKSocketObserverImplementation::LeaveMatch() {
    DisconnectFromGame();
    MetaNavigator::NavigateToMetaWithoutLink();
}

engine::Task<> AFKSocketObserverImplementation::HandleUnpause() {
    if (!pausedAtRealtime) co_return;  // at the result, or in a scene that takes its seat only now
    const double offline = engine::Loop::Get().real.now - *pausedAtRealtime;
    pausedAtRealtime.reset();
    if (StayAtResult() || InMatchReconnect::IsInProgress()) co_return;
    if (InMatchReconnect::CanReconnect(offline)) {
        co_await ServiceLocator::Find<GameServer>().DisconnectAsync().Finished();
        if (InMatchReconnect::TryStart("app resumed", offline)) co_return;
    }
    if (SpectatorReadOnlyGuard::IsSpectatorSession()) co_return SpectatorErrorExit::ExitToMeta();
    LeaveMatch();
}

}  // namespace match

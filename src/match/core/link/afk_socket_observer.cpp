#include "match/core/link/afk_socket_observer.h"

#include "engine/app/app.h"
#include "foundation/analytics/ftue_funnel.h"
#include "match/core/entry/leaving.h"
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

void AFKSocketObserverImplementation::OnDestroy() {
    if (!InMatchReconnect::IsReloadingScene()) DisconnectFromGame();
}

void AFKSocketObserverImplementation::DisconnectFromGame() { Raise(DisconnectedFromGameCommand()); }

void AFKSocketObserverImplementation::HandlePause() {
    pausedAtRealtime = engine::Loop::Get().real.now;
    DisconnectFromGame();
}

void AFKSocketObserverImplementation::LeaveMatch() {
    DisconnectFromGame();
    MetaNavigator::NavigateToMetaWithoutLink();
}

engine::Task<> AFKSocketObserverImplementation::HandleUnpause() {
    constexpr double kLongAgo = 3600;
    const double offline =
        pausedAtRealtime ? std::min(engine::Loop::Get().real.now - *pausedAtRealtime, kLongAgo) : kLongAgo;
    pausedAtRealtime.reset();
    if (PostMatchWindow::Get().IsEnded) co_return;
    if (InMatchReconnect::CanReconnect(offline)) {
        co_await ServiceLocator::Find<GameServer>().DisconnectAsync().Finished();
        if (InMatchReconnect::TryStart("app resumed", offline)) co_return;
    }
    LeaveMatch();
}

}  // namespace match

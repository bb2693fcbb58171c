#include "match/core/link/afk_socket_observer.h"

#include "engine/app/app.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/game_server_connection_service.h"
#include "match/core/link/in_match_reconnect.h"

using namespace foundation;

namespace match {

const engine::TypeOf<AFKSocketObserver> AFKSocketObserver::type{"Features.AFKSocketObserver", {}};

void AFKSocketObserver::OnCreate() {
    engine::App::paused.Add(this, [this](bool paused) {
        if (!paused) return HandleUnpause().Forget();
        paused_at_ = engine::Loop::Get().real.now;
        DisconnectFromGame();
    });
    engine::App::quitting.Add(this, [] { DisconnectFromGame(); });
}

void AFKSocketObserver::OnDestroy() { if (!InMatchReconnect::IsReloadingScene) DisconnectFromGame(); }

void AFKSocketObserver::DisconnectFromGame() { Raise(DisconnectedFromGameCommand()); }

void AFKSocketObserver::LeaveMatch() {
    DisconnectFromGame();
    MetaNavigator::NavigateToMeta();
}

engine::Task<> AFKSocketObserver::HandleUnpause() {
    const double offline = paused_at_ ? engine::Loop::Get().real.now - *paused_at_ : 3600;
    paused_at_.reset();
    if (PostMatchWindow::IsEnded) co_return;
    if (InMatchReconnect::CanReconnect(offline)) {
        auto closing = ServiceLocator::Find<GameServer>().DisconnectAsync();
        co_await closing.Finished();
        if (InMatchReconnect::TryStart("app resumed", offline)) co_return;
    }
    LeaveMatch();
}

}  // namespace match

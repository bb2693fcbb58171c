#include "match/core/link/in_match_reconnect.h"

#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/transport/link/analytics.h"
#include "match/transport/link/game_server.h"
#include "ui/loading/loading_overlay.h"

using namespace foundation;
using engine::Task;

namespace match {
namespace {

double Now() { return engine::Loop::Get().real.now; }
bool IsInGameplayScene() { return engine::World::Get().ActiveScene() == InMatchReconnect::GAMEPLAY_SCENE; }
bool HasMatchIdentity() { return !Data<RiziMatchId>().empty() && !Data<ClientGuid>().empty(); }

}  // namespace

double InMatchReconnect::Window(double alreadyOffline) {
    const auto config = GameServerNetworkConfigStore::Current();
    const bool possible = config.Reconnect.Enabled && IsInGameplayScene() && !SpectatorReadOnlyGuard::IsSpectatorSession() && HasMatchIdentity();
    return possible ? double(config.ReconnectWindow().count()) - alreadyOffline : 0;
}

bool InMatchReconnect::TryStart(const std::string& why, double alreadyOffline) {
    if (IsInProgress) return true;
    const double window = Window(alreadyOffline);
    if (window <= 0) {
        LogInfo("[InMatchReconnect] not reconnecting (" + why + ")");
        return false;
    }
    Run(why, GameServerNetworkConfigStore::Current(), LiteNetLibClient::LastConnectedTransport.value_or(GameTransportKind::Udp), window).Forget();
    return true;
}

Task<> InMatchReconnect::Run(std::string why, GameServerNetworkConfig config, GameTransportKind transport, double window) {
    IsInProgress = true;
    const double started = Now();
    LogInfo("[InMatchReconnect] " + why + ": reconnecting over " + GameServerTransportSelector::NameOf(transport));
    auto connecting = Connect(std::move(config), transport, started + window);
    const bool connected = co_await connecting;
    GameServerConnectionAnalytics::ReportReconnect(connected ? "ok" : "gave_up", float(Now() - started));
    if (!IsInGameplayScene()) {
        IsInProgress = false;  // the player has gone home meanwhile
    } else if (connected) {
        LogInfo("[InMatchReconnect] reconnected; rejoining the match");
        auto reloading = Reload();
        co_await reloading;
    } else {
        LogInfo("[InMatchReconnect] gave up; back to meta");
        IsInProgress = false;
        MetaNavigator::NavigateToMeta();
    }
}

/// The last attempt may go on past the deadline.
Task<bool> InMatchReconnect::Connect(GameServerNetworkConfig config, GameTransportKind transport, double deadline) {
    ui::Loading overlay(engine::Texts::Get("match.reconnecting"));
    for (int attempt = 0; Now() < deadline && IsInGameplayScene(); ++attempt) {
        try {
            auto connecting = ServiceLocator::Find<GameServerConnectionService>().ReconnectForRunningMatchAsync(transport);
            if (co_await connecting) co_return true;
        } catch (const std::exception& error) {
            LogWarning("[InMatchReconnect] attempt " + std::to_string(attempt + 1) + " failed: " + error.what());
        }
        if (const double wait = std::min(config.BackoffForAttempt(attempt) / 1000.0, deadline - Now()); wait > 0) co_await engine::RealSeconds(wait);
    }
    co_return false;
}

bool InMatchReconnect::RejoinMatchInPlace(const std::string& why) {
    if (IsInProgress || !IsInGameplayScene() || !HasMatchIdentity()) {
        LogInfo("[InMatchReconnect] cannot rejoin in place (" + why + ")");
        return false;
    }
    LogInfo("[InMatchReconnect] " + why + ": rejoining the match in place");
    Reload().Forget();
    return true;
}

Task<> InMatchReconnect::Reload() {
    IsInProgress = IsReloadingScene = true;
    auto scene = engine::World::Get().Load(GAMEPLAY_SCENE);
    while (!scene->Done()) co_await engine::NextFrame();
    IsInProgress = IsReloadingScene = false;
}

}  // namespace match

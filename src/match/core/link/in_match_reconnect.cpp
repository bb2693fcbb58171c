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
    const bool plays = IsInGameplayScene() && HasMatchIdentity() && !SpectatorReadOnlyGuard::IsSpectatorSession();
    return config.Reconnect.Enabled && plays ? double(config.ReconnectWindow().count()) - alreadyOffline : 0;
}

bool InMatchReconnect::TryStart(const std::string& why, double alreadyOffline) {
    if (IsInProgress) return true;
    const double window = Window(alreadyOffline);
    if (window <= 0) {
        LogInfo("[InMatchReconnect] not reconnecting (" + why + ")");
        return false;
    }
    const auto transport = LiteNetLibClient::LastConnectedTransport.value_or(GameTransportKind::Udp);
    LogInfo("[InMatchReconnect] " + why + ": reconnecting over " + GameServerTransportSelector::NameOf(transport));
    IsInProgress = true;
    running_ = Run(GameServerNetworkConfigStore::Current(), transport, window);
    return true;
}

Task<> InMatchReconnect::Run(GameServerNetworkConfig config, GameTransportKind transport, double window) {
    const double started = Now(), deadline = started + window;
    auto overlay = std::make_optional<ui::Loading>(engine::Texts::Get("match.reconnecting"));
    bool connected = false;
    for (int attempt = 0; Now() < deadline; ++attempt) {  // the last may go on past the deadline
        try {
            auto connecting = ServiceLocator::Find<GameServerConnectionService>().ReconnectForRunningMatchAsync(transport);
            connected = co_await connecting;
            if (connected) break;
        } catch (const std::exception& error) {
            LogWarning("[InMatchReconnect] attempt " + std::to_string(attempt + 1) + " failed: " + error.what());
        }
        const double wait = std::min(config.BackoffForAttempt(attempt) / 1000.0, deadline - Now());
        if (wait > 0) co_await engine::RealSeconds(wait);
    }
    overlay.reset();
    GameServerConnectionAnalytics::ReportReconnect(connected ? "ok" : "gave_up", float(Now() - started));
    LogInfo(connected ? "[InMatchReconnect] reconnected; rejoining the match" : "[InMatchReconnect] gave up; back to meta");
    if (!connected) co_return MetaNavigator::NavigateToMeta();
    auto reloading = Reload();
    co_await reloading;
}

void InMatchReconnect::GiveUp() {
    if (running_) running_->Stop();
    IsInProgress = false;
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

/*
 * Brings a player back after the connection is lost, in two ways. During a match TryStart launches
 * Run, which connects until a deadline and then reloads the scene; at the result ReturnToTalk
 * launches JoinTalkAgain, which connects and joins without a reload. Both leave the attempts to
 * Connect and keep their tasks in ReconnectState, where the queries look them up and GiveUp stops
 * them. A further loss starts no second task: during a reload or a return it sets lostMeanwhile,
 * which is checked once that step is done.
 */
#include "match/core/link/in_match_reconnect.h"

#include "engine/app/app.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/join_match_initializer.h"
#include "match/core/entry/leaving.h"
#include "match/core/entry/spectator_session.h"
#include "match/transport/link/analytics.h"
#include "match/transport/link/game_server_connection_service.h"
#include "match/transport/registry/presenter_registry.h"
#include "ui/loading/lasting_loading.h"

using namespace foundation;
using engine::Task;

namespace match {
namespace {

struct ReconnectState final : StateService<ReconnectState> {
    ReconnectState() { WhenAccountEnds({this, InMatchReconnect::GiveUp}); }
    std::optional<Task<>> reconnecting;
    std::optional<Task<>> reloading;
    std::optional<Task<>> returningToTalk;
    std::optional<Task<bool>> attempts;
    bool lostMeanwhile = false;
    // So far in the past that the first join has no pause to wait for.
    double joinedTalkAt = -1e9;
};
ReconnectState& State() { return ReconnectState::Get(); }

bool IsRunning(const std::optional<Task<>>& task) { return task && !task->Done(); }
double RealNow() { return engine::Loop::Get().real.now; }

/// A player sits at the table, means to stay, and is known there.
bool IsInMatch() {
    return engine::World::Get().ActiveScene() == InMatchReconnect::GAMEPLAY_SCENE && !MetaNavigator::IsLeaving() &&
           !Data<RiziMatchId>().empty() && !Data<ClientGuid>().empty();
}

/// Over which the match ran.
GameTransportKind LastTransport() {
    return MatchSession::Get().LastConnectedTransport.value_or(GameTransportKind::Udp);
}

}  // namespace

// RejoinMatchInPlace reloads without Run, so the reload has to be asked about separately.
bool InMatchReconnect::IsInProgress() { return IsRunning(State().reconnecting) || IsReloadingScene(); }
bool InMatchReconnect::IsReloadingScene() { return IsRunning(State().reloading); }

double InMatchReconnect::Window(double alreadyOffline) {
    const auto config = GameServerNetworkConfigStore::Current();
    const bool plays = IsInMatch() && !SpectatorReadOnlyGuard::IsSpectatorSession();
    // Zero or less means no reconnect: with a window of 60 s, 75 s offline leaves -15. Spectators
    // get 0.
    return config.Reconnect.Enabled && plays ? double(config.ReconnectWindow().count()) - alreadyOffline : 0;
}

bool InMatchReconnect::TryStart(const std::string& why, double alreadyOffline) {
    // Noted before the early return, because the reload itself doesn't notice the loss; Run or
    // ReconnectAfter checks the flag once the scene is loaded. The caller gets true and so doesn't
    // go home.
    if (IsReloadingScene()) State().lostMeanwhile = true;
    if (IsInProgress()) return true;
    const double window = Window(alreadyOffline);
    if (window <= 0) {
        LogInfo("[InMatchReconnect] not reconnecting ({})", why);
        return false;
    }
    const auto transport = LastTransport();
    LogInfo("[InMatchReconnect] {}: reconnecting over {} for up to {:.0f}s", why, engine::EnumName(transport), window);
    State().reconnecting = Run(transport, RealNow() + window);
    return true;
}

/// A connection that breaks during the reload gets only the rest of the same window, so this ends even if the server
/// drops every connection.
Task<> InMatchReconnect::Run(GameTransportKind transport, double deadline) {
    const double startedAt = RealNow();
    do {
        std::optional<ui::LastingLoading> overlay(std::in_place, engine::Texts::Get("match.reconnecting"));
        auto connecting = Connect(transport, deadline);
        // Stored before the await, so that GiveUp can stop the attempts as well as Run.
        State().attempts = connecting;
        const bool connected = co_await connecting;
        overlay.reset();
        // Counted from the start of Run, so the report of a second round includes the first one
        // and its reload.
        const double elapsed = RealNow() - startedAt;
        GameServerConnectionAnalytics::ReportReconnect(connected ? "ok" : "gave_up", float(elapsed));
        if (!connected) {
            LogInfo("[InMatchReconnect] gave up after {:.1f}s; back to meta", elapsed);
            co_return MetaNavigator::NavigateToMetaWithoutLink();
        }
        LogInfo("[InMatchReconnect] reconnected after {:.1f}s; rejoining the match", elapsed);
        auto reloaded = Reload();
        State().reloading = reloaded;
        co_await reloaded;
    } while (State().lostMeanwhile);
}

/// The deadline is for attempts to begin; the last may go on past it. None begins in the background.
Task<bool> InMatchReconnect::Connect(GameTransportKind transport, double deadline) {
    const auto config = GameServerNetworkConfigStore::Current();
    for (int attempt = 0;; ++attempt) {
        co_await engine::App::Foreground();
        // Asked after the wait for the foreground, since time in the background uses up the window
        // too.
        if (RealNow() >= deadline) co_return false;
        try {
            auto connecting =
                ServiceLocator::Find<GameServerConnectionService>().ReconnectForRunningMatchAsync(transport);
            if (co_await connecting) co_return true;
        } catch (const std::exception& error) {
            LogWarning("[InMatchReconnect] attempt {} failed: {}", attempt + 1, error.what());
        }
        // The backoff is in milliseconds and is cut to what is left of the window: 4000 with 1.5 s
        // left gives 1.5 s, after which the deadline check ends the loop.
        const double wait = std::min(config.BackoffForAttempt(attempt) / 1000.0, deadline - RealNow());
        if (wait > 0) co_await engine::RealSeconds(wait);
    }
}

Task<> InMatchReconnect::Reload() {
    // Cleared before loading, so that a loss from here on is still seen by the check after the
    // reload.
    State().lostMeanwhile = false;
    co_await ServiceLocator::Find<SceneController>().LoadSceneAsync(GAMEPLAY_SCENE);
}

void InMatchReconnect::ReturnToTalk() {
    if (IsReturningToTalk()) State().lostMeanwhile = true;
    const bool hasSeat = IsInMatch() && !SpectatorReadOnlyGuard::IsSpectatorSession();
    if (IsReturningToTalk() || !hasSeat || !MatchObjects::TryFind<JoinMatchInitializer>()) return;
    LogInfo("[InMatchReconnect] reconnecting to the talk after the match");
    // The deadline comes from the window after the match, not from Window(), which is for a
    // running one.
    State().returningToTalk = JoinTalkAgain(RealNow() + PostMatchWindow::SecondsLeft());
}

bool InMatchReconnect::IsReturningToTalk() { return IsRunning(State().returningToTalk); }

Task<> InMatchReconnect::JoinTalkAgain(double deadline) {
    constexpr double kPause = 3;  // between two joins, for a server that drops each connection
    do {
        // Joined at 100 and lost at 101, it waits 2 s; lost at 110, it connects at once.
        const double wait = State().joinedTalkAt + kPause - RealNow();
        if (wait > 0) co_await engine::RealSeconds(wait);
        auto connecting = Connect(LastTransport(), deadline);
        State().attempts = connecting;
        if (!co_await connecting) co_return EndPostMatchWindow();
        State().joinedTalkAt = RealNow();
        // Losses reported while connecting are settled by the connection that has just opened.
        State().lostMeanwhile = false;
        // Has to be set before the join below, which brings the replay.
        PresenterRegistry::IgnoreReplays();  // all of it is on the screen
        MatchObjects::TryFind<JoinMatchInitializer>()->Initialize();
    } while (State().lostMeanwhile);
    Raise(BackAtResult());
}

void InMatchReconnect::GiveUp() {
    if (State().returningToTalk) State().returningToTalk->Stop();
    if (State().reconnecting) State().reconnecting->Stop();
    if (State().attempts) State().attempts->Stop();
    if (State().reloading) State().reloading->Stop();
}

bool InMatchReconnect::RejoinMatchInPlace(const std::string& why) {
    if (IsInProgress() || !IsInMatch()) {
        LogInfo("[InMatchReconnect] cannot rejoin in place ({})", why);
        return false;
    }
    LogInfo("[InMatchReconnect] {}: rejoining the match in place", why);
    // Stored as a reload, so that TryStart only marks a loss meanwhile instead of launching Run
    // beside it.
    State().reloading = Reload();
    ReconnectAfter(*State().reloading).Forget();
    return true;
}

/// The connection may have broken behind the curtain.
Task<> InMatchReconnect::ReconnectAfter(Task<> reloaded) {
    co_await reloaded;
    // TryStart answered true during the reload, so the caller that reported the loss has left it
    // to this check. It now gets a full window, or the player goes home.
    if (State().lostMeanwhile && !TryStart("lost while rejoining in place")) MetaNavigator::NavigateToMetaWithoutLink();
}

}  // namespace match

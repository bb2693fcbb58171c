/*
 * Watches the link to the game server with one looping job, which sends a ping, sleeps for the
 * interval and goes on as long as a pong has come. Events drive it: a pong sets the flag that the
 * job reads, and the start of a game launches the job if none runs. When a pong is missing, the
 * job closes the connection; unless the player stays at the result, it then hands over to
 * InMatchReconnect or leaves the match.
 */
#include "match/core/link/health_checker.h"

#include "foundation/data/data_manager.h"
#include "match/core/entry/ending.h"
#include "match/core/link/afk_socket_observer.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/transport/link/events.h"
#include "match/transport/link/game_server.h"

using namespace foundation;
using engine::Task;

namespace match {

const engine::TypeOf<GameServerPingPongHealthChecker> GameServerPingPongHealthChecker::type{
    "Features.GameServerPingPongHealthChecker",
    {engine::Field("timeoutIntervalInSec", &GameServerPingPongHealthChecker::timeoutIntervalInSec)}};

void GameServerPingPongHealthChecker::OnCreate() {
    // Without the registration below no event arrives, so no job ever starts.
    if (!Data<GameServerHealthCheckerAvailability>()) return;
    if (int seconds = Data<GameServerHealthCheckerIntervalInSec>(); seconds > 0) timeoutIntervalInSec = seconds;
    ServiceLocator::Find<EventManager>().Register(this);
}

void GameServerPingPongHealthChecker::OnEvent(const GameEvent& event, engine::Object*) {
    // The start of a game is told over a connection that works; the missing pong may be that of the last one.
    if (event.As<PongReceivedEvent>() || event.As<StartHealthCheckEvent>()) doesPongReceived = true;
    if (event.As<StartHealthCheckEvent>() && !std::exchange(shouldStartHealthCheck, true)) HealthCheckerJob().Forget();
}

Task<> GameServerPingPongHealthChecker::HealthCheckerJob() {
    do {
        doesPongReceived = false;
        SendPing();
        // The sleep isn't cut short by a pong. At 5 s, a server that answers at 1 s and falls
        // silent at 2 s is noticed at 10 s, when the second round ends.
        co_await engine::Seconds(timeoutIntervalInSec);
        LogInfo("[GameServerPingPongHealthChecker] Pong received:{}", doesPongReceived ? "True" : "False");
    } while (doesPongReceived);
    shouldStartHealthCheck = false;
    // Already reconnecting: this would close the new connection.
    if (InMatchReconnect::IsInProgress() || InMatchReconnect::IsReturningToTalk()) co_return;
    // Closed first, because a reconnect attempt counts a client that is still connected as a
    // success.
    co_await ServiceLocator::Find<GameServer>().DisconnectAsync().Finished();
    if (!StayAtResult() && !InMatchReconnect::TryStart("health check timeout"))
        AFKSocketObserverImplementation::LeaveMatch();
}

void GameServerPingPongHealthChecker::SendPing() {
    auto id = [](const std::string& text) { return Guid::Parse(text).value_or(Guid()); };
    try {
        ServiceLocator::Find<GameServer>().Send(
            Ping{.MatchId = id(Data<RiziMatchId>()), .ClientId = id(Data<ClientGuid>())});
    } catch (const GameServerNotConnected&) {
        // The job isn't broken off; it finds the pong missing when the interval ends.
        LogWarning("[GameServerPingPongHealthChecker] no link to ask over");
    }
}

}  // namespace match

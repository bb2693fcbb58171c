/*
 * Tries up to three times to restore the game server connection, waiting longer before each new
 * attempt, and throws when none succeeds.
 */
#include "match/transport/link/reconnection_service.h"

#include "foundation/util/log.h"

namespace match {

engine::Task<> GameServerReconnectionServiceImplementation::Reconnect() {
    constexpr double waits[] = {0, 0.5, 1};  // before each attempt
    for (double wait : waits) {
        if (wait > 0) co_await engine::RealSeconds(wait);
        try {
            auto connecting = Link().ConnectAsync();
            co_await connecting;
        } catch (const std::exception&) {
            engine::LogException("[Reconnect] attempt failed");
        }
        // The socket's state alone decides: an attempt that returns without a connection counts as
        // failed, like one that throws.
        if (IsSocketConnected()) co_return;
    }
    foundation::LogWarning("[Reconnect] Failed to reconnect after maximum attempts.");
    throw ReconnectionFailedException("Failed to reconnect after maximum attempts 3.");
}

}  // namespace match

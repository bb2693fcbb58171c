/*
 * Retries the connection through the registered connection service and ends either with a live
 * link or with an exception. A failed attempt is logged and does not end the loop.
 */
#include "match/transport/link/game_server_socket_reconnection_service.h"

#include "foundation/util/log.h"

namespace match {

engine::Task<> GameServerReconnectionServiceImplementation::Reconnect() {
    constexpr int MAX_RETRIES = 3, RetryDelaysMs[MAX_RETRIES - 1] = {500, 1000};
    for (int attempt = 1; attempt <= MAX_RETRIES; ++attempt) {
        const std::string which = fmt::format("[Reconnect] Attempt {}/{}", attempt, MAX_RETRIES);
        foundation::LogInfo("{}...", which);
        try {
            co_await Link().ConnectAsync();
        } catch (const std::exception&) {
            engine::LogException((which + " failed").c_str());
        }
        // The link's state decides, not ConnectAsync's result, which is ignored here.
        if (IsSocketConnected()) co_return foundation::LogInfo("[Reconnect] Successfully reconnected to server!");
        // Pauses 0.5 s after attempt 1 and 1 s after attempt 2. There is none after attempt 3,
        // which would also index past the array.
        if (attempt < MAX_RETRIES) co_await engine::RealSeconds(RetryDelaysMs[attempt - 1] / 1000.0);
    }
    foundation::LogWarning("[Reconnect] Failed to reconnect after maximum attempts.");
    throw ReconnectionFailedException(fmt::format("Failed to reconnect after maximum attempts {}.", MAX_RETRIES));
}

}  // namespace match

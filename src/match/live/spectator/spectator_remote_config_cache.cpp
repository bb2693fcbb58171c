/*
 * Parses the spectator settings from the server and answers from the last ones set.
 */
#include "match/live/spectator/spectator_remote_config_cache.h"

#include "foundation/util/log.h"

namespace match {

void SpectatorRemoteConfigCache::SetRawJson(const std::string& json) {
    // Reset first, so that empty or malformed JSON leaves spectating unavailable instead of
    // keeping older settings.
    Get().config_ = {};
    if (json.empty()) return;
    try {
        Get().config_ = engine::FromJson<SpectatorRemoteConfigDto>(engine::Json::Parse(json));
    } catch (const engine::JsonError& error) {
        foundation::LogWarning(
            "[SpectatorRemoteConfigCache] Failed to parse remote JSON; spectator remains unavailable. ({})",
            std::string(error.what()));
    }
}

int SpectatorRemoteConfigCache::GetJoinTimeoutSeconds(int fallback) {
    const int seconds = Get().config_.JoinTimeoutSeconds;
    // Zero, the default for a missing field, and negative values give the fallback: 0 becomes 7,
    // while 12 stays 12.
    return seconds >= 1 ? seconds : fallback;
}

}  // namespace match

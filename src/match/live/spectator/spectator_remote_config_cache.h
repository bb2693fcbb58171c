/*
 * Holds the spectator settings in one shared state, which SetRawJson replaces as a whole and the
 * getters read. Until a valid entry arrives, spectating is unavailable and the join timeout is the
 * default.
 */
#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"

namespace match {

/// The server's "spectator_client_config" entry.
class SpectatorRemoteConfigCache final : public foundation::StateService<SpectatorRemoteConfigCache> {
public:
    static constexpr int kDefaultJoinTimeoutSeconds = 7;

    static void SetRawJson(const std::string& json);
    static bool IsAvailable() { return Get().config_.SpectatorAvailable; }
    static int GetJoinTimeoutSeconds(int fallback = kDefaultJoinTimeoutSeconds);

private:
    // The initial values are what counts when a field is absent, so they must stay on the cautious
    // side: not available, and no timeout given.
    struct SpectatorRemoteConfigDto {
        bool SpectatorAvailable = false;
        int JoinTimeoutSeconds = 0;
        FIELDS(kSnakeCase, kLenient, SpectatorAvailable, JoinTimeoutSeconds)
    };
    SpectatorRemoteConfigDto config_;
};

}  // namespace match

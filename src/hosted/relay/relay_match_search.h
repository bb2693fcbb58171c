#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace hosted {

/// Why the search for a match has failed: the relay refused it, couldn't be reached, or was lost meanwhile.
inline constexpr const char* kRelayRefused = "nakama";
inline constexpr const char* kRelayUnreachable = "unreachable";
inline constexpr const char* kRelayLost = "lost";

/// What the relay client tells the search for a match. It is a service while a session is set up.
struct RelayMatchSearch : foundation::Service {
    engine::Callback<void(std::string)> matchDataRetrievedCallback;  // who is in the room
    engine::Callback<void(std::string)> matchStartFailedCallback;    // kRelayRefused or kRelayUnreachable
    engine::Callback<void()> onSocketCloseInMatchmakingCallback;

    void UnRegisterMatchDataRetrieveCallback() { matchDataRetrievedCallback = {}; }
    void UnRegisterMatchStartFailedCallback() { matchStartFailedCallback = {}; }
};

}  // namespace hosted

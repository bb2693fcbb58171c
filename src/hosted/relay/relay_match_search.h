#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace hosted {

/// Why a match that was found can't be played: the relay refused it.
inline constexpr const char* kRelayRefused = "nakama";

/// What the relay client tells the search for a match. It is a service while a session is set up.
struct RelayMatchSearch : foundation::Service {
    engine::Callback<void(std::string)> matchDataRetrievedCallback;  // who is in the room
    engine::Callback<void(std::string)> matchStartFailedCallback;    // kRelayRefused
    engine::Callback<void()> onSocketCloseInMatchmakingCallback;

    void UnRegisterMatchDataRetrieveCallback() { matchDataRetrievedCallback = {}; }
    void UnRegisterMatchStartFailedCallback() { matchStartFailedCallback = {}; }
};

}  // namespace hosted

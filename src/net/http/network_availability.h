#pragma once
#include "engine/device/device.h"

namespace net {

struct NetworkAvailability {
    /// True when the device has no network at all. Otherwise a server may still be unreachable.
    static bool IsOffline() { return engine::Device::Get().Reachability() == engine::Device::Reach::None; }

    /// Ways to fake a bad network. This build has none switched on; to try one, give its URL as `--server`.
    enum class Simulation { None, Offline, DeadNetwork };
    static constexpr Simulation CurrentSimulation = Simulation::None;
    static constexpr const char* OfflineUri = "https://offline.invalid";
    static constexpr const char* DeadNetworkUri = "https://10.255.255.1";
};

}  // namespace net

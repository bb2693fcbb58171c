#pragma once
#include "engine/device/device.h"

namespace net {

struct NetworkAvailability {
    /// True when the device has no network at all. Otherwise a server may still be unreachable.
    static bool IsOffline() { return engine::Device::Get().Reachability() == engine::Device::Reach::None; }
};

}  // namespace net

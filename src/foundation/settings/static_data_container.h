#pragma once
#include "foundation/services/state_service.h"

namespace foundation {

struct StaticDataContainer final : StateService<StaticDataContainer> {
    /// Only players with the same seed are matched by the relay server. An event has its own; other matches have 0.
    int NakamaMatchmakingSeed = 0;
};

}  // namespace foundation

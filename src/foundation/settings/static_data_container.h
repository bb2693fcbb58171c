#pragma once
#include <stdexcept>

#include "foundation/services/state_service.h"

namespace foundation {

/// Only players with the same seed are matched by the relay server. An event has its own; other matches have 0.
class StaticDataContainer final : public StateService<StaticDataContainer> {
public:
    static int NakamaMatchmakingSeed() { return Get().nakamaMatchmakingSeed_; }
    static void SetNakamaMatchmakingSeed(int seed) {
        if (seed < 0) throw std::out_of_range("Nakama matchmaking seed should be >= 0");
        Get().nakamaMatchmakingSeed_ = seed;
    }

private:
    int nakamaMatchmakingSeed_ = 0;
};

}  // namespace foundation

#include "engine/kernel/clock.h"

#include <chrono>

namespace engine {

std::function<std::int64_t()> unix_clock = [] {
    return std::int64_t(
        std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
            .count());
};

}  // namespace engine

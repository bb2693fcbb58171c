#pragma once
#include <cstdint>
#include <functional>

namespace engine {

/// The wall clock, in milliseconds since 1970 UTC. Tests replace it.
extern std::function<std::int64_t()> unixClock;
inline std::int64_t UnixMillis() { return unixClock(); }
inline std::int64_t UnixSeconds() { return UnixMillis() / 1000; }

}  // namespace engine

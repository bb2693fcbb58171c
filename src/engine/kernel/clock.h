#pragma once
#include <cstdint>
#include <functional>

namespace engine {

/// The device's calendar clock, in milliseconds since 1970 in UTC. Tests put their own in its place.
extern std::function<std::int64_t()> unix_clock;
inline std::int64_t UnixMillis() { return unix_clock(); }
inline std::int64_t UnixSeconds() { return UnixMillis() / 1000; }

}  // namespace engine

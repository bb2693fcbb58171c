#pragma once
#include <cstddef>

namespace engine {

/// The number of live objects, for leak checks.
std::size_t LivingObjects();

}  // namespace engine

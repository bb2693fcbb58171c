#pragma once
#include <cstddef>

namespace engine {

/// How many objects live now: for who wants to know whether something was left behind.
std::size_t LivingObjects();

}  // namespace engine

#pragma once
#include <random>

namespace engine {

/// The game's one source of randomness, for this thread. Tests seed it, so that each run takes the same course. Not for
/// ids or secrets.
std::mt19937& Chance();

}  // namespace engine

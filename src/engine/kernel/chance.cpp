/*
 * Each thread seeds its own generator from the random device on first use.
 */
#include "engine/kernel/chance.h"

namespace engine {

std::mt19937& Chance() {
    thread_local std::mt19937 generator{std::random_device()()};
    return generator;
}

}  // namespace engine

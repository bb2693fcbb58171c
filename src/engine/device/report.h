#pragma once
#include "engine/kernel/loop.h"

namespace engine {

/// An error line from a thread that may not be the main one.
inline void Report(std::string line) {
    if (Loop::OnMainThread())
        error_log(line);
    else
        Loop::Post([line = std::move(line)] { error_log(line); });
}

}  // namespace engine

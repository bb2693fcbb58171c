#pragma once
#include "engine/kernel/loop.h"

namespace engine {

/// Logs an error from any thread.
inline void Report(std::string line) {
    if (Loop::OnMainThread())
        error_log(line);
    else
        Loop::Post([line = std::move(line)] { error_log(line); });
}

}  // namespace engine

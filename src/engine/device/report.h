#pragma once
#include "engine/kernel/loop.h"

namespace engine {

/// Logs an error from any thread.
inline void Report(std::string line) {
    if (Loop::OnMainThread())
        errorLog(line);
    else
        Loop::Post([line = std::move(line)] { errorLog(line); });
}

}  // namespace engine

#pragma once
#include <exception>
#include <functional>
#include <string>

namespace engine {

/// The sink for uncaught errors. Tests replace it.
extern std::function<void(const std::string&)> errorLog;

/// Logs the exception being handled, or the given one; Cancelled is silent.
void LogException(const char* where, std::exception_ptr error = std::current_exception());

/// Runs a callback; an exception is logged and does not reach the caller.
template <class F> void Guarded(const char* where, F&& run) {
    try {
        run();
    } catch (...) {
        LogException(where);
    }
}

}  // namespace engine

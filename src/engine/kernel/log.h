#pragma once
#include <exception>
#include <functional>
#include <string>

namespace engine {

/// Where errors go that nobody caught. Tests replace it.
extern std::function<void(const std::string&)> error_log;

/// Logs the exception being handled, or the given one; Cancelled is silent.
void LogException(const char* where, std::exception_ptr error = std::current_exception());

/// Runs one piece of foreign code; its failure is logged and does not stop the caller.
template <class F> void Guarded(const char* where, F&& run) {
    try {
        run();
    } catch (...) {
        LogException(where);
    }
}

}  // namespace engine

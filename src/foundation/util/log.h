#pragma once
#include "engine/kernel/log.h"

namespace foundation {

enum class LogLevel { Info, Warning, Error };

/// Who reads the running commentary on what the game does: a developer's console, a test. Nobody at first.
/// Never pass a credential or a private message. Faults of the game are no commentary: they go to engine::error_log. An
/// Error here is somebody else's, such as the server's.
extern std::function<void(LogLevel, const std::string&)> log_reader;

inline void LogInfo(const std::string& line) {
    if (log_reader) log_reader(LogLevel::Info, line);
}
inline void LogWarning(const std::string& line) {
    if (log_reader) log_reader(LogLevel::Warning, line);
}
inline void LogError(const std::string& line) {
    if (log_reader) log_reader(LogLevel::Error, line);
}

}  // namespace foundation

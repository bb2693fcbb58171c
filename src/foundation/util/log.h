#pragma once
#include "engine/kernel/log.h"

namespace foundation {

enum class LogLevel { Info, Warning, Error };

/// Who reads the running commentary on what the game does: a developer's console, a test. Nobody at first.
/// Never pass a credential or a private message. Faults of the game are no commentary: they go to engine::errorLog. An
/// Error here is somebody else's, such as the server's.
extern std::function<void(LogLevel, const std::string&)> logReader;

inline void Log(LogLevel level, const std::string& line) {
    if (logReader) logReader(level, line);
}
inline void LogInfo(const std::string& line) { Log(LogLevel::Info, line); }
inline void LogWarning(const std::string& line) { Log(LogLevel::Warning, line); }
inline void LogError(const std::string& line) { Log(LogLevel::Error, line); }

/// `LogInfo("Retry {} of {}", retry, kMaxRetries)`. The text is only put together when somebody reads it.
template <class A, class... B> void LogInfo(fmt::format_string<A, B...> format, A&& first, B&&... rest) {
    if (logReader) logReader(LogLevel::Info, fmt::vformat(format, fmt::make_format_args(first, rest...)));
}
template <class A, class... B> void LogWarning(fmt::format_string<A, B...> format, A&& first, B&&... rest) {
    if (logReader) logReader(LogLevel::Warning, fmt::vformat(format, fmt::make_format_args(first, rest...)));
}
template <class A, class... B> void LogError(fmt::format_string<A, B...> format, A&& first, B&&... rest) {
    if (logReader) logReader(LogLevel::Error, fmt::vformat(format, fmt::make_format_args(first, rest...)));
}

}  // namespace foundation

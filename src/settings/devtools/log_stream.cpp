#include "settings/devtools/log_stream.h"

#include "engine/kernel/loop.h"

using foundation::LogLevel;

namespace devtools {

struct LogStream::LineReader {
    engine::Ref<LogStream> stream;
    decltype(foundation::log_reader) previous;

    void operator()(LogLevel level, const std::string& line) const {
        if (previous) previous(level, line);
        if (!engine::Loop::OnMainThread() || !stream) return;
        stream->Deliver(level == LogLevel::Error     ? LogType::Error
                        : level == LogLevel::Warning ? LogType::Warning
                                                     : LogType::Log,
                        line);
    }
};

struct LogStream::ErrorReader {
    engine::Ref<LogStream> stream;
    decltype(engine::error_log) previous;

    void operator()(const std::string& line) const {
        previous(line);
        if (engine::Loop::OnMainThread() && stream) stream->Deliver(LogType::Error, line);
    }
};

LogStream::LogStream() {
    foundation::log_reader = LineReader{this, foundation::log_reader};
    engine::error_log = ErrorReader{this, engine::error_log};
}

/// A reader that was put in the place of ours meanwhile stays.
LogStream::~LogStream() {
    if (auto* ours = foundation::log_reader.target<LineReader>())
        foundation::log_reader = std::exchange(ours->previous, {});
    if (auto* ours = engine::error_log.target<ErrorReader>()) engine::error_log = std::exchange(ours->previous, {});
}

void LogStream::Deliver(LogType type, const std::string& text) {
    if (std::exchange(delivering_, true)) return;
    received.Raise({type, text});
    delivering_ = false;
}

}  // namespace devtools

/*
 * Hooks into the two global log readers and raises what passes through them as one event. Each
 * reader keeps the one that it replaced and calls it first, before the thread is tested, so that
 * one also gets the lines of other threads.
 */
#include "settings/devtools/log_stream.h"

#include "engine/kernel/loop.h"

using foundation::LogLevel;

namespace devtools {

struct LogStream::LineReader {
    engine::Ref<LogStream> stream;
    decltype(foundation::logReader) previous;

    void operator()(LogLevel level, const std::string& line) const {
        if (previous) previous(level, line);
        // A reader that wraps this one can keep it in use after the stream is gone, hence the test
        // of stream.
        if (!engine::Loop::OnMainThread() || !stream) return;
        stream->Deliver(level == LogLevel::Error     ? LogType::Error
                        : level == LogLevel::Warning ? LogType::Warning
                                                     : LogType::Log,
                        line);
    }
};

struct LogStream::ErrorReader {
    engine::Ref<LogStream> stream;
    decltype(engine::errorLog) previous;

    void operator()(const std::string& line) const {
        previous(line);
        if (engine::Loop::OnMainThread() && stream) stream->Deliver(LogType::Error, line);
    }
};

LogStream::LogStream() {
    foundation::logReader = LineReader{this, foundation::logReader};
    engine::errorLog = ErrorReader{this, engine::errorLog};
}

/// A reader that was put in the place of ours meanwhile stays.
LogStream::~LogStream() {
    // The target is null unless the hook holds our own type. The previous reader is moved out
    // first, because the assignment destroys the object that holds it.
    if (auto* ours = foundation::logReader.target<LineReader>())
        foundation::logReader = std::exchange(ours->previous, {});
    if (auto* ours = engine::errorLog.target<ErrorReader>()) engine::errorLog = std::exchange(ours->previous, {});
}

void LogStream::Deliver(LogType type, const std::string& text) {
    // A listener that logs would otherwise come back here without end.
    if (std::exchange(delivering_, true)) return;
    received.Raise({type, text});
    delivering_ = false;
}

}  // namespace devtools

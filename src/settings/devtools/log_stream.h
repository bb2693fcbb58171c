#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"

namespace devtools {

enum class LogType { Error, Warning, Log };

struct LogMessage {
    LogType type;
    std::string text;
};

/// The game's log lines and errors as one event, from its first use on. Who read them before still gets them. Lines of
/// other threads, and those that a listener logs itself, are not raised.
class LogStream final : public foundation::StateService<LogStream> {
public:
    LogStream();
    ~LogStream() override;
    engine::Event<const LogMessage&> received;

private:
    struct LineReader;
    struct ErrorReader;
    void Deliver(LogType type, const std::string& text);

    bool delivering_ = false;
};

}  // namespace devtools

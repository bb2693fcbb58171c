// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <iosfwd>

// The log of the contract, for a game server that is built on it. The game itself logs through foundation/util/log.h.
namespace match::Output {

enum class TagType { Match, PeerId };
using Tags = std::map<TagType, std::string>;
/// The tags hold until the last copy is dropped.
using TagScope = std::shared_ptr<void>;

class TagBuilder {
public:
    explicit TagBuilder(std::function<TagScope(const Tags&)> pushTags) : pushTags_(std::move(pushTags)) {}
    TagBuilder& WithTag(TagType key, std::string value);
    TagScope ApplyTag() const { return pushTags_(tags_); }

private:
    std::function<TagScope(const Tags&)> pushTags_;
    Tags tags_;
};

/// {0} and {1} in a message take the arguments. A message without arguments is written as it stands.
class Logger {
public:
    using Arguments = std::vector<std::string>;
    enum class Level { Debug, Information, Warning, Error, Fatal };
    virtual ~Logger() = default;

    void LogDebug(const std::string& message, const Arguments& values = {}) { Log(Level::Debug, message, values); }
    void LogInformation(const std::string& message, const Arguments& values = {}) {
        Log(Level::Information, message, values);
    }
    void LogWarning(const std::string& message, const Arguments& values = {}) { Log(Level::Warning, message, values); }
    void LogError(const std::string& message, const Arguments& values = {}) { Log(Level::Error, message, values); }
    void LogError(const std::exception& error, const std::string& message, const Arguments& values = {}) {
        Log(Level::Error, message, values, &error);
    }
    void LogError(const std::exception& error) { LogError(error, error.what()); }
    void LogFatal(const std::string& message, const Arguments& values = {}) { Log(Level::Fatal, message, values); }
    void LogFatal(const std::exception& error, const std::string& message, const Arguments& values = {}) {
        Log(Level::Fatal, message, values, &error);
    }
    virtual void OnShutDown(std::exception_ptr) {}
    TagBuilder WithTag(TagType key, std::string value);

protected:
    virtual void Write(Level level, const std::string& line, const std::exception* error) = 0;
    virtual TagScope PushTags(const Tags&) { return nullptr; }

private:
    void Log(Level level, const std::string& message, const Arguments& values, const std::exception* error = nullptr);
};

/// Writes coloured lines. Errors always; the rest only while the environment has LOG_LEVEL=DEBUG.
class ConsoleLogger final : public Logger {
public:
    ConsoleLogger();
    explicit ConsoleLogger(std::ostream& out) : out_(out) {}

private:
    void Write(Level level, const std::string& line, const std::exception* error) override;

    std::ostream& out_;
};

struct LoggerServiceAlreadyExistsException : std::logic_error {
    LoggerServiceAlreadyExistsException() : logic_error("a logger is installed already") {}
};

/// Installs the process's logger for as long as it lives.
class LoggerService {
public:
    explicit LoggerService(Logger& logger);
    LoggerService(const LoggerService&) = delete;
    ~LoggerService() { installed_ = nullptr; }
    /// A ConsoleLogger while none is installed.
    static Logger& Instance();

private:
    static inline Logger* installed_ = nullptr;
};

}  // namespace match::Output

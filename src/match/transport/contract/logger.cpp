/*
 * Builds log lines from a message and its values, writes them to the console and gives the program
 * one shared logger. Log fills in the placeholders and hands the line to Write, which decides
 * whether and how it appears.
 */
#include "match/transport/contract/logger.h"

#include <iostream>

#include "engine/kernel/placeholders.h"

namespace match::Output {

TagBuilder& TagBuilder::WithTag(TagType key, std::string value) {
    // A second value for the same key replaces the first.
    tags_[key] = std::move(value);
    return *this;
}

TagBuilder Logger::WithTag(TagType key, std::string value) {
    // The lambda keeps a pointer to this logger, so the logger must live as long as the builder
    // may call it.
    return TagBuilder([this](const Tags& tags) { return PushTags(tags); }).WithTag(key, std::move(value));
}

void Logger::Log(Level level, const std::string& message, const Arguments& values, const std::exception* error) {
    // The text is filled in before Write looks at the level, so lines that are then dropped cost
    // this work too.
    Write(level, engine::Filled(message, values), error);
}

ConsoleLogger::ConsoleLogger() : out_(std::cout) {}

void ConsoleLogger::Write(Level level, const std::string& line, const std::exception* error) {
    // By level: gray, cyan, yellow, red, magenta.
    static constexpr const char* kHeads[] = {"\33[90m[DEBUG] ", "\33[36m[INFO] ", "\33[33m[WARN] ", "\33[31m[ERROR] ",
                                             "\33[35m[FATAL] "};
    // Read anew for each line. Below Error, only the exact value DEBUG lets a line through; the
    // null check comes first because a string_view must not be made from null.
    const char* chosen = std::getenv("LOG_LEVEL");
    if (level < Level::Error && !(chosen && std::string_view(chosen) == "DEBUG")) return;
    // The level is the index, so the heads must keep the order of the Level values.
    out_ << kHeads[int(level)] << line;
    // Dereferencing gives typeid the object's actual class, not just std::exception.
    if (error) out_ << '\n' << engine::TypeName(typeid(*error)) << ": " << error->what();
    out_ << "\33[0m" << std::endl;
}

LoggerService::LoggerService(Logger& logger) {
    // Only one logger can be installed: a second throws and leaves the first in place. Just its
    // address is kept, so it must outlive its use through Instance.
    if (installed_) throw LoggerServiceAlreadyExistsException();
    installed_ = &logger;
}

Logger& LoggerService::Instance() {
    // Made on the first call and used while none is installed, so callers can log before the
    // setup.
    static ConsoleLogger console;
    return installed_ ? *installed_ : console;
}

}  // namespace match::Output

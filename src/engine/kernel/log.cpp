/*
 * Turns uncaught errors into lines for a replaceable sink. `LogException` rethrows the error to
 * tell its type, so the pointer must not be null: the default works only inside a catch block.
 */
#include "engine/kernel/log.h"

#include <cstdio>

#include "engine/kernel/task.h"

namespace engine {

std::function<void(const std::string&)> errorLog = [](const std::string& line) {
    std::fprintf(stderr, "%s\n", line.c_str());
};

void LogException(const char* where, std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
    } catch (const std::exception& e) {
        errorLog(std::string(where) + ": " + e.what());
    } catch (...) {
        errorLog(std::string(where) + ": unknown error");
    }
}

}  // namespace engine

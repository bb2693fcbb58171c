#include "engine/kernel/log.h"

#include <cstdio>

#include "engine/kernel/task.h"

namespace engine {

std::function<void(const std::string&)> error_log = [](const std::string& line) {
    std::fprintf(stderr, "%s\n", line.c_str());
};

void LogException(const char* where, std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
    } catch (const std::exception& e) {
        error_log(std::string(where) + ": " + e.what());
    } catch (...) {
        error_log(std::string(where) + ": unknown error");
    }
}

}  // namespace engine

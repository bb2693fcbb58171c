#pragma once
#include <string>

namespace practice {

/// An injected fault: an error status, a delay, a garbage body or a dropped connection.
struct Fault {
    int status = 0;            // refuses: {"code", "detail"}
    std::string code, detail;  // for "token_not_valid" the detail names the token: "access" or "refresh"
    double late = 0;           // seconds; the handler still runs
    std::string answer;        // the body of a 200 response; the handler does not run
    bool garbage = false, drop = false;
    int times = -1;  // -1: until it is removed

    /// As on the command line: "503 maintenance_mode", "401 token_not_valid access", "late 5", "garbage", "drop", and
    /// "x2" behind any of them for two times; or "answer" and a body to the end of the text. Throws on anything else.
    static Fault Parse(const std::string& text);
};

}  // namespace practice

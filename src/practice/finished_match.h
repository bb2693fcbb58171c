#pragma once
#include <cstdint>
#include <string>

namespace practice {

/// What one person got out of a match that they played to its end.
struct FinishedMatch {
    std::int64_t player = 0;
    std::string type;  // the name of its match type
    bool won = false;
    bool asVavuz = false;
    int cups = 0;  // negative after a loss
    int coins = 0;
    int stars = 0;
    int seasonPassToken = 0;
};

}  // namespace practice

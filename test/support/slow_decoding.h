#pragma once
#include "engine/kernel/decode_budget.h"

namespace test {

/// While this lives, decoding takes a tenth of a second from one look at the clock to the next.
class SlowDecoding {
public:
    SlowDecoding() {
        engine::threadClock = [] {
            thread_local int looks = 0;
            return 0.1 * ++looks;
        };
    }
    ~SlowDecoding() { engine::threadClock = clock_; }
    SlowDecoding(const SlowDecoding&) = delete;

private:
    double (*const clock_)() = engine::threadClock;
};

}  // namespace test

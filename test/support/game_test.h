#pragma once
#include <gtest/gtest.h>

#include "engine/kernel/clock.h"
#include "engine/kernel/log.h"
#include "engine/kernel/world.h"

namespace test {

/// As the `seconds` of a wait: no game time passes. For what comes from real sockets or from a test's own threads.
inline constexpr double kHoldClock = 0;

/// The one wait: steps frames until `done` holds, and gives false when `seconds` of game time were not enough. The
/// clock stands while a request or other background work is out, so the machine's load can't change what happens.
bool RunUntil(const std::function<bool()>& done, double seconds, double frame = 1.0 / 60);
/// Lets game time pass in the same way.
void RunFor(double seconds, double frame = 1.0 / 60);

/// An empty world with a frame loop that the test steps: `loop.Run(15)` takes no time, and the calendar clock goes with
/// it. Whatever is logged as an error fails the test, unless it is taken out of `errors` with TakeErrors.
class GameTest : public testing::Test {
protected:
    GameTest();
    ~GameTest() override;
    engine::Node& Root() { return world.Root(); }
    template <class T> T& Add(const char* name = "node") { return Root().AddChild(name).template Add<T>(); }
    std::vector<std::string> TakeErrors() { return std::exchange(errors, {}); }
    bool RunUntil(const std::function<bool()>& done, double seconds) { return test::RunUntil(done, seconds); }
    bool RunUntil(const std::function<bool()>& done) { return RunUntil(done, patience); }

    double patience = 10;  // seconds of game time for a wait that names none
    std::vector<std::string> errors;
    std::int64_t epoch = 1'790'000'000'000;  // the calendar clock at the start, in milliseconds
    engine::Loop loop;
    engine::World world;

private:
    std::function<void(const std::string&)> oldLog_;
    std::function<std::int64_t()> oldClock_;
};

}  // namespace test

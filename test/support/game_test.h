#pragma once
#include <gtest/gtest.h>

#include "engine/kernel/clock.h"
#include "engine/kernel/log.h"
#include "engine/kernel/world.h"

namespace test {

/// An empty world with a frame loop that the test steps: `loop.Run(15)` takes no time, and the calendar clock goes with
/// it. Whatever is logged as an error fails the test, unless it is taken out of `errors` with TakeErrors.
class GameTest : public testing::Test {
protected:
    GameTest();
    ~GameTest() override;
    engine::Node& Root() { return world.Root(); }
    template <class T> T& Add(const char* name = "node") { return Root().AddChild(name).template Add<T>(); }
    std::vector<std::string> TakeErrors() { return std::exchange(errors, {}); }
    /// Steps frames until `done` holds; false when `seconds` of game time (and as much real time for threads) did not
    /// do.
    bool RunUntil(const std::function<bool()>& done, double seconds = 10);

    std::vector<std::string> errors;
    std::int64_t epoch = 1'790'000'000'000;  // the calendar clock at the start, in milliseconds
    engine::Loop loop;
    engine::World world;

private:
    std::function<void(const std::string&)> oldLog_;
    std::function<std::int64_t()> oldClock_;
};

}  // namespace test

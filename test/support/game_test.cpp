/*
 * Steps the frame loop for tests and sets up the surroundings of each one. RunUntil lets
 * background work finish before every frame, so results depend on game time and not on the
 * machine's speed; with the clock held it polls in real time instead. GameTest replaces the
 * headset, error log and calendar clock, and puts the last two back at its end.
 */
#include "test/support/game_test.h"

#include <chrono>
#include <thread>

#include "engine/app/app.h"
#include "engine/kernel/background_work.h"
#include "engine/view/canvas.h"
#include "engine/view/pointer.h"
#include "test/support/fake_headset.h"
#include "test/support/frame_meter.h"

namespace test {
namespace {

using namespace std::chrono_literals;

/// Real time after which another thread counts as hung.
constexpr auto kHungAfter = 120s;

engine::Own<FakeHeadset> headset;  // of the running test

bool RunWithClockHeld(const std::function<bool()>& done) {
    const auto limit = std::chrono::steady_clock::now() + kHungAfter;
    while (!done()) {
        if (std::chrono::steady_clock::now() > limit) return false;
        std::this_thread::sleep_for(200us);
        // A frame of zero length lets the loop do its work without moving the game's clock.
        engine::Loop::Get().Frame(0);
    }
    return true;
}

}  // namespace

bool RunUntil(const std::function<bool()>& done, double seconds, double frame) {
    if (seconds == kHoldClock) return RunWithClockHeld(done);
    engine::Loop& loop = engine::Loop::Get();
    // Half a frame of slack keeps rounding errors from adding a frame: a wait of 1 second at 1/60
    // takes 60 frames, not 61.
    const double end = loop.real.now + seconds - frame / 2;
    while (!done()) {
        if (loop.real.now >= end) return false;
        if (!engine::BackgroundWork::WaitForAll(kHungAfter.count())) throw std::runtime_error("background work hangs");
        if (FrameMeter::runFrame)
            FrameMeter::runFrame(frame);
        else
            loop.Frame(frame);
    }
    return true;
}

void RunFor(double seconds, double frame) {
    // Zero equals kHoldClock, and with a condition that never holds that would spin until the
    // real-time limit.
    if (seconds > 0) RunUntil([] { return false; }, seconds, frame);
}

GameTest::GameTest() : oldLog_(engine::errorLog), oldClock_(engine::unixClock) {
    engine::Screen::Resize(1080, 1920);
    headset = engine::Make<FakeHeadset>();
    engine::Headset::Use(headset.get());
    engine::errorLog = [this](const std::string& line) { errors.push_back(line); };
    engine::unixClock = [this] { return epoch + std::int64_t(loop.real.now * 1000); };
}

GameTest::~GameTest() {
    world.Clear();
    if (engine::App::paused.IsOn()) engine::App::paused.Raise(false);
    engine::Pointer::Reset();
    engine::Headset::Use(nullptr);
    // Or its results reach the next test.
    EXPECT_TRUE(engine::BackgroundWork::WaitForAll(kHungAfter.count())) << "background work hangs";
    // Gives finished background work a frame to hand over its results while the log still collects
    // errors for this test.
    loop.Frame();
    headset.reset();  // a voice service may record until here
    for (auto& error : errors)
        ADD_FAILURE() << "logged: " << error;
    engine::errorLog = oldLog_;
    engine::unixClock = oldClock_;
}

}  // namespace test

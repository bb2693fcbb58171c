#include "test/support/game_test.h"

#include "engine/view/canvas.h"

#include <chrono>
#include <thread>

namespace test {

GameTest::GameTest() : oldLog_(engine::error_log), oldClock_(engine::unix_clock) {
    engine::Screen::Resize(1080, 1920);
    engine::error_log = [this](const std::string& line) { errors.push_back(line); };
    engine::unix_clock = [this] { return epoch + std::int64_t(loop.real.now * 1000); };
}

GameTest::~GameTest() {
    world.Clear();
    loop.Frame();
    for (auto& error : errors)
        ADD_FAILURE() << "logged: " << error;
    engine::error_log = oldLog_;
    engine::unix_clock = oldClock_;
}

bool GameTest::RunUntil(const std::function<bool()>& done, double seconds) {
    auto start = std::chrono::steady_clock::now();
    double end = loop.real.now + seconds;
    while (!done()) {
        if (loop.real.now > end && std::chrono::steady_clock::now() - start > std::chrono::duration<double>(seconds))
            return false;
        if (loop.real.now <= end)
            loop.Frame();
        else
            loop.Frame(0);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

}  // namespace test

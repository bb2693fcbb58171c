#pragma once
#include <memory>

namespace engine {

/// Marks work on another thread for as long as this object or a copy of it lives. Keep it until the result is posted
/// to the main thread: tests hold their clock meanwhile, so that a slow machine can't change their course.
class BackgroundWork {
public:
    BackgroundWork();
    /// Blocks until no work is marked. False when `seconds` of real time were not enough.
    static bool WaitForAll(double seconds);

private:
    std::shared_ptr<void> mark_;
};

}  // namespace engine

#pragma once
#include "engine/kernel/task.h"

namespace engine {
class Component;
}

namespace assets {

/// When a picture that couldn't be loaded is loaded again: once the network is back or the game looks at what is
/// current, and after pauses that grow. A hidden picture waits until it is shown.
///
///     PictureRetry retry;
///     while (!sprite) {
///         co_await retry.Next(*this, whileFailed);
///         sprite = co_await Load(url);
///     }
class PictureRetry {
public:
    engine::Task<> Next(engine::Component& picture, engine::Lifetime& whileFailed);
    void Reset() { pause_ = kFirstPause; }

private:
    static constexpr double kFirstPause = 15, kLongestPause = 300;  // seconds; a picture may be gone for good
    double pause_ = kFirstPause;
};

}  // namespace assets

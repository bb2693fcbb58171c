#include "engine/kernel/background_work.h"

#include <condition_variable>
#include <mutex>

namespace engine {
namespace {

struct Counter {
    std::mutex lock;
    std::condition_variable changed;
    int marks = 0;

    void Add(int amount) {
        std::lock_guard guard(lock);
        marks += amount;
        changed.notify_all();
    }
    /// Never destroyed: worker threads may end after the statics.
    static Counter& Get() {
        static Counter* const counter = new Counter;
        return *counter;
    }
};

}  // namespace

BackgroundWork::BackgroundWork() : mark_(&Counter::Get(), [](Counter* counter) { counter->Add(-1); }) {
    Counter::Get().Add(1);
}

bool BackgroundWork::WaitForAll(double seconds) {
    Counter& counter = Counter::Get();
    std::unique_lock guard(counter.lock);
    return counter.changed.wait_for(guard, std::chrono::duration<double>(seconds), [&] { return counter.marks == 0; });
}

}  // namespace engine

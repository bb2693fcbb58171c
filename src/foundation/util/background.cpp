/*
 * Runs work on a single thread, one piece after another in the order of adding. Finish queues a
 * marker behind the work already waiting and waits for it, and Warn hands its line to the engine's
 * loop for logging.
 */
#include "foundation/util/background.h"

#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <thread>

#include "engine/kernel/background_work.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

class Worker {
public:
    void Add(std::function<void()> work) {
        {
            std::lock_guard lock(lock_);
            waiting_.push_back(std::move(work));
        }
        added_.notify_one();
    }

private:
    void Work(std::stop_token stop) {
        for (;;) {
            std::unique_lock lock(lock_);
            added_.wait(lock, stop, [this] { return !waiting_.empty(); });
            // A stop request also ends the wait, but work still in the queue is run first: the
            // thread leaves only when nothing is waiting.
            if (waiting_.empty()) return;
            auto work = std::move(waiting_.front());
            waiting_.pop_front();
            // Work runs unlocked, so that it can add more work without a deadlock.
            lock.unlock();
            work();
        }
    }

    std::mutex lock_;
    std::condition_variable_any added_;
    std::deque<std::function<void()>> waiting_;
    // Declared last, so that the thread starts after the other members exist and is joined before
    // they go.
    std::jthread thread_{[this](std::stop_token stop) { Work(stop); }};
};

}  // namespace

void Background::Add(std::function<void()> work) {
    static Worker worker;
    worker.Add([work = std::move(work), mark = engine::BackgroundWork()] { work(); });
}

bool Background::Finish(double seconds) {
    // Shared with the marker, which may run after Finish has timed out and returned.
    auto last = std::make_shared<std::promise<void>>();
    auto reached = last->get_future();
    Add([last] { last->set_value(); });
    return reached.wait_for(std::chrono::duration<double>(seconds)) == std::future_status::ready;
}

void Background::Warn(std::string line) {
    engine::Loop::Post([line = std::move(line)] { LogWarning(line); });
}

}  // namespace foundation

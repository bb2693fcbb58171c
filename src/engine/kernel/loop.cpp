/*
 * Drives the game frame by frame on one thread. Waking a waiter only queues it in `ready`;
 * `RunReady` resumes it, and `Frame` calls that after each stage, so that what one stage wakes has
 * run before the next. Other threads hand in work through `Post`.
 */
#include "engine/kernel/loop.h"

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/kernel/task.h"

namespace engine {
namespace {
Loop* current = nullptr;
std::atomic<std::thread::id> mainThread;
std::mutex postedLock;
std::vector<std::function<void()>> posted;
}  // namespace

Loop::Loop() {
    current = this;
    mainThread = std::this_thread::get_id();
}

Loop::~Loop() {
    // `current` is still set here, so code that runs during the cleanup can use Get().
    Retire();
    FreeBuried();
    current = nullptr;
}

Loop& Loop::Get() { return *current; }
bool Loop::OnMainThread() { return std::this_thread::get_id() == mainThread; }

void Loop::Post(std::function<void()> function) {
    std::lock_guard lock(postedLock);
    posted.push_back(std::move(function));
}

void Loop::Frame(double seconds, double onTheClock) {
    real.now += onTheClock;
    // A time_scale of 0 halts the game's clock while the real one runs on.
    game.now += seconds * time_scale;
    std::vector<std::function<void()>> calls;
    {
        // The calls run outside the lock, so one may itself call `Post`; that call waits for the
        // next frame.
        std::lock_guard lock(postedLock);
        calls.swap(posted);
    }
    for (auto& call : calls)
        Guarded("posted call", call);
    RunReady();
    update.Raise(seconds * time_scale);
    RunReady();
    WakeAll(nextFrame);
    game.WakeDue();
    real.WakeDue();
    RunReady();
    lateUpdate.Raise(seconds * time_scale);
    RunReady();
    WakeAll(endOfFrame);
    RunReady();
    frameOver.Raise();
    FreeBuried();
}

void Loop::Run(double seconds, double frame) {
    // Half a frame less absorbs rounding: 1 second in steps of 0.1 ends after ten frames, even if
    // the sum is 0.9999.
    for (double end = real.now + seconds - frame / 2; real.now < end;)
        Frame(frame);
}

void Loop::WakeAll(std::vector<Waiter>& waiters) {
    for (auto& waiter : std::exchange(waiters, {}))
        waiter.Wake();
}

void Loop::RunReady() {
    // Repeats until nothing is left, as a resumed routine may wake others. Life is checked right
    // before each resume, since an earlier one may have ended it.
    while (!ready.empty())
        for (auto& waiter : std::exchange(ready, {}))
            if (waiter.life.Alive()) waiter.routine->Resume(waiter.turn);
}

void Timers::WakeDue() {
    while (!entries.empty() && Passed(entries.top().due)) {
        entries.top().waiter.Wake();
        entries.pop();
    }
}

void Waiter::Wake() const {
    // Tasks still pending at exit are cancelled after the loop is gone.
    if (current) current->ready.push_back(*this);
}

}  // namespace engine

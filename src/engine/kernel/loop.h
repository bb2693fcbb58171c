#pragma once
#include <queue>

#include "engine/kernel/callback.h"

namespace engine {

class Routine;

/// One suspension of one routine. It goes stale when the routine resumes or ends, so it may be in several lists.
struct Waiter {
    Routine* routine;
    LifeMark life;
    std::uint32_t turn;
    void Wake() const;
};

/// Tolerance for comparing times: summed frame lengths fall just short of the exact value.
constexpr double kTimeEpsilon = 1e-9;

/// A clock and the routines that wait for it.
struct Timers {
    struct Entry {
        double due;
        std::uint64_t order;
        Waiter waiter;
        bool operator<(const Entry& o) const { return due != o.due ? due > o.due : order > o.order; }
    };
    double now = 0;
    std::uint64_t count = 0;
    std::priority_queue<Entry> entries;
    void Add(double due, Waiter waiter) { entries.push({due, count++, waiter}); }
    bool Passed(double due) const { return due <= now + kTimeEpsilon; }
    void WakeDue();
};

/// The frame loop. One lives at a time; the thread that made it is the main thread. Tests step it by hand.
class Loop : public Object {
public:
    Loop();
    ~Loop() override;
    static Loop& Get();
    static bool OnMainThread();

    /// Runs one frame. After a long stall the game's `seconds` may be less than the real time that passed.
    void Frame(double seconds = 1.0 / 60) { Frame(seconds, seconds); }
    void Frame(double seconds, double onTheClock);
    /// Runs as many frames as fit into `seconds`.
    void Run(double seconds, double frame = 1.0 / 60);
    /// From any thread: runs `function` on the main thread at the start of the next frame.
    static void Post(std::function<void()> function);

    double time_scale = 1;
    Timers game, real;
    Event<double> update, lateUpdate;
    Event<> frameOver;
    std::vector<Waiter> nextFrame, endOfFrame;
    std::vector<Waiter> ready;

private:
    void RunReady();
    void WakeAll(std::vector<Waiter>& waiters);
};

}  // namespace engine

#pragma once
#include <ctime>
#include <functional>

namespace test {

/// Times frames of a test's game in milliseconds of processor time. The practice server, which runs in the same thread,
/// is left out.
class FrameMeter {
public:
    /// Runs one frame of the game's loop. Every wait of a test goes through here.
    static inline std::function<void(double seconds)> runFrame;

    /// The server does its work while this lives.
    class ServerAtWork {
    public:
        ServerAtWork() : start_(outermost_ ? Now() : 0), first_(std::exchange(outermost_, false)) {}
        ~ServerAtWork() {
            if (!first_) return;
            served_ += Now() - start_;
            outermost_ = true;
        }

    private:
        double start_;
        bool first_;
    };

    template <class F> static double Time(F&& run) {
        const double start = Now() - served_;
        run();
        return Now() - served_ - start;
    }

private:
    static double Now() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    }

    static inline double served_ = 0;
    static inline bool outermost_ = true;
};

}  // namespace test

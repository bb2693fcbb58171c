#pragma once
#include <chrono>
#include <cstdio>
#include <ctime>

namespace bench {

/// How long something takes, in milliseconds.
template <class F> double Time(F&& run) {
    const auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// The same without the time in which other programs had the processor.
template <class F> double ProcessorTime(F&& run) {
    auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    const double start = now();
    run();
    return now() - start;
}

/// Prints the median and the slowest tenth.
inline void Report(const char* name, std::vector<double> took) {
    std::sort(took.begin(), took.end());
    if (took.empty())
        std::printf("  %-44s never came\n", name);
    else
        std::printf("  %-44s %8.3f  (%.3f)\n", name, took[took.size() / 2], took[took.size() * 9 / 10]);
}

template <class F> void Measure(const char* name, F&& run, int times = 60) {
    std::vector<double> took;
    for (int i = 0; i < times; ++i)
        took.push_back(Time(run));
    Report(name, std::move(took));
}

}  // namespace bench

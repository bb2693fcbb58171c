#pragma once
#include <chrono>
#include <cstdio>

namespace bench {

/// Runs something many times and prints the median and the slowest tenth, in milliseconds.
template <class F> void Measure(const char* name, F&& run, int times = 60) {
    std::vector<double> took;
    for (int i = 0; i < times; ++i) {
        auto start = std::chrono::steady_clock::now();
        run();
        took.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::sort(took.begin(), took.end());
    std::printf("  %-44s %8.3f  (%.3f)\n", name, took[took.size() / 2], took[took.size() * 9 / 10]);
}

}  // namespace bench

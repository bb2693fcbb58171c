/*
 * Keeps one tally per thread that the outermost budget opens and clears and that nested budgets
 * share. Claims add to its bytes, the time allowed grows with them, and a failed claim sets a flag
 * that makes later checks fail until the outermost budget ends.
 */
#include "engine/kernel/decode_budget.h"

#include <ctime>

namespace engine {

double (*threadClock)() = [] {
    timespec used{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return double(used.tv_sec) + double(used.tv_nsec) / 1e9;
};

namespace {

struct Spent {
    bool isOpen = false;
    bool isExceeded = false;
    std::size_t bytes = 0;
    double startedAt = 0;
};
thread_local Spent spent;

bool IsTimeUp() {
    // With 16 MiB taken, 5 + 2 = 7 seconds are allowed.
    const double allowed = DecodeBudget::MaxSeconds + double(spent.bytes) / DecodeBudget::BytesPerSecond;
    return threadClock() - spent.startedAt > allowed;
}

}  // namespace

DecodeBudget::DecodeBudget() : isOutermost_(!spent.isOpen) {
    if (isOutermost_) spent = {.isOpen = true, .startedAt = threadClock()};
}

DecodeBudget::~DecodeBudget() {
    if (isOutermost_) spent = {};
}

bool DecodeBudget::IsExceeded() const { return !HasTime(); }

bool DecodeBudget::TryTake(std::size_t bytes) {
    constexpr std::size_t kTimedBytes = 1 << 20;  // asking for the time takes longer than to count
    if (!spent.isOpen) return true;
    const std::size_t before = spent.bytes;
    // A claim near the top of size_t would wrap the sum to a small number; cut to MaxBytes + 1 it
    // still breaks the limit.
    spent.bytes += std::min(bytes, MaxBytes + 1);
    if (spent.bytes > MaxBytes) spent.isExceeded = true;
    // True when the sum passes a whole MiB, as from 1,048,000 to 1,049,000 bytes.
    if (spent.bytes / kTimedBytes != before / kTimedBytes && IsTimeUp()) spent.isExceeded = true;
    return !spent.isExceeded;
}

void DecodeBudget::Take(std::size_t bytes) {
    if (!TryTake(bytes)) Exceed("it takes too much memory or time");
}

bool DecodeBudget::HasTime() { return !spent.isOpen || !(spent.isExceeded || IsTimeUp()); }

void DecodeBudget::CheckTime() {
    if (!HasTime()) Exceed("it takes too long");
}

void DecodeBudget::Exceed(const std::string& why) {
    spent.isExceeded = spent.isOpen;
    throw OverBudget(why);
}

}  // namespace engine

/*
 * Queues drawings as boxes of pixels, then runs them in bands of 16 rows, on several threads if
 * the estimated cost is high enough. Within a band the parts run in the order they were added, so
 * later drawings lie over earlier ones. Bands share no rows, but one drawing may run for several
 * rows at once and must allow that. Helpers keeps its threads waiting between rounds, and the
 * calling thread works along with them.
 */
#include "engine/draw/row_work.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace engine {
namespace {

/// Calls a function with each number below a count, on several threads.
class Helpers {
public:
    static Helpers& Get() {
        static Helpers helpers;
        return helpers;
    }

    void Share(int count, const std::function<void(int)>& work) {
        next_ = 0;
        {
            std::lock_guard guard(lock_);
            work_ = &work;
            count_ = count;
            ++round_;
        }
        begun_.notify_all();
        TakeAll(work, count);
        std::unique_lock guard(lock_);
        // The caller owns `work`, so this waits for the helpers that have begun, and clearing
        // work_ under the lock keeps a late one out.
        ended_.wait(guard, [this] { return helping_ == 0; });
        work_ = nullptr;
    }

private:
    static constexpr unsigned kMostThreads = 4;  // with the main thread

    Helpers() {
        // The caller counts as one thread, so at most three are started. If hardware_concurrency
        // gives 0, there are none and the caller does the work alone.
        for (unsigned i = 1; i < std::min(kMostThreads, std::thread::hardware_concurrency()); ++i)
            threads_.emplace_back([this](std::stop_token stop) { Help(stop); });
    }

    void Help(std::stop_token stop) {
        std::unique_lock guard(lock_);
        for (std::uint64_t helped = 0;;) {
            // `helped` keeps a thread from joining the same round twice. The wait gives false once
            // a stop is requested and there is no new round.
            if (!begun_.wait(guard, stop, [&] { return work_ && round_ != helped; })) return;
            helped = round_;
            ++helping_;
            const auto* work = work_;
            const int count = count_;
            guard.unlock();
            TakeAll(*work, count);
            guard.lock();
            if (--helping_ == 0) ended_.notify_one();
        }
    }

    void TakeAll(const std::function<void(int)>& work, int count) {
        for (int i = next_++; i < count; i = next_++)
            work(i);
    }

    std::mutex lock_;
    std::condition_variable_any begun_;
    std::condition_variable ended_;
    const std::function<void(int)>* work_ = nullptr;  // while there may be some left
    int count_ = 0, helping_ = 0;
    std::uint64_t round_ = 0;
    std::atomic<int> next_ = 0;
    std::vector<std::jthread> threads_;  // they end before the rest of this
};

}  // namespace

void RowWork::Add(const std::vector<PixelBox>& region, const PixelBox& box, int weight, DrawColumns draw) {
    const std::size_t before = parts_.size();
    for (auto& one : region)
        if (const PixelBox part = one & box; !part.Empty()) {
            // The index that `draw` gets below: it is stored once for its parts, and dropped if
            // the region misses the box.
            parts_.push_back({part, drawings_.size()});
            cost_ += part.Size() * weight;
        }
    if (parts_.size() > before) drawings_.push_back(std::move(draw));
}

void RowWork::DoAll() {
    constexpr int kBand = 16;
    constexpr std::int64_t kWorthSharing = 3000000;  // half a millisecond
    if (parts_.empty()) return;
    int begin = parts_.front().box.y0, end = parts_.front().box.y1;
    for (auto& part : parts_) {
        begin = std::min(begin, part.box.y0);
        end = std::max(end, part.box.y1);
    }
    // Rounded up: rows 5 to 39 are 35 rows and give 3 bands, from 5, 21 and 37, the last cut off
    // at `end`.
    const int bands = (end - begin + kBand - 1) / kBand;
    const auto doBand = [&](int band) { DoBand(begin + band * kBand, std::min(begin + (band + 1) * kBand, end)); };
    if (cost_ >= kWorthSharing)
        Helpers::Get().Share(bands, doBand);
    else
        for (int band = 0; band < bands; ++band)
            doBand(band);
    drawings_.clear();
    parts_.clear();
    cost_ = 0;
}

void RowWork::DoBand(int begin, int end) const {
    for (auto& [box, drawing] : parts_)
        for (int row = std::max(begin, box.y0); row < std::min(end, box.y1); ++row)
            drawings_[drawing](row, box.x0, box.x1);
}

}  // namespace engine

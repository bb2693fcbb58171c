#include "assets/download/download_queue.h"

namespace assets {
namespace {

/// A limit below 1 is none.
bool IsReached(int limit, int count) { return limit >= 1 && count >= limit; }

}  // namespace

engine::Task<Bytes> DownloadQueue::Enqueue(const std::string& key, DownloadPriority priority, Work work) {
    if (auto known = items_.find(key); known != items_.end()) {
        ItemRef item = known->second;
        MoveUp(item, priority);
        Pump();
        return item->completion.Result();
    }
    auto item = std::make_shared<Item>(key, std::move(work), priority);
    if (IsFailingFast()) {
        item->completion.Set(Bytes());
        return item->completion.Result();
    }
    items_[key] = item;
    lanes_[std::size_t(priority)].push_back(item);
    Pump();
    return item->completion.Result();
}

void DownloadQueue::Promote(const std::string& key, DownloadPriority priority) {
    if (auto known = items_.find(key); known != items_.end()) MoveUp(known->second, priority);
    Pump();
}

std::size_t DownloadQueue::Waiting() const {
    std::size_t count = 0;
    for (auto& lane : lanes_)
        count += lane.size();
    return count;
}

void DownloadQueue::MoveUp(const ItemRef& item, DownloadPriority priority) {
    if (item->isRunning || priority >= item->priority) return;
    std::erase(lanes_[std::size_t(item->priority)], item);
    item->priority = priority;
    lanes_[std::size_t(priority)].push_back(item);
}

DownloadQueue::ItemRef DownloadQueue::TakeNext() {
    if (IsReached(limits_.maxConcurrent, running_)) return nullptr;
    auto lane = std::ranges::find_if(lanes_, [](auto& l) { return !l.empty(); });
    if (lane == lanes_.end()) return nullptr;
    const bool background = lane != lanes_.begin();
    if (background && IsReached(limits_.maxBackground, runningBackground_)) return nullptr;
    ItemRef item = lane->front();
    lane->pop_front();
    item->isRunning = true;
    ++running_;
    runningBackground_ += background;
    return item;
}

void DownloadQueue::Pump() {
    // A download that starts or ends at once calls this again; the outer loop goes on then.
    if (std::exchange(pumping_, true)) return;
    while (auto item = TakeNext())
        Run(item).Forget();
    pumping_ = false;
}

engine::Task<> DownloadQueue::Run(ItemRef item) {
    Bytes bytes;
    std::exception_ptr error;
    bool unreachable = false;
    try {
        bytes = co_await item->work();
    } catch (const DownloadUnreachableException&) {
        error = std::current_exception();
        unreachable = true;
    } catch (...) {
        error = std::current_exception();
    }

    items_.erase(item->key);
    --running_;
    runningBackground_ -= item->priority != DownloadPriority::Visible;
    const bool recovered = bytes && std::exchange(tripped_, false);
    if (bytes) ResetFailFast();
    if (unreachable) CountUnreachable();
    Pump();
    if (error)
        item->completion.Fail(error);
    else
        item->completion.Set(bytes);
    if (recovered) Recovered.Raise();
}

void DownloadQueue::CountUnreachable() {
    if (limits_.failFastAfter < 1 || ++unreachableInARow_ < limits_.failFastAfter) return;
    failFastUntil_ = engine::Loop::Get().real.now + limits_.failFastFor;
    tripped_ = true;
    for (auto& lane : lanes_)
        for (auto& dropped : std::exchange(lane, {})) {
            items_.erase(dropped->key);
            dropped->completion.Set(Bytes());
        }
}

}  // namespace assets

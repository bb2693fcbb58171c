#pragma once
#include <deque>

#include "engine/kernel/task.h"

namespace assets {

/// A downloaded file; null when there is none.
using Bytes = std::shared_ptr<const std::string>;

/// A connection failure, as opposed to an error status from the server.
struct DownloadUnreachableException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What is downloaded first: what is on the screen, then the player's own things, then all that may be wanted later.
enum class DownloadPriority { Visible, Owned, Icon, Sticker, FullBody };

/// Downloads a few files at a time, the most urgent first. Requests for one key share one download. After some
/// connection failures in a row it fails fast: for a while every request completes at once without bytes.
class DownloadQueue final : public engine::Object {
public:
    struct Limits {
        int maxConcurrent = 4;    // below 1: no limit
        int maxBackground = 4;    // of these, for what isn't visible; below 1: all
        int failFastAfter = 0;    // failures in a row to reach the server; 0: never gives up
        double failFastFor = 15;  // seconds
    };
    explicit DownloadQueue(Limits limits) : limits_(limits) {}

    using Work = engine::Callback<engine::Task<Bytes>()>;
    engine::Task<Bytes> Enqueue(const std::string& key, DownloadPriority priority, Work work);
    /// Lets a waiting download overtake others.
    void Promote(const std::string& key, DownloadPriority priority);

    bool IsFailingFast() const { return engine::Loop::Get().real.now < failFastUntil_; }
    void ResetFailFast() {
        unreachableInARow_ = 0;
        failFastUntil_ = 0;
    }
    engine::Event<> Recovered;  // the server answers again

    int Running() const { return running_; }
    std::size_t Waiting() const;

private:
    static constexpr std::size_t PriorityCount = 5;
    struct Item {
        std::string key;
        Work work;
        DownloadPriority priority;
        bool isRunning = false;
        engine::Completion<Bytes> completion;
    };
    using ItemRef = std::shared_ptr<Item>;
    void MoveUp(const ItemRef& item, DownloadPriority priority);
    ItemRef TakeNext();
    void Pump();
    engine::Task<> Run(ItemRef item);
    void CountUnreachable();

    Limits limits_;
    std::array<std::deque<ItemRef>, PriorityCount> lanes_;  // the waiting items, by priority
    std::map<std::string, ItemRef> items_;                  // waiting or running
    int running_ = 0;
    int runningBackground_ = 0;
    int unreachableInARow_ = 0;
    double failFastUntil_ = 0;
    bool pumping_ = false;
    bool tripped_ = false;  // has failed fast, and no download has succeeded since
};

}  // namespace assets

#pragma once
#include <deque>

#include "engine/kernel/task.h"

namespace assets {

/// A downloaded file; null when there is none.
using Bytes = std::shared_ptr<const std::string>;

/// The server can't be reached at all, other than one that answers with an error.
struct DownloadUnreachableException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What is downloaded first: what the eye waits for, then the player's own things, then all that may be wanted later.
enum class DownloadPriority { Visible, Owned, Icon, Sticker, FullBody };

/// Downloads a few files at a time, the most urgent first. Who asks for a file that is on its way gets that one. After
/// some failures to reach the server nobody waits for it: for a while all requests come back empty at once.
class DownloadQueue final : public engine::Object {
public:
    struct Limits {
        int maxConcurrent = 4;
        int maxBackground = 4;    // of these, for what isn't visible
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
    struct Item {
        std::string key;
        Work work;
        DownloadPriority priority;
        bool runs = false;
        engine::Completion<Bytes> completion;
    };
    using ItemRef = std::shared_ptr<Item>;
    void MoveUp(const ItemRef& item, DownloadPriority priority);
    ItemRef TakeNext();
    void Pump();
    engine::Task<> Run(ItemRef item);
    void NoteUnreachable();

    Limits limits_;
    std::array<std::deque<ItemRef>, 5> lanes_;  // who waits, by priority
    std::map<std::string, ItemRef> items_;      // waiting or running
    int running_ = 0, runningBackground_ = 0, unreachableInARow_ = 0;
    double failFastUntil_ = 0;
    bool pumping_ = false, tripped_ = false;
};

}  // namespace assets

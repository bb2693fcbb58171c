#pragma once
#include "assets/download/download_queue.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The download queue that all cosmetics share, and the signal that the device is online again.
class CosmeticNetwork final : public engine::Object, public foundation::Service {
public:
    static constexpr double PollSeconds = 1;
    static constexpr DownloadQueue::Limits QueueLimits{
        .maxConcurrent = 4, .maxBackground = 2, .failFastAfter = 3, .failFastFor = 15};

    CosmeticNetwork() { WatchReachability().Forget(); }
    DownloadQueue& Queue() { return *queue_; }
    /// The device has no network, or the queue has given up on the server for now.
    bool IsOffline() const;
    engine::Event<> Returned;

private:
    engine::Task<> WatchReachability();
    engine::Own<DownloadQueue> queue_ = engine::Make<DownloadQueue>(QueueLimits);
};

}  // namespace assets

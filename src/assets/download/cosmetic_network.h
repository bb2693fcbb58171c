#pragma once
#include "assets/download/download_queue.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// The way to all that players wear and send: one queue for its downloads, and a word when the device is online again.
class CosmeticNetwork final : public engine::Object, public foundation::Service {
public:
    static constexpr double PollSeconds = 1;
    CosmeticNetwork() { Watch().Forget(); }
    DownloadQueue& Queue() { return *queue_; }
    engine::Event<> Returned;

private:
    engine::Task<> Watch();
    engine::Own<DownloadQueue> queue_ =
        engine::Make<DownloadQueue>(DownloadQueue::Limits{.maxConcurrent = 4, .maxBackground = 2, .failFastAfter = 3});
};

}  // namespace assets

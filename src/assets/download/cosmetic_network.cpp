#include "assets/download/cosmetic_network.h"

#include "engine/device/device.h"

namespace assets {
namespace {

bool IsReachable() { return engine::Device::Get().Reachability() != engine::Device::Reach::None; }

}  // namespace

bool CosmeticNetwork::IsOffline() const { return !IsReachable() || queue_->IsFailingFast(); }

engine::Task<> CosmeticNetwork::WatchReachability() {
    bool wasReachable = IsReachable();
    while (true) {
        co_await engine::RealSeconds(PollSeconds);
        const bool reachable = IsReachable();
        if (reachable && !wasReachable) Returned.Raise();
        wasReachable = reachable;
    }
}

}  // namespace assets

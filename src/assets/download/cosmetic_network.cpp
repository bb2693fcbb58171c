#include "assets/download/cosmetic_network.h"

#include "engine/device/device.h"
#include "foundation/application/look_again.h"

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
        if (reachable && !wasReachable) {
            Returned.Raise();
            foundation::LookAgainSignal::Get().Request();
        }
        wasReachable = reachable;
    }
}

}  // namespace assets

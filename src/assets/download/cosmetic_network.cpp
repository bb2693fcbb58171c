#include "assets/download/cosmetic_network.h"

#include "engine/device/device.h"

namespace assets {

engine::Task<> CosmeticNetwork::Watch() {
    auto online = [] { return engine::Device::Get().Reachability() != engine::Device::Reach::None; };
    for (bool before = online();;) {
        co_await engine::RealSeconds(PollSeconds);
        const bool now = online();
        if (now && !before) Returned.Raise();
        before = now;
    }
}

}  // namespace assets

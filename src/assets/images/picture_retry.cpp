/*
 * Delays the next load of a failed picture by polling a flag that events set and a timer that
 * grows from call to call.
 */
#include "assets/images/picture_retry.h"

#include "assets/download/cosmetic_network.h"
#include "engine/kernel/node.h"
#include "foundation/application/look_again.h"

using namespace engine;

namespace assets {
namespace {

Task<> WaitToRetry(Component& picture, Lifetime&, double longest) {
    constexpr double kPollSeconds = 0.5;
    const auto wait = Make<Object>();
    bool isDue = false;
    if (auto* network = foundation::ServiceLocator::TryFind<CosmeticNetwork>()) {
        network->Returned.Add(wait.get(), [&isDue] { isDue = true; });
        foundation::Listen<foundation::LookAgain>(wait.get(), [&isDue] { isDue = true; });
    }
    const auto pause = RealSeconds(longest);
    // A retry that falls due while the picture is disabled stays due, and ends the wait once it is
    // enabled.
    do
        co_await RealSeconds(kPollSeconds);
    while (!picture.Enabled() || !(isDue || pause.Done()));
}

}  // namespace

Task<> PictureRetry::Next(Component& picture, Lifetime& whileFailed) {
    // The exchange hands out the old pause and stores the next: 15, 30, 60, 120, 240, then 300
    // seconds until Reset.
    return WaitToRetry(picture, whileFailed, std::exchange(pause_, std::min(2 * pause_, kLongestPause)));
}

}  // namespace assets

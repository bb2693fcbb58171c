#pragma once
#include "match/transport/packet/packet.h"

namespace match {

/// How far the game server's clock is ahead of ours. Each turn that begins tells its time there; the message that took
/// least time to arrive is nearest to the truth, so the largest distance counts.
struct GameplayServerClock {
    static constexpr std::size_t SampleWindow = 10;
    static constexpr std::chrono::hours MaxPlausibleOffset{12};

    /// Looks at a message when it arrives. The start of a game begins anew.
    static void ObserveLiveResponse(const Message& message);
    static void Observe(DateTime serverSendTime, DateTime clientNow);
    static void Reset();
    static foundation::TimeSpan Correction();
};

/// The match's clock, by which turns and nights are counted.
struct GameplayUtility {
    static DateTime GetDateTimeUtc();
};

}  // namespace match

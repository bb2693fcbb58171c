#pragma once
#include "match/transport/packet/packet.h"

namespace match {

/// The offset of the game server's clock from ours. Each turn's start time is a sample; the message with the least
/// latency gives the largest offset, so the maximum is used.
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

/*
 * Estimates from recent turn messages how far the game server's clock is ahead of the device's,
 * and adds that to the device's time to get the match's clock.
 */
#include "match/core/link/server_clock.h"

#include <deque>

#include "foundation/services/state_service.h"
#include "foundation/util/utility.h"
#include "match/transport/contract/flow.h"

namespace match {
namespace {

struct Clock final : foundation::StateService<Clock> {
    std::deque<foundation::TimeSpan> samples;
};

}  // namespace

void GameplayServerClock::ObserveLiveResponse(const Message& message) {
    // The offsets of the last game are dropped, and the start message itself gives no sample.
    if (message.Body<StartGameSuccessResponseModel>() || message.Body<GameMasterModeStartGameSuccessResponseModel>())
        return Reset();
    if (message.kind.envelope != Envelope::General) return;
    if (auto* turn = message.Turn()) Observe(turn->TurnStartTime, foundation::Utility::GetDateTimeUtc());
}

void GameplayServerClock::Observe(DateTime serverSendTime, DateTime clientNow) {
    // Latency makes it smaller: a server 5 s ahead gives 4.8 after 0.2 s on the way, but 4 after 1
    // s.
    const auto offset = serverSendTime - clientNow;
    if (serverSendTime == DateTime() || offset > MaxPlausibleOffset || offset < -MaxPlausibleOffset) return;
    Clock::Get().samples.push_back(offset);
    // When the largest sample drops out, the corrected time can step back.
    if (Clock::Get().samples.size() > SampleWindow) Clock::Get().samples.pop_front();
}

void GameplayServerClock::Reset() { Clock::Get().samples.clear(); }
foundation::TimeSpan GameplayServerClock::Correction() {
    // Without samples the device's time is used as it is.
    return Clock::Get().samples.empty() ? foundation::TimeSpan() : *std::ranges::max_element(Clock::Get().samples);
}

DateTime GameplayUtility::GetDateTimeUtc() {
    return foundation::Utility::GetDateTimeUtc() + GameplayServerClock::Correction();
}

}  // namespace match

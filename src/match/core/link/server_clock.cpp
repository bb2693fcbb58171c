#include "match/core/link/server_clock.h"

#include <deque>

#include "foundation/services/state_service.h"
#include "foundation/util/utility.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/votes.h"

namespace match {
namespace {

struct Clock final : foundation::StateService<Clock> {
    std::deque<foundation::TimeSpan> samples;
};

const PlayerTurnDto* Turn(const auto* turn) {
    if constexpr (requires { turn->PlayerTurnDto; })
        return &turn->PlayerTurnDto;
    else
        return &turn->TurnDto;
}
template <class... T> const PlayerTurnDto* FirstTurn(const Message& message) {
    const PlayerTurnDto* found = nullptr;
    auto check = [&](const auto* body) {
        if (body) found = Turn(body);
    };
    (check(message.Body<T>()), ...);
    return found;
}

}  // namespace

void GameplayServerClock::ObserveLiveResponse(const Message& message) {
    if (message.Body<StartGameSuccessResponseModel>() || message.Body<GameMasterModeStartGameSuccessResponseModel>())
        return Reset();
    if (message.kind.envelope != Envelope::General) return;
    if (auto* turn = FirstTurn<DayPlayerSpeakingResponse, BlindDayPlayerSpeakingResponse, DefenseSpeakingTurnResponse,
                               NormalEliminationVotePlayerTurnResponse, DefenseVotePlayerTurnResponse,
                               SpecialChallengeSpeakingResponse, GameMasterChallengeSpeakingResponse>(message))
        Observe(turn->TurnStartTime, foundation::Utility::GetDateTimeUtc());
}

void GameplayServerClock::Observe(DateTime serverSendTime, DateTime clientNow) {
    const auto offset = serverSendTime - clientNow;
    if (serverSendTime == DateTime() || offset > MaxPlausibleOffset || offset < -MaxPlausibleOffset) return;
    Clock::Get().samples.push_back(offset);
    if (Clock::Get().samples.size() > SampleWindow) Clock::Get().samples.pop_front();
}

void GameplayServerClock::Reset() { Clock::Get().samples.clear(); }
foundation::TimeSpan GameplayServerClock::Correction() {
    return Clock::Get().samples.empty() ? foundation::TimeSpan() : *std::ranges::max_element(Clock::Get().samples);
}

DateTime GameplayUtility::GetDateTimeUtc() {
    return foundation::Utility::GetDateTimeUtc() + GameplayServerClock::Correction();
}

}  // namespace match

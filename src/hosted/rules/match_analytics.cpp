#include "hosted/rules/match_analytics.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/rules/game_model.h"

namespace hosted {

using foundation::Data;
using foundation::SetData;

namespace {

bool IsCounted(const GameModel& model) {
    return model.isLocalPlayer && foundation::ServiceLocator::TryFind<foundation::DataManager>();
}

/// Adds this match and returns its number. The day is that of the player's wall clock.
int CountMatchOfDay() {
    constexpr int kSecondsPerDay = 24 * 3600;
    const int now = int(foundation::Utility::GetLocalCurrentUnixTime());
    const bool isSameDay = Data<foundation::LastGameTime>() / kSecondsPerDay == now / kSecondsPerDay;
    const int count = (isSameDay ? std::max(0, Data<foundation::MatchCounter>()) : 0) + 1;
    SetData<foundation::LastGameTime>(now);
    SetData<foundation::MatchCounter>(count);
    return count;
}

std::string MatchDurationLabel(int seconds) {
    constexpr int kStepMinutes = 10, kLongestMinutes = 60;
    const int from = seconds / 60 / kStepMinutes * kStepMinutes;
    if (from < kStepMinutes) return "Under10Minutes";
    if (from >= kLongestMinutes) return "MoreThan60Minutes";
    return fmt::format("Between{}And{}Minutes", from, from + kStepMinutes);
}

}  // namespace

void MatchAnalytics::OnSetUp(GameModel& model) {
    if (!IsCounted(model) || model.joinedInProgress) return;
    SetData<foundation::StartMatchTick>(int(foundation::Utility::GetCurrentUnixTime()));
    if (model.gamePlayStrategy->AmIHost()) model.Raise(analytics::MatchStart());
    const int count = CountMatchOfDay();
    if (count == 1) model.Raise(analytics::FirstMatchOfDay());
    if (count == 2) model.Raise(analytics::SecondMatchOfDay());
    if (count == 3) model.Raise(analytics::ThirdMatchOfDay());
}

void MatchAnalytics::OnFinished(GameModel& model) {
    if (!IsCounted(model) || !model.gamePlayStrategy->AmIHost()) return;
    SetData<foundation::EndMatchTick>(int(foundation::Utility::GetCurrentUnixTime()));
    const int seconds = Data<foundation::EndMatchTick>() - Data<foundation::StartMatchTick>();
    model.Raise(analytics::MatchFinished());
    model.Raise(analytics::MatchFinishedWithSpentTime(MatchDurationLabel(seconds)));
}

void MatchAnalytics::OnCanceledInSearch() {
    const int count = std::max(0, Data<foundation::CanceledMatchByNakamaCounter>()) + 1;
    SetData<foundation::CanceledMatchByNakamaCounter>(count);
    const std::string times = count < 3 ? std::to_string(count) : "3OrMore";
    foundation::Raise(analytics::MatchmakingCanceledByNakama());
    foundation::Raise(analytics::MatchmakingCanceledByNakamaInSession(times + "TimeInSession"));
}

void MatchAnalytics::OnCanceledAtTable(bool amIHost) {
    foundation::Raise(analytics::MatchmakingCanceledAfterStart());
    if (amIHost) foundation::Raise(analytics::MatchCanceled());
}

}  // namespace hosted

#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "seasons/pass/views/season_pass_indicator.h"

namespace seasons {

/// Brings the season to the home page each time that it starts: reloads a season that is missing or over, hangs the
/// indicator on the board, keeps its count, and offers the introduction.
class SeasonPassCurrencyMetaPresenter final : public engine::Object, public foundation::Service {
public:
    SeasonPassCurrencyMetaPresenter();
    void UpdateUnlockedRewardCount();

private:
    engine::Task<> OnHomeStarted();
    engine::Task<> RefetchSeasonPass();
    engine::Task<> ShowIndicator();
    void SetupIndicator(engine::Node& node);
    void PlayGain();

    struct State {
        bool hasStartedHome = false;
        SeasonPassIndicatorUIDto indicator;
        int waitingGain = 0;  // score that has not flown into the indicator yet
        int playedGain = 0;
        double flightBegins = 0;  // game seconds
    };
    foundation::PerAccount<State> state_;
    engine::Lifetime visit_{this};  // until the home page starts again
};

struct SeasonPassPostMatchRefresher {
    /// Reloads the player's status, for the score of the match that is being left.
    static void Refresh();
};

}  // namespace seasons

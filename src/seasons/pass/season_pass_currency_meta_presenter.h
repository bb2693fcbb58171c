#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/keep_current.h"
#include "seasons/pass/views/season_pass_indicator.h"

namespace seasons {

struct UpdateSeasonPassIndicatorEvent : foundation::GameEvent {
    explicit UpdateSeasonPassIndicatorEvent(int amount) : NewProgressAmount(amount) {}
    int NewProgressAmount;
};

/// Keeps a gain of the score until the indicator is there to show it.
class SeasonPassCurrencyMetaUpdater final : public engine::Object, public foundation::Service {
public:
    SeasonPassCurrencyMetaUpdater();
    void PlayWaitingGain();

private:
    foundation::PerAccount<int> newProgressAmount_;
};

/// Brings the season to the home page each time that it starts, and when the next one begins: reloads a season that is
/// missing or over, hangs the indicator on the board, keeps its count, and offers the introduction.
class SeasonPassCurrencyMetaPresenter final : public engine::Object, public foundation::Service {
public:
    SeasonPassCurrencyMetaPresenter();
    void UpdateUnlockedRewardCount();
    void Refresh() { question_.Ask(); }
    /// For a season that has ended while the game was open: loads the next. False, with a toast, when there is none.
    engine::Task<bool> LoadNextSeason();

private:
    void BeginVisit();
    engine::Task<> OnHomeStarted();
    engine::Task<bool> LoadNews();
    engine::Task<bool> LoadScore();
    engine::Task<> RefetchSeasonPass();
    engine::Task<> ShowIndicator();
    engine::Task<> ShowIndicatorOfNextSeason();
    engine::Task<> LoadPictures();
    engine::Task<> HangAgainAfter(engine::Task<> pictures);
    void HangOnBoard();
    void SetupIndicator(engine::Node& node);
    void PlayGain(const UpdateSeasonPassIndicatorEvent& gain);

    struct State {
        bool hasStartedHome = false;
        SeasonPassIndicatorUIDto indicator;
        int playedGain = 0;
        double flightBegins = 0;  // game seconds
    };
    foundation::PerAccount<State> state_;
    engine::Lifetime visit_{this};  // until the home page starts again
    std::optional<engine::Task<>> nextIndicator_;
    foundation::CurrentQuestion question_{{this, &SeasonPassCurrencyMetaPresenter::LoadNews}};
};

struct SeasonPassPostMatchRefresher {
    /// Reloads the player's status, for the score of the match that is being left.
    static void Refresh();
};

}  // namespace seasons

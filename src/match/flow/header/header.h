#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/texts/header_title_text_key.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/day_and_night.h"
#include "match/flow/header/header_views.h"
#include "match/transport/contract/flow.h"

/// The header of the match, for every phase of it:
///
///     Needs<HeaderTitleViewManager> title;
///     title->SetTitle(HeaderTitleTextKey::YouShotPlayer, {SeatNumber(target)});
///     Needs<HeaderTimerViewManager> timer;
///     timer->StartTimer(night.StartTime, night.EndTime);
namespace match {

class HeaderTitleViewManager final : public engine::Object {
public:
    void SetTitle(HeaderTitleTextKey key, const std::vector<std::string>& arguments = {}) {
        SetRawTitle(GetText(key, arguments));
    }
    void SetRawTitle(const std::string& title) { screen_->GetOrCreate<HeaderTitleView>().SetTitle(title); }
    void ResetTitle() { SetRawTitle(""); }

private:
    Needs<MatchScreen> screen_;
};

class HeaderTimerViewManager final : public engine::Object {
public:
    /// Counts a phase down. The times are the game server's.
    void StartTimer(DateTime startTime, DateTime endTime);
    void ResetTimer() { screen_->GetOrCreate<HeaderTimerView>().StopTimer(); }

private:
    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
};

/// How many are still in the game. It looks for itself.
class AlivePlayersView final : public VornView {
public:
    static const engine::TypeOf<AlivePlayersView> type;
    static constexpr auto place = &MatchScreen::header;
    void OnFrame(double) override;

private:
    engine::Ref<engine::Label> count;
    engine::Ref<GameModel> model_{MatchObjects::TryFind<GameModel>()};
    int shown_ = -1;
};

enum class HeaderDayIndicatorTextKey { Day, Night, BlindDay };

class HeaderDayIndicatorViewManager final : public engine::Object {
public:
    void PresentHeaderDayIndicator(HeaderDayIndicatorTextKey key, bool isNight,
                                   const std::vector<std::string>& arguments = {});
    /// "روز دوم"
    void PresentDay(int number) { PresentHeaderDayIndicator(HeaderDayIndicatorTextKey::Day, false, NumberOf(number)); }
    void PresentNight(int number) {
        PresentHeaderDayIndicator(HeaderDayIndicatorTextKey::Night, true, NumberOf(number));
    }

private:
    static std::vector<std::string> NumberOf(int day);  // as a number, and as people count
    Needs<MatchScreen> screen_;
};

/// On a blind day nobody is told which day it is.
class HeaderDayIndicatorPresenter final : public engine::Object {
public:
    void Present(const BlindDayAnnouncementResponse&);

private:
    Needs<DayAndNightView> board_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

}  // namespace match

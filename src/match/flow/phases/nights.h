#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/days/teammates.h"
#include "match/flow/header/header.h"
#include "match/seats/selectors/player_selectors.h"

namespace match {

/// The first night, in which nobody has to leave: the Vavuz meet.
class AnnounceIntroNightPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<IntroNightAnnouncementResponse>);
    void Present(const RejoinResponseModel<IntroNightAnnouncementResponse>&);

private:
    void ShowHeader();
    Needs<GameModel> model_;
    Needs<UIStateCleaner> cleaner_;
    Needs<DayAndNightView> board_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

/// Every later one, with its abilities. The day's widgets go, the Vavuz know each other by their hats, and the time runs.
class AnnounceStartNightPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<NightAnnouncementResponse> night);
    void Present(const RejoinResponseModel<NightAnnouncementResponse>& night);

private:
    bool IsOver(int night) const { return model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Night, night); }
    void Begin(const NightAnnouncementResponse& night);
    void Show(const NightAnnouncementResponse& night);
    Needs<GameModel> model_;
    Needs<DayAndNightView> board_;
    Needs<UIStateCleaner> cleaner_;
    Needs<VavuzHats> hats_;
    Needs<GameMasterPlayerSelectorViewManager> selector_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

}  // namespace match

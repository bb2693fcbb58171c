#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/days/teammates.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/live/voice/voice_controls.h"
#include "match/seats/selectors/player_selectors.h"

namespace match {

/// The first night, in which nobody has to leave: the Vavuz meet.
class AnnounceIntroNightPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<IntroNightAnnouncementResponse>&);
    void Present(const RejoinResponseModel<IntroNightAnnouncementResponse>&);

private:
    static constexpr int INTRO_NIGHT_INDICATOR = 0;
    void Begin();
    engine::Task<> GetDark();
    void Show();
    Needs<CurrentPhase> phase_;
    Needs<GameModel> model_;
    Needs<UIStateCleaner> cleaner_;
    Needs<DayAndNightView> board_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

/// Every later one, with its abilities. The day's widgets go, the Vavuz know each other by their hats, and the time
/// runs.
class AnnounceStartNightPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<NightAnnouncementResponse>& announcement);
    void Present(const RejoinResponseModel<NightAnnouncementResponse>& night);

private:
    void Begin(const NightAnnouncementResponse& night);
    void Show(const NightAnnouncementResponse& night);
    void ShowMicrophone();
    Needs<CurrentPhase> phase_;
    Needs<GameModel> model_;
    Needs<DayAndNightView> board_;
    Needs<UIStateCleaner> cleaner_;
    Needs<VavuzHats> hats_;
    Needs<VoiceControls> voices_;
    Needs<GameMasterPlayerSelectorViewManager> selector_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<HeaderDayIndicatorViewManager> indicator_;
};

}  // namespace match

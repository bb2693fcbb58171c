#include "match/core/assets/sounds.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/install_match.h"

namespace match {

FeatureInitializerRepository MatchFeatures() {
    return {
        .FeatureInitializers = {
            // What many others use
            Feature<GameModel>(),
            Feature<UIStateCleaner>(),
            Feature<SFXViewManager>(),
            Feature<HeaderTitleViewManager>(),
            Feature<HeaderTimerViewManager>(),
            Feature<HeaderDayIndicatorViewManager>(),
            Feature<PhaseAnnouncerViewManager>(),

            // Days and nights
            Feature<HeaderDayIndicatorPresenter, BlindDayAnnouncementResponse>(),

            // The end
            Feature<GameEndPresenter, GameEnded>(),
            Feature<CancelGamePresenter, CancelGameNotification>(),
            Feature<FailedResponsePresenter, FailedResponseModel>(),
        },
        .Afterwards = {},
    };
}

}  // namespace match

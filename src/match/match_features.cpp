#include "match/core/assets/sounds.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/days/day_announcement.h"
#include "match/flow/days/table_items.h"
#include "match/flow/days/teammates.h"
#include "match/flow/days/transitions.h"
#include "match/flow/header/header.h"
#include "match/flow/speaking/player_speak_presenter.h"
#include "match/install_match.h"
#include "match/seats/exit/player_exit_presenter.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/speaking/player_defend_speak_presenter.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/table/player_info_presenter.h"
#include "match/seats/widgets/player_timer.h"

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
            Feature<PlayerSelectorViewManager>(),
            Feature<GameMasterPlayerSelectorViewManager>(),
            Feature<PlayerTimerViewManager>(),
            Feature<PlayerEliminationViewManager>(),

            // Seats
            Feature<PlayerInfoPresenter, StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel>(),
            Feature<PlayerDefendSpeakPresenter, DefenseSpeakingTurnResponse>(),
            Feature<PlayerExitPresenter, PlayerDeathResponse>(),

            // Days and nights
            Feature<HeaderDayIndicatorPresenter, BlindDayAnnouncementResponse>(),
            Feature<DayAnnouncerPresenter, DayAnnouncementResponse>(),
            Feature<InsomniaAdvanceDayPresenter, InsomniaAdvanceDayResponse>(),
            Feature<RotationalCosmeticItemsPresenter, DayAnnouncementResponse, InsomniaAdvanceDayResponse>(),
            Feature<TeammatesIntroductionNightPresenter, IntroNightVisiblePlayersResponse>(),
            Feature<DayToNightTransitionPresenter, DayToNightTransitionResponse>(),
            Feature<NightToDayTransitionPresenter, NightToDayTransitionResponse>(),
            Feature<MidDaySleepAnnouncementPresenter, MidDayEliminationVoteAnnouncementResponse>(),
            Feature<PlayerSpeakPresenter, DayPlayerSpeakingResponse, BlindDayPlayerSpeakingResponse, SpecialChallengeSpeakingResponse,
                    GameMasterChallengeSpeakingResponse, PlayerChallengeAvailabilityResponse>(),

            // The end
            Feature<GameEndPresenter, GameEnded>(),
            Feature<CancelGamePresenter, CancelGameNotification>(),
            Feature<FailedResponsePresenter, FailedResponseModel>(),
        },
        .Afterwards = {},
    };
}

}  // namespace match

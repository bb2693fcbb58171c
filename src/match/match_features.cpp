#include "match/core/assets/sounds.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/days/day_announcement.h"
#include "match/flow/days/table_items.h"
#include "match/flow/days/table_middle.h"
#include "match/flow/days/teammates.h"
#include "match/flow/days/transitions.h"
#include "match/flow/dealing/role_distribution.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/connections.h"
#include "match/flow/phases/current_phase.h"
#include "match/flow/phases/eliminations.h"
#include "match/flow/phases/finish_game.h"
#include "match/flow/phases/night_report.h"
#include "match/flow/phases/nights.h"
#include "match/flow/speaking/player_speak_presenter.h"
#include "match/install.h"
#include "match/live/chat/match_chat_presenters.h"
#include "match/live/master/game_master_eliminations.h"
#include "match/live/master/game_master_mode_messages_presenter.h"
#include "match/live/master/game_master_speech_panel_presenter.h"
#include "match/live/master/rate_god_button_presenter.h"
#include "match/live/master/reveal_roles_for_game_master_presenter.h"
#include "match/live/spectator/spectator_presenters.h"
#include "match/live/sponsor/sponsorship_presenter.h"
#include "match/live/vip/reduv_od_vip_presenter.h"
#include "match/live/voice/voice_status_bar.h"
#include "match/roles/abilities/mayor.h"
#include "match/roles/abilities/night_abilities.h"
#include "match/roles/auction/special_challenge_presenter.h"
#include "match/roles/cards/card_abilities.h"
#include "match/roles/cards/card_announcements.h"
#include "match/roles/popups/toast.h"
#include "match/roles/prompts/seat_question.h"
#include "match/roles/ties/chaos.h"
#include "match/roles/ties/popup_lottery_of_death_view.h"
#include "match/roles/votes/elimination_vote_announcement_presenter.h"
#include "match/roles/votes/inquiry.h"
#include "match/roles/votes/undecided_vote.h"
#include "match/roles/votes/vote_results.h"
#include "match/roles/votes/voting_turn.h"
#include "match/seats/emotes/emote_menu.h"
#include "match/seats/emotes/emote_presenter.h"
#include "match/seats/exit/player_exit_presenter.h"
#include "match/seats/menu/seat_menu.h"
#include "match/seats/panel/bottom_action_panel_initializer.h"
#include "match/seats/reactions/challenges.h"
#include "match/seats/reactions/likes.h"
#include "match/seats/reactions/sticker_reaction.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/shop/in_game_shop_entry.h"
#include "match/seats/shop/in_game_shop_views.h"
#include "match/seats/shop/purchase_result_presenters.h"
#include "match/seats/speaking/player_defend_speak_presenter.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/table/player_info_presenter.h"
#include "match/seats/widgets/player_timer.h"

namespace match {

FeatureInitializerRepository MatchFeatures() {
    return {
        .FeatureInitializers =
            {
                // What many others use
                Feature<GameModel>(),
                Feature<UIStateCleaner>(),
                Feature<SFXViewManager, Phase>(),
                Feature<HeaderTitleViewManager>(),
                Feature<HeaderTimerViewManager>(),
                Feature<HeaderDayIndicatorViewManager>(),
                Feature<PlayerEliminationViewManager>(),
                Feature<PhaseAnnouncerViewManager>(),
                Feature<CurrentPhase, Phase>(),
                Feature<PlayerSingleSelectorViewManager>(),
                Feature<GameMasterPlayerSelectorViewManager>(),
                Feature<PlayerTimerViewManager>(),
                Feature<ToastViewManager>(),
                Feature<SeatQuestions>(),
                Feature<TableNotices>(),
                Feature<InquiryViewManager>(),
                Feature<VavuzHats>(),
                Feature<RoleDescriptionPresenter>(),
                Feature<VoiceChatVornFactory>(),
                Feature<VoiceControls, Phase>(),

                Feature<PhaseAnnouncerPresenter, GeneralResponseModel<StartGameSuccessResponseModel>,
                        GeneralResponseModel<GameMasterModeStartGameSuccessResponseModel>>(),

                // Seats
                Feature<PlayerInfoPresenter, StartGameSuccessResponseModel,
                        GameMasterModeStartGameSuccessResponseModel>(),
                Feature<PlayerDefendSpeakPresenter, DefenseSpeakingTurnResponse>(),
                Feature<PlayerExitPresenter, PlayerDeathResponse>(),
                Feature<AnnouncePlayerConnectionPresenter, LeftGameResponseModel, RejoinNotificationResponse>(),
                Feature<AnnounceEliminatedPlayersPresenter, EliminatedPlayerAnnouncementResponse,
                        NightEliminationResponse>(),

                // What players say without a voice
                Feature<ListenerButtons>(),
                Feature<OtherLikePresenter, PlayerLikeResponse>(),
                Feature<OtherDislikePresenter, PlayerDislikeResponse>(),
                Feature<PlayerStickerReactionPresenter, PlayerStickerResponse>(),
                Feature<PlayerChallengePresenter, ChallengeDemandResponse, ChallengeAcceptResponse>(),
                Feature<PlayerChallengeAcceptedPresenter, ChallengeAcceptResponse>(),
                Feature<PingingIndicatorPresenter, PlayerPingResponse>(),
                Feature<BottomActionPanelInitializer>(),

                // Days and nights
                Feature<RoleDistributionPresenter, RoleDistributionResponse>(),
                Feature<AnnounceIntroNightPresenter, IntroNightAnnouncementResponse>(),
                Feature<AnnounceStartNightPresenter, NightAnnouncementResponse>(),
                Feature<AnnounceNightEventsPresenter, NightActionResultResponse>(),
                Feature<HeaderDayIndicatorPresenter, BlindDayAnnouncementResponse>(),
                Feature<DayAnnouncerPresenter, DayAnnouncementResponse>(),
                Feature<InsomniaAdvanceDayPresenter, InsomniaAdvanceDayResponse>(),
                Feature<RotationalCosmeticItemsPresenter, DayAnnouncementResponse, InsomniaAdvanceDayResponse>(),
                Feature<TeammatesIntroductionNightPresenter, IntroNightVisiblePlayersResponse>(),
                Feature<DayToNightTransitionPresenter, DayToNightTransitionResponse>(),
                Feature<NightToDayTransitionPresenter, NightToDayTransitionResponse>(),
                Feature<MidDaySleepAnnouncementPresenter, MidDayEliminationVoteAnnouncementResponse>(),
                Feature<TableMiddlePresenter, Phase, LastMoveCardSelectionResultResponse, ChaosHandshakeSelectResponse,
                        MayorDirectlyEliminatedResponse, MayorCancelledVotingResponse,
                        MayorRefusedMakingDecisionResponse>(),
                Feature<PlayerSpeakPresenter, DayPlayerSpeakingResponse, BlindDayPlayerSpeakingResponse,
                        SpecialChallengeSpeakingResponse, GameMasterChallengeSpeakingResponse,
                        PlayerChallengeAvailabilityResponse, ChallengeAcceptResponse,
                        SpecialChallengeAuctionOpenedResponse, SpecialChallengeBidAcceptedResponse>(),
                Feature<SpecialChallengeInitializer>(),

                // What a seat offers
                Feature<InGameProfilePresenter>(),
                Feature<InGameReportPresenter>(),
                Feature<InGameShopEntry>(),
                Feature<SucceedPurchaseResultPresenter>(),
                Feature<FailedPurchaseResultPresenter>(),
                Feature<InGameShopVornScene>(),
                Feature<EmoteMenu, GeneralResponseModel<PlayerEmoteResponse>>(),
                Feature<EmotePresenter, PlayerEmoteResponse>(),
                Feature<SponsorshipPresenter>(),
                Feature<SeatMenu, Phase>(),

                // Votes
                Feature<AnnounceStartVotingPresenter, DefenseVotingAnnouncementResponse>(),
                Feature<EliminationVoteAnnouncementPresenter>(),
                Feature<ProsecutionHammerPresenter, VoteDefendantIndicatorResponse>(),
                Feature<VoteEliminationPresenter, MidDayEliminationVotingResponse>(),
                Feature<EliminationVotingResultPresenter, MidDayEliminationVoteResultResponse>(),
                Feature<UndecidedVotePresenter, Phase, MayorCancelledVotingResponse>(),
                Feature<VotingTurnViewManager>(),
                Feature<MyVoteOptionPresenter, VoteDemandResponse>(),
                Feature<VotingTurnPresenter, DefenseVotePlayerTurnResponse, VoteDemandResponse>(),
                Feature<NormalEliminationVotePresenter, NormalEliminationVotePlayerTurnResponse>(),
                Feature<SpectatorVotingTurnPresenter, SpectatorDefenseVotePlayerTurnResponse,
                        SpectatorNormalEliminationVotePlayerTurnResponse>(),
                Feature<MayorPresenter, MidDayMayorDecisionMakingPendingResponse,
                        MidDayMayorDecisionMakingDeniedResponse>(),
                Feature<MayorAbilityResultAnnouncementPresenter, MidDayMayorDecisionMakingAnnouncementResponse,
                        MayorDirectlyEliminatedResponse, MayorCancelledVotingResponse,
                        MayorRefusedMakingDecisionResponse>(),

                // Ties
                Feature<LotteryOfDeathPresenter, RandomExitAnnouncementResponse>(),
                Feature<ChaosSpeakingPresenter, ChaosStartedAnnouncementResponse>(),
                Feature<ChaosTargetSelectionPresenter, ChaosHandshakingResponse>(),
                Feature<ChaosHandshakingResultPresenter, ChaosHandshakeSelectResponse>(),
                Feature<ChaosResultPresenter, ChaosHandshakingResultResponse>(),

                // Last-move cards
                Feature<LastMoveCardPickerViewManager>(),
                Feature<LastMoveCardDistributorViewManager>(),
                Feature<LastMoveCardPresenter, LastMoveCardAnnouncement, LastMoveCardSelectionResultResponse,
                        NotUsedLastCardMoveResponse>(),
                Feature<RedCarpetAbilityPresenter, RedCarpetSelectAPlayerResponse>(),
                Feature<RedCarpetAnnouncementPresenter, RedCarpetAnnouncementResponse, RedCarpetSelectionResponse,
                        RemoveRedCarpetEffectResponse>(),
                Feature<GreenPathAbilityPresenter, GreenPathSelectAPlayerResponse>(),
                Feature<GreenPathAnnouncementPresenter, GreenPathAnnouncementResponse, GreenPathSelectionResult,
                        RemoveGreenPathEffectResponse>(),
                Feature<FinalShotAbilityPresenter, UsePendingFinalShotResponse>(),
                Feature<FinalShotAnnouncementPresenter, FinalShotAssignmentAnnouncementResponse,
                        RemoveFinalShotEffectResponse>(),
                Feature<VertigoAbilityPresenter, VertigoSelectAPlayerResponse>(),
                Feature<VertigoAnnouncementPresenter, VertigoAnnouncementResponse, VertigoSelectionResponse,
                        RemoveVertigoResponse, FinishGameResponse, SpectatorFinishGameResponse>(),
                Feature<BeautifulMindAbilityPresenter, BeautifulMindUseAbilityResponse>(),
                Feature<BeautifulMindAnnouncementPresenter, BeautifulMindAnnouncementResponse,
                        BeautifulMindResultResponse>(),
                Feature<InsomniaLastMoveCardPresenter>(),

                // Abilities at night
                Feature<VavuzShotAbilityViewManager>(),
                Feature<VavuzGuessRoleAbilityViewManager>(),
                Feature<GodFatherChooseAbilityPresenter, UseGodFatherAbilityResponse>(),
                Feature<NormalVavuzShotPresenter, UseNormalVavuzPendingShotResponse>(),
                Feature<DoctorLecterPresenter, UseDoctorLecterVavuzPendingHealResponse,
                        UseDoctorLecterPendingShotResponse>(),
                Feature<DoctorHealPresenter, UseHealAbilityResponse>(),
                Feature<DetectivePresenter, UseInspectionAbilityResponse, InspectionResultResponse>(),
                Feature<ProfessionalShotPresenter, UseProfessionalAbilityResponse>(),
                Feature<PsychologistAbilityPresenter, UsePsychiatristMuteAbilityResponse>(),
                Feature<DiehardPresenter, UseDieHardInquiryResponse>(),

                // A game master
                Feature<RevealRolesForGameMasterPresenter, GameMasterPlayerRoleBinding>(),
                Feature<GameMasterAbilityPanelViewFactory>(),
                Feature<GameMasterSpeechPanelViewFactory>(),
                Feature<GameMasterActionPermissionGrantedPresenter, GameMasterActionPermissionGrantedResponse,
                        FinishGameResponse>(),
                Feature<GameMasterActionsPermissionRevokePresenter, GameMasterActionsPermissionRevokeResponse>(),
                Feature<GameMasterReservedChallengeSpeakingPresenter, GameMasterReservedChallengeSpeakingResponse>(),
                Feature<GameMasterRevokedChallengeSpeakingPresenter, GameMasterRevokedChallengeSpeakingResponse>(),
                Feature<GameMasterSpeechPanelPresenter, GameMasterChallengeSpeakingResponse>(),
                Feature<GameMasterModeMessagesPresenter>(),
                Feature<GameMasterInstantEliminationPresenter, GameMasterInstantEliminationResponse>(),
                Feature<GameMasterNightEliminationPresenter, GameMasterNightEliminationResponse>(),
                Feature<RateGodButtonPresenter, GameMasterScoreAvailabilityResponse>(),

                // Spectators
                Feature<SpectatorStartGamePresenter, GeneralResponseModel<SpectatorStartGameResponse>>(),
                Feature<SpectatorPresenceResponsePresenter, SpectatorPresenceResponse>(),
                Feature<SpectatorLeavePresenter, GeneralResponseModel<SpectatorStartGameResponse>>(),
                Feature<SpectatorFinishGamePresenter, FinishGameResponse, SpectatorFinishGameResponse>(),
                Feature<SpectatorJoinFailurePresenter, GeneralResponseModel<CannotJoinAsSpectatorResponse>>(),
                Feature<ReduvOdVipPresenter, StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel,
                        MatchTaggedAsVipResponse, GeneralResponseModel<CannotTagMatchAsVipResponse>,
                        FinishGameResponse>(),
                Feature<ObserverCountPresenter, SpectatorPresenceResponse>(),

                // Voices, by what the others have written into the model
                Optional(Feature<VoiceChatInitializer>()),
                Optional(Feature<VoiceStatusBarInitializer>()),

                // The end
                Feature<MatchChatMessagePresenter, SendMessageResponse>(),
                Feature<MatchChatPanelPresenter, JoinedChatResponse, SendMessageResponse>(),
                Feature<FinishGamePresenter, FinishGameResponse, SpectatorFinishGameResponse>(),
                Feature<GameEndPresenter, FinishGameResponse, GameEnded>(),
                Feature<CancelGamePresenter, CancelGameNotification>(),
                Feature<FailedResponsePresenter, FailedResponseModel>(),
            },
    };
}

}  // namespace match

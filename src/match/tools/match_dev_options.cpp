// The console's options for the match's phases, votes and abilities. Newer features keep theirs beside themselves.
#include "engine/kernel/world.h"
#include "foundation/devtools/dev_options.h"
#include "match/core/assets/sounds.h"
#include "match/core/model/game_model.h"
#include "match/core/views/cancel_game_view.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/days/table_items.h"
#include "match/roles/popups/toast.h"
#include "match/roles/popups/toggle_dialogs.h"
#include "match/roles/votes/elimination_vote_announcement_presenter.h"
#include "match/seats/reactions/pings.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/tools/dev_tool.h"
#include "match/tools/feature_mocker.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/votes.h"

namespace match {
namespace {

using Options = devtools::DevelopmentOptionsDefinition;
using Text = std::string;
using Tool = DevTool;
using enum RoleType;

constexpr double kTurnSeconds = 10;
constexpr double kDecisionSeconds = 15;

// ---- The match as a whole

void FinishGame(Text side) {
    FinishGameResponse finish{.side = engine::IsBlank(side) ? WinnerSide::Vavuz : Tool::Named<WinnerSide>(side),
                              .playerRewards = {.coin = 20, .cups = 100, .seasonPassToken = 32}};
    const RoleType roles[] = {PsychiatristRoleType, CitizenRoleType,   DoctorLecterRoleType, GodFatherRoleType,
                              NormalVavuzRoleType,  DetectiveRoleType, DoctorRoleType,       MayorRoleType,
                              ProfessionalRoleType, DieHardRoleType};
    for (RoleType role : roles)
        finish.rolePlayers.push_back({.PlayerId = int(finish.rolePlayers.size()), .Role = role});
    Tool::Play(finish);
}

void ShowCancelGameView() {
    auto& view = Tool::Running<MatchScreen>().Create<CancelGameView>();
    view.SetButtonAction({&view, &CancelGameView::Hide});
    view.Show();
}

/// Covers the table for so long.
engine::Task<> ShowLoading(float seconds) {
    const engine::Ref<LoadingOverlayView> loading = &Tool::Running<MatchScreen>().GetOrCreate<LoadingOverlayView>();
    loading->SetTimerMessage(engine::Texts::Get("match.loading.preparing"), seconds);
    loading->ShowLoading();
    co_await engine::Seconds(seconds);
    if (loading) loading->HideLoading();
}

void Reconnect(Text ip, int port) { foundation::ServiceLocator::Find<GameServerConnectionService>().Connect(ip, port); }

// clang-format off
const Options kMatch{"Features.Match.MatchDevTools", {
    {"Match", "Open Without A Server", [] { engine::World::Get().Load(kMatchSandboxScene); }},
    {"Match", "Reconnect", Reconnect, {"ip", "port"}},
    {"Match", "AnnouncePlayerJoined", [](int id) { Tool::Play(RejoinNotificationResponse{.RejoinedPlayer = id}); }, {"playerId"}},
    {"Match", "Rejoin_AnnounceOnlinePlayer", [](Text ids) { Tool::Replay(RejoinNotificationResponse{.OnlinePlayers = Tool::Ids(ids)}); }, {"onlinePlayers"}},
    {"Match", "AnnouncePlayerDisconnected", [](int id) { Tool::Play(LeftGameResponseModel{.InactivePlayerId = id}); }, {"playerId"}},
    {"Match", "PlayerExit", Tool::PlayEmpty<PlayerDeathResponse>},
    {"Match", "CancelGame", [] { PresenterRegistry::InvokePresenters(CancelGameNotification{.CancelReason = "Test"}); }},
    {"Match", "Show Cancel Game View", ShowCancelGameView},
    {"Match", "Show Loading", ShowLoading, {"seconds"}},
    {"Match", "FinishGame", FinishGame, {"side"}},
    {"Match", "show toast", [](Text text, float seconds) { Tool::Running<ToastViewManager>().Show(text, seconds); }, {"text", "duration"}},
}};
// clang-format on

// ---- Days and nights

void RevealTeammates(int godFather, int doctorLecter, int normalVavuz) {
    Tool::Play(IntroNightVisiblePlayersResponse{.visiblePlayers = {{{}, godFather, GodFatherRoleType},
                                                                   {{}, doctorLecter, DoctorLecterRoleType},
                                                                   {{}, normalVavuz, NormalVavuzRoleType}}});
}

void AnnounceStartNight(int number, int seconds) {
    Tool::Play(
        NightAnnouncementResponse{.StartTime = Tool::In(0), .EndTime = Tool::In(seconds), .NightNumber = number});
}

void AnnounceNightEvents(Text deads, Text disconnects, int mutedPlayer, int dieHardInquiry, Text inquiryRole) {
    Tool::Play(NightActionResultResponse{
        .HasDieHardRequestedInquiry = dieHardInquiry != 0,
        .PsychiatristMutedPlayer = mutedPlayer,
        .LastInquiryData = {.RevealedRoles = {Tool::Role(inquiryRole)}, .LastInquiryDayNumber = 2},
        .PlayersEliminatedByInactivity = Tool::Ids(disconnects),
        .PlayersEliminatedByNightActions = Tool::Ids(deads)});
}

/// Only the pictures on the table, without the announcement.
template <class T> void ChangeTableItems(int day) {
    Tool::Running<RotationalCosmeticItemsPresenter>().Present(T{.Day = day});
}

void AnnouncePhase(PhaseAnnouncerAssetUniqueIdentifiers banner) {
    Tool::Running<PhaseAnnouncerViewManager>().PresentPhaseAnnouncerAsync(banner).Forget();
}

// clang-format off
const Options kPhases{"Features.Match.PhaseDevTools", {
    {"Match Phases", "AnnounceStartGamePhase", [] { AnnouncePhase(PhaseAnnouncerAssetUniqueIdentifiers::StartGame); }},
    {"Match Phases", "Show Banner", [](Text banner) { AnnouncePhase(Tool::Named<PhaseAnnouncerAssetUniqueIdentifiers>(banner)); }, {"banner"}},
    {"Match Phases", "DistributeRole", [](Text role) { Tool::Play(RoleDistributionResponse{.Role = Tool::Role(role)}); }, {"role"}},
    {"Match Phases", "SetHeaderBlindDayIndicator", Tool::PlayEmpty<BlindDayAnnouncementResponse>},
    {"Match Phases", "AnnounceIntroNight", Tool::PlayEmpty<IntroNightAnnouncementResponse>},
    {"Match Phases", "RevealTeammates", RevealTeammates, {"godFatherId", "doctorLecterId", "normalVavuzId"}},
    {"Match Phases", "DayToNightTransition", Tool::PlayEmpty<DayToNightTransitionResponse>},
    {"Match Phases", "NighToDayTransition", Tool::PlayEmpty<NightToDayTransitionResponse>},
    {"Match Phases", "AnnounceStartNight", AnnounceStartNight, {"nightNumber", "nightDuration"}},
    {"Match Phases", "AnnounceNightEvents", AnnounceNightEvents, {"deads", "disconnects", "mutedPlayer", "dieHardInquiry", "inquiryRole"}},
    {"Match Phases", "AnnounceStartDayAfterNight", [](int day) { Tool::Play(DayAnnouncementResponse{.Day = day}); }, {"dayNumber"}},
    {"Match Phases", "AnnounceStartDayAfterNightForCosmeticItems", ChangeTableItems<DayAnnouncementResponse>, {"dayNumber"}},
    {"Match Phases", "InsomniaAdvanceDay", [](int day) { Tool::Play(InsomniaAdvanceDayResponse{.Day = day}); }, {"dayNumber"}},
    {"Match Phases", "InsomniaAdvanceDayForCosmeticItems", ChangeTableItems<InsomniaAdvanceDayResponse>, {"dayNumber"}},
    {"Match Phases", "MidDaySleepAnnouncer", Tool::PlayEmpty<MidDayEliminationVoteAnnouncementResponse>},
    {"Match Phases", "AnnounceDayEliminatedPlayers", [](int id) { Tool::Play(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = id}); }, {"playersId"}},
    {"Match Phases", "AnnounceNightEliminatedPlayers", [](Text ids) { Tool::Play(NightEliminationResponse{.NewEliminatedPlayers = Tool::Ids(ids)}); }, {"playersIds"}},
}};
// clang-format on

// ---- Speeches and reactions

void SetSpecificDefendSpeaking(int playerId, int nextPlayer) {
    Tool::Play(DefenseSpeakingTurnResponse{.TurnDto = Tool::Turn(playerId, kTurnSeconds, nextPlayer)});
}

/// Plays a range of stickers, one after another, until it is stopped or the match's scene ends.
class PlayerStickerReactionTool final : public engine::Component {
public:
    static PlayerStickerReactionTool& Get() {
        return engine::World::Get().Root().FindOrAdd<PlayerStickerReactionTool>();
    }
    static void PlayerStickerReaction(int sender, Text sticker) {
        Tool::Play(PlayerStickerResponse{.PlayerId = sender, .StickerId = std::move(sticker)});
    }
    void AutoTestStickers(int sender, int first, int last, double interval) {
        StopAutoTest();
        autoTest_ = PlayAll(sender, first, last, interval);
    }
    void StopAutoTest() {
        if (autoTest_) autoTest_->Stop();
    }

private:
    engine::Task<> PlayAll(int sender, int first, int last, double interval) {
        for (int number = first; number <= last; ++number) {
            const Text sticker = "spine_" + std::to_string(number);
            foundation::LogInfo("[Sticker AutoTest] Playing Sticker: {}", sticker);
            PlayerStickerReaction(sender, sticker);
            co_await engine::Seconds(interval);
        }
    }

    std::optional<engine::Task<>> autoTest_;
};

void AutoTestStickers(int sender, int first, int last, float interval) {
    PlayerStickerReactionTool::Get().AutoTestStickers(sender, first, last, interval);
}

void IndicatePing(int sender, int receiver, Text type) {
    PingingIndicatorDevTool::TrySimulateServerPing(sender, receiver, Tool::Named<PingType>(type));
}

void HighlightPlayersToSelect() {
    auto& selector = Tool::Running<PlayerSelectorViewManager>();
    selector.SetSelectorIndicator(PlayerSelectorAssetIdentifier::Default);
    selector.HighlightPlayersInSelection({1, 2, 6}, SelectionHighlightMode::HideOthers);
}

// clang-format off
const Options kTalk{"Features.Match.ReactionDevTools", {
    {"Match Talk", "ShowMyChallengeButton", [](int id) { Tool::Play(DayPlayerSpeakingResponse{.PlayerTurnDto = Tool::Turn(id, kTurnSeconds)}); }, {"currentSpeaker"}},
    {"Match Talk", "SetDefendSpeaking", [](int id) { Tool::Play(DefenseSpeakingTurnResponse{.TurnDto = Tool::Turn(id, kTurnSeconds)}); }, {"playerId"}},
    {"Match Talk", "SetSpecificDefendSpeaking", SetSpecificDefendSpeaking, {"playerId", "nextPlayer"}},
    {"Match Talk", "ShowOtherLike", [](int id) { Tool::Play(PlayerLikeResponse{.PlayerId = id}); }, {"playerId"}},
    {"Match Talk", "ShowOtherDislike", [](int id) { Tool::Play(PlayerDislikeResponse{.PlayerId = id}); }, {"playerId"}},
    {"Match Talk", "PlayerStickerReaction", PlayerStickerReactionTool::PlayerStickerReaction, {"senderId", "stickerId"}},
    {"Match Talk", "AutoTestStickers", AutoTestStickers, {"senderId", "first", "last", "interval"}},
    {"Match Talk", "StopAutoTest", [] { PlayerStickerReactionTool::Get().StopAutoTest(); }},
    {"Match Talk", "IndicatePing", IndicatePing, {"senderLogicalID", "receiverLogicalID", "pingType"}},
    {"Match Talk", "HighlightPlayersToSelect", HighlightPlayersToSelect},
    {"Match Talk", "ResetSelection", [] { Tool::Running<PlayerSelectorViewManager>().ResetSelection(); }},
}};
// clang-format on

// ---- Votes

template <class T> T VoteTurn(int seat, double seconds) { return T{{.TurnDto = Tool::Turn(seat, seconds)}}; }
template <class T> void PlayVoteTurn(int seat, int seconds) { Tool::Play(VoteTurn<T>(seat, seconds)); }

void EliminationVoteAnnouncement(int seat) {
    Tool::Running<EliminationVoteAnnouncementPresenter>().Present(
        GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>{
            VoteTurn<NormalEliminationVotePlayerTurnResponse>(seat, kTurnSeconds)});
}

void ShowEliminationVotePopup(Text defendants) {
    Tool::Play(MidDayEliminationVotingResponse{.StartTime = Tool::In(0),
                                               .EndTime = Tool::In(kDecisionSeconds),
                                               .Defendants = Tool::Ids(defendants),
                                               .IsVoteAvailable = true});
}

void ElimminationVotingResult() {
    Tool::Play(MidDayEliminationVoteResultResponse{.PlayerVoteDtoCollection = {{{}, 1, 3}, {{}, 4, 8}}});
}

void MayorAbilityPopup(Text targets) {
    Tool::Play(MidDayMayorDecisionMakingPendingResponse{
        .StartTime = Tool::In(0), .EndTime = Tool::In(kDecisionSeconds), .AvailableTargets = Tool::Ids(targets)});
}

void MayorChoosingAbility() {
    Tool::Play(
        MidDayMayorDecisionMakingAnnouncementResponse{.StartTime = Tool::In(0), .EndTime = Tool::In(kDecisionSeconds)});
}

// clang-format off
const Options kVotes{"Features.Match.VoteDevTools", {
    {"Match Votes", "AnnounceStartVoting", Tool::PlayEmpty<DefenseVotingAnnouncementResponse>},
    {"Match Votes", "StartVotingForPlayer", [](int id) { PlayVoteTurn<DefenseVotePlayerTurnResponse>(id, kTurnSeconds); }, {"seatId"}},
    {"Match Votes", "VotingTurn_PlayerTimer", PlayVoteTurn<DefenseVotePlayerTurnResponse>, {"currentTurn", "duration"}},
    {"Match Votes", "VotingTurn_VoteToPlayer", [](int id) { Tool::Play(VoteDemandResponse{.LastVoterId = id}); }, {"voterId"}},
    {"Match Votes", "Prosecute Player", [](int id) { Tool::Play(VoteDefendantIndicatorResponse{.LastDefendantId = id}); }, {"logicalId"}},
    {"Match Votes", "NormalEliminationVote", PlayVoteTurn<NormalEliminationVotePlayerTurnResponse>, {"eliminatedPlayerId", "eliminationDuration"}},
    {"Match Votes", "EliminationVoteAnnouncement", EliminationVoteAnnouncement, {"playerLogicalId"}},
    {"Match Votes", "ShowEliminationVotePopup", ShowEliminationVotePopup, {"defendants"}},
    {"Match Votes", "ElimminationVotingResult", ElimminationVotingResult},
    {"Match Votes", "MayorAbilityPopup", MayorAbilityPopup, {"availableTargets"}},
    {"Match Votes", "MayorCanNotUseAbilityAnnouncement", Tool::PlayEmpty<MidDayMayorDecisionMakingDeniedResponse>},
    {"Match Votes", "MayorChoosingAbility", MayorChoosingAbility},
    {"Match Votes", "MayorCancelMatch", Tool::PlayEmpty<MayorCancelledVotingResponse>},
    {"Match Votes", "MayorDidNothind", Tool::PlayEmpty<MayorRefusedMakingDecisionResponse>},
    {"Match Votes", "MayorkickOut", [](int id) { Tool::Play(MayorDirectlyEliminatedResponse{.Target = id}); }, {"playerId"}},
}};
// clang-format on

// ---- Abilities. Each opens the night's window anew, so that its dialog doesn't time out at once.

void OpenNightWindow() {
    Tool::Running<GameModel>().NightStart = Tool::In(0);
    Tool::Running<GameModel>().NightEnd = Tool::In(kDecisionSeconds);
}

template <class T> void OfferAbility(Text targets) {
    OpenNightWindow();
    Tool::Play(T{{{}, Tool::Ids(targets)}});
}

void DiehardAbility() {
    OpenNightWindow();
    Tool::PlayEmpty<UseDieHardInquiryResponse>();
}

void ShowNumbers(Text numbers) {
    GameplayBoomberPopupBuilder{.Dialog = {.Popup = GameplayPopupIdentifier::BomberPasswordPopup},
                                .Passwords = Tool::Ids(numbers)}
        .Open();
}

void ShowGuns(int real, int fake) {
    GameplayGunnerPopupBuilder{.Dialog = {.Popup = GameplayPopupIdentifier::GunnerGunsPopup},
                               .Guns = {{GunType::Real, real, real > 0}, {GunType::Fake, fake, fake > 0}}}
        .Open();
}

void ShowDialog(Text identifier) {
    GameplayPopupBuilder{.Popup = Tool::Named<GameplayPopupIdentifier>(identifier)}.Open();
}

// clang-format off
const Options kAbilities{"Features.Match.AbilityDevTools", {
    {"Match Abilities", "GodFatherChooseAbility", OfferAbility<UseGodFatherAbilityResponse>, {"targets"}},
    {"Match Abilities", "ShowGodFatherShot", OfferAbility<UseGodFatherAbilityResponse>, {"targets"}},
    {"Match Abilities", "NormalVavuzShotPopup", OfferAbility<UseNormalVavuzPendingShotResponse>, {"targets"}},
    {"Match Abilities", "DoctorLecterHealAbilityPopup", OfferAbility<UseDoctorLecterVavuzPendingHealResponse>, {"targets"}},
    {"Match Abilities", "DoctorLecterShotAbilityPopup", OfferAbility<UseDoctorLecterPendingShotResponse>, {"targets"}},
    {"Match Abilities", "ShowDoctorHealPanel", OfferAbility<UseHealAbilityResponse>, {"targets"}},
    {"Match Abilities", "PsychologistAbilityPopup", OfferAbility<UsePsychiatristMuteAbilityResponse>, {"targets"}},
    {"Match Abilities", "ShowProfessionalShotPanel", OfferAbility<UseProfessionalAbilityResponse>, {"targets"}},
    {"Match Abilities", "DetectiveAbility", OfferAbility<UseInspectionAbilityResponse>, {"targets"}},
    {"Match Abilities", "DetectiveResult", [](int is) { Tool::Play(InspectionResultResponse{.IsPositive = is != 0}); }, {"isPositive"}},
    {"Match Abilities", "DiehardAbility", DiehardAbility},
    {"Match Abilities", "Show Numbers Dialog", ShowNumbers, {"numbers"}},
    {"Match Abilities", "Show Guns Dialog", ShowGuns, {"real", "fake"}},
    {"Match Abilities", "Show Dialog", ShowDialog, {"identifier"}},
}};
// clang-format on

// ---- Sounds

using Sound = SoundTypeAssetUniqueIdentifier;

/// Plays on the match's own player, and so in a foreign language too.
class SoundPlayerPresenter {
public:
    void PlayUISound() {
        player_.SetSoundPlayer(SoundAsset::Of(Sound::ButtonClick).audioClips, SFXSoundLayers::UILayer);
        player_.PlayNormalSound(SFXSoundLayers::UILayer).Forget();
    }
    void PlayBackgroundSound() {
        player_.SetSoundPlayer(SoundAsset::Of(Sound::MainmenuBGM).audioClips, SFXSoundLayers::BackgroundLayer);
        player_.PlayLoopSound(SFXSoundLayers::BackgroundLayer);
    }
    void RepeatSFXSound() { player_.PlayNormalSound(SFXSoundLayers::SFXLayer).Forget(); }

private:
    SoundPlayer& player_ = Tool::Running<SFXViewManager>().Player();
};

// clang-format off
const Options kSounds{"Features.Match.SoundPlayerTool", {
    {"Match Sounds", "PlayBackgroundSound", [] { SoundPlayerPresenter().PlayBackgroundSound(); }},
    {"Match Sounds", "PlayUISound", [] { SoundPlayerPresenter().PlayUISound(); }},
    {"Match Sounds", "RepeatSFXSound", [] { SoundPlayerPresenter().RepeatSFXSound(); }},
    {"Match Sounds", "PlaySFXSound", [](Text id) { return Tool::Running<SFXViewManager>().PlaySFXSound(Tool::Named<Sound>(id)); }, {"sound"}},
    {"Match Sounds", "PlayMultipleSound", [] { return Tool::Running<SFXViewManager>().PlayMultipleSound({Sound::DoctorWakeup, Sound::AskDoctor}); }},
}};
// clang-format on

}  // namespace
}  // namespace match

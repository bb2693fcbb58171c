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
using enum RoleType;

// How long the windows for decisions stay open: the elimination vote, the mayor's choice and the
// abilities of the night. Turns at the table use DevTool::kTurnSeconds, unless the option asks for
// a duration.
constexpr double kDecisionSeconds = 15;

// ---- The match as a whole

void FinishGame(Text side) {
    // A blank side lets Vavuz win. Any other text must name a member of WinnerSide, or Named
    // throws and no message is played. The rewards are fixed.
    FinishGameResponse finish{.side = engine::IsBlank(side) ? WinnerSide::Vavuz : DevTool::Named<WinnerSide>(side),
                              .playerRewards = {.coin = 20, .cups = 100, .seasonPassToken = 32}};
    const RoleType roles[] = {PsychiatristRoleType, CitizenRoleType,   DoctorLecterRoleType, GodFatherRoleType,
                              NormalVavuzRoleType,  DetectiveRoleType, DoctorRoleType,       MayorRoleType,
                              ProfessionalRoleType, DieHardRoleType};
    // The id is the list's size before the entry is added, so the order of the array above decides
    // who has which role: Psychiatrist at seat 0, Citizen at 1, up to DieHard at 9.
    for (RoleType role : roles)
        finish.rolePlayers.push_back({.PlayerId = int(finish.rolePlayers.size()), .Role = role});
    DevTool::Play(finish);
}

void ShowCancelGameView() {
    auto& view = DevTool::Running<MatchScreen>().Create<CancelGameView>();
    // The button just hides this view. Nothing is played to the presenters here, unlike the
    // CancelGame option, which hands them a CancelGameNotification.
    view.SetButtonAction({&view, &CancelGameView::Hide});
    view.Show();
}

/// Covers the table for so long.
engine::Task<> ShowLoading(float seconds) {
    // Kept as a Ref and not as a plain reference, because the view has to be looked at again after
    // the wait below.
    const engine::Ref<LoadingOverlayView> loading = &DevTool::Running<MatchScreen>().GetOrCreate<LoadingOverlayView>();
    loading->SetTimerMessage(engine::Texts::Get("match.loading.preparing"), seconds);
    loading->ShowLoading();
    co_await engine::Seconds(seconds);
    // The match's screen may have closed during the wait and taken the view with it. The Ref is
    // then empty, and there is nothing left to hide.
    if (loading) loading->HideLoading();
}

// Goes to whichever connection service is registered. In the sandbox that is the mocked one, which
// just logs, so no table changes.
void Reconnect(Text ip, int port) { foundation::ServiceLocator::Find<GameServerConnectionService>().Connect(ip, port); }

// clang-format off
const Options kMatch{"Features.Match.MatchDevTools", {
    {"Match", "Open Without A Server", [] { engine::World::Get().Load(kMatchSandboxScene); }},
    {"Match", "Reconnect", Reconnect, {"ip", "port"}},
    {"Match", "AnnouncePlayerJoined", [](int id) { DevTool::Play(RejoinNotificationResponse{.RejoinedPlayer = id}); }, {"playerId"}},
    {"Match", "Rejoin_AnnounceOnlinePlayer", [](Text ids) { DevTool::Replay(RejoinNotificationResponse{.OnlinePlayers = DevTool::Ids(ids)}); }, {"onlinePlayers"}},
    {"Match", "AnnouncePlayerDisconnected", [](int id) { DevTool::Play(LeftGameResponseModel{.InactivePlayerId = id}); }, {"playerId"}},
    {"Match", "PlayerExit", DevTool::PlayEmpty<PlayerDeathResponse>},
    {"Match", "CancelGame", [] { PresenterRegistry::InvokePresenters(CancelGameNotification{.CancelReason = "Test"}); }},
    {"Match", "Show Cancel Game View", ShowCancelGameView},
    {"Match", "Show Loading", ShowLoading, {"seconds"}},
    {"Match", "FinishGame", FinishGame, {"side"}},
    {"Match", "show toast", [](Text text, float seconds) { DevTool::Running<ToastViewManager>().Show(text, seconds); }, {"text", "duration"}},
}};
// clang-format on

// ---- Days and nights

void RevealTeammates(int godFather, int doctorLecter, int normalVavuz) {
    // The roles are fixed, and the ids come from the console. In each entry the leading {} fills
    // the first part of the aggregate, and id and role follow by position, so a new member in
    // between would shift them.
    DevTool::Play(IntroNightVisiblePlayersResponse{.visiblePlayers = {{{}, godFather, GodFatherRoleType},
                                                                      {{}, doctorLecter, DoctorLecterRoleType},
                                                                      {{}, normalVavuz, NormalVavuzRoleType}}});
}

void AnnounceStartNight(int number, int seconds) {
    // The night begins now: with 30 seconds, its end lies 30 seconds after its start. The window
    // is part of the message, so OpenNightWindow isn't needed here.
    DevTool::Play(
        NightAnnouncementResponse{.StartTime = DevTool::In(0), .EndTime = DevTool::In(seconds), .NightNumber = number});
}

void AnnounceNightEvents(Text deads, Text disconnects, int mutedPlayer, int dieHardInquiry, Text inquiryRole) {
    // All the texts are read before anything is played, so one bad entry stops the whole message.
    // The inquiry's role has to be readable even if dieHardInquiry is 0, as it is parsed either
    // way. Both lists may be empty, for a night in which nobody was lost.
    DevTool::Play(NightActionResultResponse{
        .HasDieHardRequestedInquiry = dieHardInquiry != 0,
        .PsychiatristMutedPlayer = mutedPlayer,
        .LastInquiryData = {.RevealedRoles = {DevTool::Role(inquiryRole)}, .LastInquiryDayNumber = 2},
        .PlayersEliminatedByInactivity = DevTool::Ids(disconnects),
        .PlayersEliminatedByNightActions = DevTool::Ids(deads)});
}

/// Only the pictures on the table, without the announcement.
template <class T> void ChangeTableItems(int day) {
    // Calls one presenter directly instead of going through the registry, so other presenters of
    // the same message don't react. T selects between an ordinary day and one that insomnia moved
    // on.
    DevTool::Running<RotationalCosmeticItemsPresenter>().Present(T{.Day = day});
}

void AnnouncePhase(PhaseAnnouncerAssetUniqueIdentifiers banner) {
    // The option returns at once and leaves the banner to run by itself. Without a running match,
    // Running throws before anything starts.
    DevTool::Running<PhaseAnnouncerViewManager>().PresentPhaseAnnouncerAsync(banner).Forget();
}

// clang-format off
const Options kPhases{"Features.Match.PhaseDevTools", {
    {"Match Phases", "AnnounceStartGamePhase", [] { AnnouncePhase(PhaseAnnouncerAssetUniqueIdentifiers::StartGame); }},
    {"Match Phases", "Show Banner", [](Text banner) { AnnouncePhase(DevTool::Named<PhaseAnnouncerAssetUniqueIdentifiers>(banner)); }, {"banner"}},
    {"Match Phases", "DistributeRole", [](Text role) { DevTool::Play(RoleDistributionResponse{.Role = DevTool::Role(role)}); }, {"role"}},
    {"Match Phases", "SetHeaderBlindDayIndicator", DevTool::PlayEmpty<BlindDayAnnouncementResponse>},
    {"Match Phases", "AnnounceIntroNight", DevTool::PlayEmpty<IntroNightAnnouncementResponse>},
    {"Match Phases", "RevealTeammates", RevealTeammates, {"godFatherId", "doctorLecterId", "normalVavuzId"}},
    {"Match Phases", "DayToNightTransition", DevTool::PlayEmpty<DayToNightTransitionResponse>},
    {"Match Phases", "NighToDayTransition", DevTool::PlayEmpty<NightToDayTransitionResponse>},
    {"Match Phases", "AnnounceStartNight", AnnounceStartNight, {"nightNumber", "nightDuration"}},
    {"Match Phases", "AnnounceNightEvents", AnnounceNightEvents, {"deads", "disconnects", "mutedPlayer", "dieHardInquiry", "inquiryRole"}},
    {"Match Phases", "AnnounceStartDayAfterNight", [](int day) { DevTool::Play(DayAnnouncementResponse{.Day = day}); }, {"dayNumber"}},
    {"Match Phases", "AnnounceStartDayAfterNightForCosmeticItems", ChangeTableItems<DayAnnouncementResponse>, {"dayNumber"}},
    {"Match Phases", "InsomniaAdvanceDay", [](int day) { DevTool::Play(InsomniaAdvanceDayResponse{.Day = day}); }, {"dayNumber"}},
    {"Match Phases", "InsomniaAdvanceDayForCosmeticItems", ChangeTableItems<InsomniaAdvanceDayResponse>, {"dayNumber"}},
    {"Match Phases", "MidDaySleepAnnouncer", DevTool::PlayEmpty<MidDayEliminationVoteAnnouncementResponse>},
    {"Match Phases", "AnnounceDayEliminatedPlayers", [](int id) { DevTool::Play(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = id}); }, {"playersId"}},
    {"Match Phases", "AnnounceNightEliminatedPlayers", [](Text ids) { DevTool::Play(NightEliminationResponse{.NewEliminatedPlayers = DevTool::Ids(ids)}); }, {"playersIds"}},
}};
// clang-format on

// ---- Speeches and reactions

void SetSpecificDefendSpeaking(int playerId, int nextPlayer) {
    // Names the next speaker outright, for defendants who don't sit side by side.
    // SetDefendSpeaking leaves it out and so gets the seat after the speaker's.
    DevTool::Play(DefenseSpeakingTurnResponse{.TurnDto = DevTool::Turn(playerId, DevTool::kTurnSeconds, nextPlayer)});
}

/// Plays a range of stickers, one after another, until it is stopped or the match's scene ends.
class PlayerStickerReactionTool final : public engine::Component {
public:
    // One component at the world's root serves all the options. StopAutoTest has to find the same
    // object that AutoTestStickers started, since the running task is kept in it.
    static PlayerStickerReactionTool& Get() {
        return engine::World::Get().Root().FindOrAdd<PlayerStickerReactionTool>();
    }
    // Static, so the option for a single sticker can use it without creating the component.
    static void PlayerStickerReaction(int sender, Text sticker) {
        DevTool::Play(PlayerStickerResponse{.PlayerId = sender, .StickerId = std::move(sticker)});
    }
    void AutoTestStickers(int sender, int first, int last, double interval) {
        // Has to come before the assignment: autoTest_ is the one handle to the running range, and
        // once it is replaced the old range could no longer be stopped from here. Two ranges would
        // then mix their stickers.
        StopAutoTest();
        autoTest_ = PlayAll(sender, first, last, interval);
    }
    void StopAutoTest() {
        // Empty until the first range has been started, and then there is nothing to stop.
        if (autoTest_) autoTest_->Stop();
    }

private:
    engine::Task<> PlayAll(int sender, int first, int last, double interval) {
        // Both ends are included: 3 to 5 plays spine_3, spine_4 and spine_5. If `first` is greater
        // than `last`, nothing is played and the task ends.
        for (int number = first; number <= last; ++number) {
            const Text sticker = "spine_" + std::to_string(number);
            foundation::LogInfo("[Sticker AutoTest] Playing Sticker: {}", sticker);
            PlayerStickerReaction(sender, sticker);
            // Waiting after the sticker makes the first one appear at once. The task also waits
            // once more after the last.
            co_await engine::Seconds(interval);
        }
    }

    std::optional<engine::Task<>> autoTest_;
};

// The option's table is built when the program starts. Get() must not run until the option is
// chosen, so this function stands between them.
void AutoTestStickers(int sender, int first, int last, float interval) {
    PlayerStickerReactionTool::Get().AutoTestStickers(sender, first, last, interval);
}

void IndicatePing(int sender, int receiver, Text type) {
    // Pings have a tool of their own, which plays the server's part instead of DevTool::Play. An
    // unknown type throws before it is called.
    PingingIndicatorDevTool::TrySimulateServerPing(sender, receiver, DevTool::Named<PingType>(type));
}

void HighlightPlayersToSelect() {
    // Works on the selector itself, without a message, and with the fixed seats 1, 2 and 6. The
    // ResetSelection option calls the same selector to undo it.
    auto& selector = DevTool::Running<PlayerSingleSelectorViewManager>();
    selector.SetSelectorIndicator(PlayerSelectorAssetIdentifier::Default);
    selector.HighlightPlayersInSelection({1, 2, 6}, SelectionHighlightMode::HideOthers);
}

// clang-format off
const Options kTalk{"Features.Match.ReactionDevTools", {
    {"Match Talk", "ShowMyChallengeButton", [](int id) { DevTool::Play(DayPlayerSpeakingResponse{.PlayerTurnDto = DevTool::Turn(id, DevTool::kTurnSeconds)}); }, {"currentSpeaker"}},
    {"Match Talk", "SetDefendSpeaking", [](int id) { DevTool::Play(DefenseSpeakingTurnResponse{.TurnDto = DevTool::Turn(id, DevTool::kTurnSeconds)}); }, {"playerId"}},
    {"Match Talk", "SetSpecificDefendSpeaking", SetSpecificDefendSpeaking, {"playerId", "nextPlayer"}},
    {"Match Talk", "ShowOtherLike", [](int id) { DevTool::Play(PlayerLikeResponse{.PlayerId = id}); }, {"playerId"}},
    {"Match Talk", "ShowOtherDislike", [](int id) { DevTool::Play(PlayerDislikeResponse{.PlayerId = id}); }, {"playerId"}},
    {"Match Talk", "PlayerStickerReaction", PlayerStickerReactionTool::PlayerStickerReaction, {"senderId", "stickerId"}},
    {"Match Talk", "AutoTestStickers", AutoTestStickers, {"senderId", "first", "last", "interval"}},
    {"Match Talk", "StopAutoTest", [] { PlayerStickerReactionTool::Get().StopAutoTest(); }},
    {"Match Talk", "IndicatePing", IndicatePing, {"senderLogicalID", "receiverLogicalID", "pingType"}},
    {"Match Talk", "HighlightPlayersToSelect", HighlightPlayersToSelect},
    {"Match Talk", "ResetSelection", [] { DevTool::Running<PlayerSingleSelectorViewManager>().ResetSelection(); }},
}};
// clang-format on

// ---- Votes

template <class T> T VoteTurn(int seat, double seconds) { return T{{.TurnDto = DevTool::Turn(seat, seconds)}}; }
// T has to be an aggregate whose first part holds a TurnDto, as VoteTurn fills it through the
// inner braces. The next seat isn't given and follows from the seat: a turn at 4 names 5.
template <class T> void PlayVoteTurn(int seat, int seconds) { DevTool::Play(VoteTurn<T>(seat, seconds)); }

void EliminationVoteAnnouncement(int seat) {
    // Gives the message to this one presenter, to see its announcement alone. The
    // NormalEliminationVote option plays the same type through the registry, where other
    // presenters can take it up too.
    DevTool::Running<EliminationVoteAnnouncementPresenter>().Present(
        GeneralResponseModel<NormalEliminationVotePlayerTurnResponse>{
            VoteTurn<NormalEliminationVotePlayerTurnResponse>(seat, DevTool::kTurnSeconds)});
}

void ShowEliminationVotePopup(Text defendants) {
    // Offers the vote to the player of this client, with IsVoteAvailable set whatever seat that
    // is. "1, 4" makes defendants of seats 1 and 4; an empty text gives an empty list.
    DevTool::Play(MidDayEliminationVotingResponse{.StartTime = DevTool::In(0),
                                                  .EndTime = DevTool::In(kDecisionSeconds),
                                                  .Defendants = DevTool::Ids(defendants),
                                                  .IsVoteAvailable = true});
}

void ElimminationVotingResult() {
    // A fixed result with two entries. Their values are set by position after the {} for the first
    // part, so they depend on the order of the members.
    DevTool::Play(MidDayEliminationVoteResultResponse{.PlayerVoteDtoCollection = {{{}, 1, 3}, {{}, 4, 8}}});
}

void MayorAbilityPopup(Text targets) {
    // The form with targets, from which a choice can be made. MayorChoosingAbility announces the
    // same length of time without any targets.
    DevTool::Play(MidDayMayorDecisionMakingPendingResponse{.StartTime = DevTool::In(0),
                                                           .EndTime = DevTool::In(kDecisionSeconds),
                                                           .AvailableTargets = DevTool::Ids(targets)});
}

void MayorChoosingAbility() {
    DevTool::Play(MidDayMayorDecisionMakingAnnouncementResponse{.StartTime = DevTool::In(0),
                                                                .EndTime = DevTool::In(kDecisionSeconds)});
}

// clang-format off
const Options kVotes{"Features.Match.VoteDevTools", {
    {"Match Votes", "AnnounceStartVoting", DevTool::PlayEmpty<DefenseVotingAnnouncementResponse>},
    {"Match Votes", "StartVotingForPlayer", [](int id) { PlayVoteTurn<DefenseVotePlayerTurnResponse>(id, DevTool::kTurnSeconds); }, {"seatId"}},
    {"Match Votes", "VotingTurn_PlayerTimer", PlayVoteTurn<DefenseVotePlayerTurnResponse>, {"currentTurn", "duration"}},
    {"Match Votes", "VotingTurn_VoteToPlayer", [](int id) { DevTool::Play(VoteDemandResponse{.LastVoterId = id}); }, {"voterId"}},
    {"Match Votes", "Prosecute Player", [](int id) { DevTool::Play(VoteDefendantIndicatorResponse{.LastDefendantId = id}); }, {"logicalId"}},
    {"Match Votes", "NormalEliminationVote", PlayVoteTurn<NormalEliminationVotePlayerTurnResponse>, {"eliminatedPlayerId", "eliminationDuration"}},
    {"Match Votes", "EliminationVoteAnnouncement", EliminationVoteAnnouncement, {"playerLogicalId"}},
    {"Match Votes", "ShowEliminationVotePopup", ShowEliminationVotePopup, {"defendants"}},
    {"Match Votes", "ElimminationVotingResult", ElimminationVotingResult},
    {"Match Votes", "MayorAbilityPopup", MayorAbilityPopup, {"availableTargets"}},
    {"Match Votes", "MayorCanNotUseAbilityAnnouncement", DevTool::PlayEmpty<MidDayMayorDecisionMakingDeniedResponse>},
    {"Match Votes", "MayorChoosingAbility", MayorChoosingAbility},
    {"Match Votes", "MayorCancelMatch", DevTool::PlayEmpty<MayorCancelledVotingResponse>},
    {"Match Votes", "MayorDidNothind", DevTool::PlayEmpty<MayorRefusedMakingDecisionResponse>},
    {"Match Votes", "MayorkickOut", [](int id) { DevTool::Play(MayorDirectlyEliminatedResponse{.Target = id}); }, {"playerId"}},
}};
// clang-format on

// ---- Abilities. Each opens the night's window anew, so that its dialog doesn't time out at once.

void OpenNightWindow() {
    // Written straight into the model, because the ability messages below are filled with targets
    // at most and bring no times. Both ends are set together: a new start with an old end could
    // leave a window that is already over.
    DevTool::Running<GameModel>().NightStart = DevTool::In(0);
    DevTool::Running<GameModel>().NightEnd = DevTool::In(kDecisionSeconds);
}

// One template serves the abilities that differ just in their message. T needs the targets as the
// second element of its first part, which is what the nested braces fill.
template <class T> void OfferAbility(Text targets) {
    OpenNightWindow();
    // The window is open by now, since the dialog may appear as soon as the message is played. If
    // the list can't be read, this throws and no ability is offered, but the window stays renewed.
    DevTool::Play(T{{{}, DevTool::Ids(targets)}});
}

void DiehardAbility() {
    // Same order as in OfferAbility: first the window, then the message. This ability comes
    // without targets, so an empty message will do.
    OpenNightWindow();
    DevTool::PlayEmpty<UseDieHardInquiryResponse>();
}

void ShowNumbers(Text numbers) {
    // Opens the dialog itself, without a message and without a new night window. Each number typed
    // becomes a password on offer: "3, 7" gives 3 and 7.
    GameplayBoomberPopupBuilder{.Dialog = {.Popup = GameplayPopupIdentifier::BomberPasswordPopup},
                                .Passwords = DevTool::Ids(numbers)}
        .Open();
}

void ShowGuns(int real, int fake) {
    // The last value of an entry tells whether there are any such guns: 2 real and 0 fake give
    // {Real, 2, true} and {Fake, 0, false}. Both kinds are listed even if their count is 0.
    GameplayGunnerPopupBuilder{.Dialog = {.Popup = GameplayPopupIdentifier::GunnerGunsPopup},
                               .Guns = {{GunType::Real, real, real > 0}, {GunType::Fake, fake, fake > 0}}}
        .Open();
}

void ShowDialog(Text identifier) {
    // Opens a dialog with nothing but its identifier; all other settings keep their defaults.
    // Dialogs that need numbers or guns have the options above.
    GameplayPopupBuilder{.Popup = DevTool::Named<GameplayPopupIdentifier>(identifier)}.Open();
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
    {"Match Abilities", "DetectiveResult", [](int is) { DevTool::Play(InspectionResultResponse{.IsPositive = is != 0}); }, {"isPositive"}},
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
        // The clips are put on the layer first, because the play call names just the layer and not
        // a sound.
        player_.SetSoundPlayer(SoundAsset::Of(Sound::ButtonClick).audioClips, SFXSoundLayers::UILayer);
        player_.PlayNormalSound(SFXSoundLayers::UILayer).Forget();
    }
    void PlayBackgroundSound() {
        player_.SetSoundPlayer(SoundAsset::Of(Sound::MainmenuBGM).audioClips, SFXSoundLayers::BackgroundLayer);
        // Loops on a layer of its own, so a click on the UI layer doesn't replace its clips.
        player_.PlayLoopSound(SFXSoundLayers::BackgroundLayer);
    }
    // Sets no clips, unlike the two methods above: it plays what the layer was last given, for
    // example by the PlaySFXSound option if that uses the same layer.
    void RepeatSFXSound() { player_.PlayNormalSound(SFXSoundLayers::SFXLayer).Forget(); }

private:
    // Looked up when the presenter is made, which throws if no match is running. The options
    // therefore make a new one for each call; one kept for longer could refer to the player of a
    // match that is over.
    SoundPlayer& player_ = DevTool::Running<SFXViewManager>().Player();
};

// clang-format off
const Options kSounds{"Features.Match.SoundPlayerTool", {
    {"Match Sounds", "PlayBackgroundSound", [] { SoundPlayerPresenter().PlayBackgroundSound(); }},
    {"Match Sounds", "PlayUISound", [] { SoundPlayerPresenter().PlayUISound(); }},
    {"Match Sounds", "RepeatSFXSound", [] { SoundPlayerPresenter().RepeatSFXSound(); }},
    {"Match Sounds", "PlaySFXSound", [](Text id) { return DevTool::Running<SFXViewManager>().PlaySFXSound(DevTool::Named<Sound>(id)); }, {"sound"}},
    {"Match Sounds", "PlayMultipleSound", [] { return DevTool::Running<SFXViewManager>().PlayMultipleSound({Sound::DoctorWakeup, Sound::AskDoctor}); }},
}};
// clang-format on

}  // namespace
}  // namespace match

#include "hosted/screen/main_game_presenter_manager.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/screens/unused_back_press.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/rules/session_services.h"
#include "hosted/timers_config.h"
#include "match/core/views/game_result_view.h"
#include "matchside/items/match_item_consumer_request_handler.h"
#include "net/address/domain_resolver_service.h"
#include "ui/links/deep_link_manager.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::ServiceLocator;

namespace hosted {
namespace {

bool IsMutedLocally(int speakerId) {
    auto* microphone = ServiceLocator::TryFind<MicrophoneManager>();
    return microphone && microphone->CheckMutePlayerState(speakerId);
}

}  // namespace

using ScreenManager = MainGamePresenterManager;

const TypeOf<MainGamePresenterManager> MainGamePresenterManager::type{
    "Features.Hosted.MainGamePresenterManager",
    {Base<BasePresenter>(),
     Field("screen", &ScreenManager::screen),
     Field("timer", &ScreenManager::timer),
     Field("playerInfoPresenterController", &ScreenManager::playerInfoPresenterController),
     Field("roleCardPresenterController", &ScreenManager::roleCardPresenterController),
     Field("lastMoveCardPresenterController", &ScreenManager::lastMoveCardPresenterController),
     Field("stagePresenter", &ScreenManager::stagePresenter),
     Field("emotionPresenter", &ScreenManager::emotionPresenter),
     Field("speakerOptionsPresenter", &ScreenManager::speakerOptionsPresenter),
     Field("votePresenter", &ScreenManager::votePresenter),
     Field("displayTheNumberOfSpectators", &ScreenManager::displayTheNumberOfSpectators),
     Field("vertigoStateObject", &ScreenManager::vertigoStateObject),
     Field("ContinueToResultPopup", &ScreenManager::ContinueToResultPopup),
     Field("ContinueToResultPopupForGod", &ScreenManager::ContinueToResultPopupForGod),
     Field("spectatorDeeplinkButton", &ScreenManager::spectatorDeeplinkButton),
     Field("latestNews", &ScreenManager::latestNews),
     Field("killRequestButton", &ScreenManager::killRequestButton),
     Field("spectatorExitGameButton", &ScreenManager::spectatorExitGameButton),
     Field("hudDiscard", &ScreenManager::hudDiscard),
     Field("footerDiscard", &ScreenManager::footerDiscard),
     Operation("OnSkipVoice", &ScreenManager::OnSkipVoice),
     Operation("OnChangeMicrophoneState", &ScreenManager::OnChangeMicrophoneState),
     Operation("SendKillRequest", &ScreenManager::SendKillRequest),
     Operation("SpectatorExitGame", &ScreenManager::SpectatorExitGame),
     Operation("OnDiehardInquiry", &ScreenManager::OnDiehardInquiry),
     Operation("OpenMatchResultPopup", &ScreenManager::OpenMatchResultPopup),
     Operation("OpenMatchResultPopupForGod", &ScreenManager::OpenMatchResultPopupForGod),
     Operation("ShareSpectatorLink", &ScreenManager::ShareSpectatorLink)}};

MainGamePresenterManager* MainGamePresenterManager::Find() { return World::Get().Find<MainGamePresenterManager>(); }

GameModel& MainGamePresenterManager::Model() const { return static_cast<GameModel&>(*model_); }

void MainGamePresenterManager::Setup(GameModel& gameModel) {
    model_ = &gameModel;
    SwitchMusic(foundation::SoundType::SpeakingMusic);
    auto* seats = playerInfoPresenterController.Get();
    seats->SetCallbacks({.getData = {this, &MainGamePresenterManager::GetOnTimeoutData},
                         .openNightDialoguePopup = {this, &MainGamePresenterManager::OpenNightDialoguePopup},
                         .onReport = {this, &MainGamePresenterManager::OnReport},
                         .stopTimer = {this, &MainGamePresenterManager::StopTimer},
                         .sendWithoutStopTimer = {this, &MainGamePresenterManager::SendWithoutStopTimer},
                         .seatTapped = {this, &MainGamePresenterManager::SelectProfileView},
                         .seatCreated = {this, &MainGamePresenterManager::AddEmoteOption}});
    emotionPresenter->Setup({seats, &PlayerInfoPresenterController::SendReact},
                            {seats, &PlayerInfoPresenterController::RequestChallenge},
                            {this, &MainGamePresenterManager::OpenStickerPopup});
    votePresenter->SetClickAction({this, &MainGamePresenterManager::OnVote});
    roleCardPresenterController->roleTapped.Add(this, &MainGamePresenterManager::OpenRoleDescription);
    spectatorDeeplinkButton->SetActive(foundation::Data<foundation::IsSpectatorDeeplinkActive>());

    foundation::Listen<foundation::UnusedBackPress>(this, [this] {
        const auto& me = Model().playerController.myId;
        const bool mayLeave = me >= kGodSeat || killRequestButton->ActiveSelf();
        if (!mayLeave && Model().State() != GameStates::Finish) ui::Toast(Texts::Get("match.stay"));
    });

    // A spectator may leave before the host has sent the table.
    actions.spectatorExitGame = {this, &MainGamePresenterManager::LeaveMatch};
    ActivateExitSpectatorButton(gameModel.playerController.myId > kGodSeat);
}

void MainGamePresenterManager::SetSeatActions(const SeatActions& seatActions) {
    actions = seatActions;
    playerInfoPresenterController->RegisterSendEmotionCallbacks(seatActions);
}

// The phase timer

void MainGamePresenterManager::StartTimer(Phase phase) {
    auto& seats = *playerInfoPresenterController;
    const double length = phase.time.length < 0 ? TimersConfig::Get().DefaultStartTimer() : phase.time.length;
    JustStopTimer(true);
    if (phase.time.spent > length) {
        foundation::LogInfo("TIMEOUT FOR STARTING LATE");
        timer->StopHostTimer();
        return onTimeoutAction_();
    }
    dataSent_ = false;
    onTimeoutData_ = phase.onTimeoutData;
    onComplete_ = std::move(phase.onComplete);
    seats.SetPlayerSelectionActive(false);
    if (phase.resetSelector) seats.DeactivateSelected();

    const TimerTypePresenter shown(phase.timerType, phase.playerId == seats.GetMyId());
    timer->StartGeneralTimer(length, phase.time.spent, shown.showInHud, {this, [this](bool) { Deliver(); }});
    timer->StartHostTimer(length - phase.time.spent + TimersConfig::kHostGrace,
                          {this, [this, number = phaseNumber_] { OnHostTimeout(number); }});
    if (shown.showOnPlayer) seatRing_ = RunSeatRing(phase.playerId, length);
    phase.onStart();
}

/// Popups that belong to what came after the phase stay open. A new host gets some more time, since the answers had to
/// be sent to it again.
void MainGamePresenterManager::OnHostTimeout(int phaseNumber) {
    constexpr double kExtensionSeconds = 3;
    if (phaseNumber == phaseNumber_) foundation::Popups().CloseAllClosablePopup();
    if (!Model().hasUnHandledChangeHost) return onTimeoutAction_();
    foundation::LogInfo("EXTENDING HOST TIMER");
    StartFinalWait(kExtensionSeconds);
}

Task<> MainGamePresenterManager::RunSeatRing(int playerId, double length) {
    const Ref<PlayerInfoPresenter> seat = playerInfoPresenterController->GetPlayerPresenter(playerId);
    if (!seat) co_return;
    seat->SetTimerActive(true);
    seat->SetTimerColor(timer->RemainTime());
    while (seat && timer->IsTimerActive()) {
        seat->SetTimer(timer->RemainTime() / length);
        co_await NextFrame();
    }
    if (seat) seat->SetTimerActive(false);
}

void MainGamePresenterManager::Deliver() {
    if (std::exchange(dataSent_, true)) return;
    std::exchange(onComplete_, {})(onTimeoutData_);
}

void MainGamePresenterManager::SetOnCompleteAction(Answer<PhaseAnswer> onComplete) {
    onComplete_ = std::move(onComplete);
    dataSent_ = false;
}

void MainGamePresenterManager::StopTimer(PhaseAnswer data, bool stopInstantly) {
    if (!stopInstantly || data != PhaseAnswer()) onTimeoutData_ = data;
    if (stopInstantly) timer->StopGeneralTimer(true);
}

void MainGamePresenterManager::SendWithoutStopTimer(PhaseAnswer data, bool sendInstantly) {
    if (data != PhaseAnswer()) onTimeoutData_ = data;
    if (onTimeoutData_ == PhaseAnswer(kNobody)) playerInfoPresenterController->UpdateSelectedPlayer(kNobody);
    if (!sendInstantly) return;
    playerInfoPresenterController->SetPlayerSelectionActive(false);
    Deliver();
}

void MainGamePresenterManager::JustStopTimer(bool dataSent) {
    ++phaseNumber_;
    dataSent_ = dataSent;
    if (seatRing_) seatRing_->Stop();
    playerInfoPresenterController->ResetExistTimers();
    timer->StopGeneralTimer(true);
}

void MainGamePresenterManager::StartFinalWait(double seconds) {
    timer->StartHostTimer(seconds, {this, [this] { onTimeoutAction_(); }});
}

// Speaking and voting

void MainGamePresenterManager::SetSpeakerOptionsActive(const SpeakingTurn& turn, bool state) {
    auto& seats = *playerInfoPresenterController;
    const int myId = seats.GetMyId();
    const bool amIGod = Model().playerController.AmIGod();
    const SeatIds speakers = turn.isHandshake ? turn.remainSpeakers : SeatIds{turn.currentSpeakerId};
    const bool amISpeaker = Contains(speakers, myId);
    if (state && amISpeaker) CloseDiehardInquiry();

    speakerOptionsPresenter->GetNode().SetActive(state && amISpeaker && !amIGod);
    speakerOptionsPresenter->SetSkipActive(!turn.isHandshake);
    speakerOptionsPresenter->SetMuteSpeakerActive(true);
    speakerOptionsPresenter->GetMicrophonePresenter().SetMicState(true);
    stagePresenter->footerPresenter->SetMyTurnFooterActivate(state && amISpeaker && !turn.isHandshake);
    if (amIGod && state) Model().Screen().SetGodPanel(amISpeaker ? "GodVoice" : "GodAbility");
    const bool amIListener = state && !amISpeaker && !amIGod;
    emotionPresenter->SetState({.canEmotion = amIListener && turn.canEmotion,
                                .canChallenge = amIListener && turn.canChallenge && turn.currentSpeakerId != kGodSeat});

    for (int speaker : speakers) {
        seats.OnSpeakerChangeState(speaker, turn.nextSpeakerId, state, state && IsMutedLocally(speaker));
        if (auto* seat = seats.GetPlayerPresenter(speaker); seat && turn.isHandshake) seat->CanMute(false);
    }
}

void MainGamePresenterManager::SetOnlyMicActive(bool state) {
    speakerOptionsPresenter->GetNode().SetActive(state);
    speakerOptionsPresenter->SetOnlyMicActive(state);
}

void MainGamePresenterManager::ResetAllVoiceStateOptions() {
    playerInfoPresenterController->ResetAllVoiceStateOptions();
    speakerOptionsPresenter->GetNode().SetActive(false);
    stagePresenter->footerPresenter->SetMyTurnFooterActivate(false);
    emotionPresenter->SetState({});
}

void MainGamePresenterManager::OnChangeMicrophoneState() {
    auto* microphone = ServiceLocator::TryFind<MicrophoneManager>();
    speakerOptionsPresenter->GetMicrophonePresenter().SetMicState(microphone && microphone->ChangeState());
}

void MainGamePresenterManager::SwitchMusic(foundation::SoundType music, float volume) {
    constexpr float kOverlap = 3;  // seconds in which the new music rises over the old
    auto* sounds = foundation::ServiceLocator::TryFind<foundation::SoundPort>();
    if (!sounds || music == music_) return;
    music_ = music;
    sounds->StopMusic(kOverlap);
    sounds->PlayMusic(music, volume, true);
}

void MainGamePresenterManager::SetVoteOptionsActive(const CandidateVote& vote, bool state) {
    if (state && vote.canIVote) CloseDiehardInquiry();
    playerInfoPresenterController->SetVoteOptionsActive(vote.toBeVoted, vote.nextToBeVoted, state);
    votePresenter->SetButtonVisibility(state && vote.canIVote);
}

void MainGamePresenterManager::OnVote() {
    constexpr int kRaisedHand = 1;
    foundation::PlaySound(foundation::SoundType::Vote);
    votePresenter->SetButtonVisibility(false);
    SendWithoutStopTimer(kRaisedHand, true);
}

void MainGamePresenterManager::SetAllLastMoveFeaturesDeactive() {
    vertigoStateObject->SetActive(false);
    playerInfoPresenterController->ResetLastmoveData();
}

// Seats that are tapped outside a selection

void MainGamePresenterManager::SelectProfileView(PlayerInfoPresenter& seat) {
    const GameStates state = Model().State();
    if (Model().playerController.AmIGod() && state != GameStates::Finish) return GodSelect(seat.Id());
    const int serverId = seat.GetPlayerData().serverId;
    const bool isSomebodyElse = serverId != -1 && std::to_string(serverId) != foundation::Data<foundation::ID>();
    const bool isTimeToLook = state == GameStates::DaySpeaking || state == GameStates::Finish;
    if (isSomebodyElse && isTimeToLook && foundation::Data<foundation::IsGameplayProfileAvailable>())
        OpenAvatarMenu(seat, state == GameStates::Finish);
    else if (playerInfoPresenterController->IsSelecting())
        foundation::PlaySound(foundation::SoundType::SelectPlayerError);
}

void MainGamePresenterManager::GodSelect(int seatId) {
    auto& players = Model().playerController;
    if (!players.AmIGod() || Model().isNight || !players.IsAlive(seatId)) return;
    GodResetSelect();
    players.SetGodTargetId(seatId);
    if (auto* seat = playerInfoPresenterController->GetPlayerPresenter(seatId)) seat->SetGodSelected(true);
    Model().Screen().RefreshGodTargets();
    godTargetChanged.Raise(seatId);
}

void MainGamePresenterManager::GodResetSelect() {
    if (!Model().playerController.AmIGod()) return;
    for (auto& seat : playerInfoPresenterController->GetAllPlayers())
        seat->SetGodSelected(false);
}

// Leaving

void MainGamePresenterManager::ConfirmExit(const std::string& key, Done exit) {
    auto& question = ui::Popup_Message::Show({.Title = Texts::Get("Global.Popup.Messages.Title." + key),
                                              .Content = Texts::Get("Global.Popup.Messages.Message." + key),
                                              .Kind = ui::DialogKind::Leaving,
                                              .ConfirmButtonTitle = Texts::Get("match_seats.exit.leave"),
                                              .CancelButtonTitle = Texts::Get("match_seats.exit.stay"),
                                              .ConfirmButtonAction = std::move(exit),
                                              .CancelButtonAction = [] {}});
    question.canForceClose = false;  // phases come and go meanwhile
    exitQuestion_ = &question;
}

void MainGamePresenterManager::CloseExitQuestion() {
    if (exitQuestion_) foundation::Popups().ClosePopup(exitQuestion_.Get());
}

void MainGamePresenterManager::SendKillRequest() { ConfirmExit("ExitMatch", actions.sendKillRequest); }

void MainGamePresenterManager::SpectatorExitGame() { ConfirmExit("Exit.Spectator", actions.spectatorExitGame); }

void MainGamePresenterManager::LeaveMatch() { Model().exitRequested.Raise(); }

void MainGamePresenterManager::ShareSpectatorLink() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    auto* relay = ServiceLocator::TryFind<matchside::RelayMatchIdSource>();
    if (!relay) return;
    const std::string link = ui::DeepLinkManager::Get().GenerateDeepLinkUrl(ui::DeepLinkType::JoinSpectator,
                                                                            {{"id", relay->GetCleanedMatchID()}});
    const auto* me = Model().playerController.GetMe();
    const std::string text = std::string(PopupTexts::message_ShareSpectatorDescription) + (me ? me->GetName() : "") +
                             std::string(PopupTexts::message_ShareSpectatorDescription2) +
                             ServiceLocator::Find<net::DomainResolverService>().GetMetrixShareLink() + "\n" +
                             std::string(PopupTexts::message_ShareSpectatorDescription3) + link;
    Device::Get().SetClipboard(text);
    Device::Get().Share(text, "");
    ui::Toast(Texts::Get("hosted_table.link_copied"));
}

void MainGamePresenterManager::SetMatchResult(bool won) {
    amIWon = won;
    gameFinishTime = foundation::Utility::GetDateTimeUtc();
    holdingsAtEnd = Holdings::Now();
    match::PrepareResult();
}

}  // namespace hosted

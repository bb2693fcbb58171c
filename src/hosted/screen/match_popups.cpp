// The operations of the screen's manager that open a popup.
#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/screen/main_game_presenter_manager.h"

namespace hosted {

void MainGamePresenterManager::OpenNightDialoguePopup(NightActionState state) {
    const auto options = NightActionOptionConfig::GetStateOptions(state);
    if (!options) return;
    foundation::PlaySound(options->question);
    const auto answers = NightStatePresenterController::SetNightStates(*playerInfoPresenterController, state);
    [[maybe_unused]] const Done onEnd{this, [this, state, phase = phaseNumber_] {
                                          if (phase == phaseNumber_ && state != NightActionState::MayorDecision)
                                              playerInfoPresenterController->SetPlayerSelectionActive(false, false);
                                      }};
}

void MainGamePresenterManager::SetDiscardTouches(bool state) {
    hudDiscard->SetActive(state);
    footerDiscard->SetActive(state);
}

void MainGamePresenterManager::GuessRolePopup(const std::vector<RoleList>&, int) {}

void MainGamePresenterManager::OpenGuessRolePopup(Pair<int, RoleList>, bool) {}

void MainGamePresenterManager::OpenGuessRolePopup(bool) {}

void MainGamePresenterManager::OpenLastMovePopup(int exitPlayerId, const std::vector<LastMove>& lastMoves,
                                                 bool canSelect) {
    if (canSelect) return;
    if (auto* seat = playerInfoPresenterController->GetPlayerPresenter(exitPlayerId))
        lastMoveCardPresenterController->ThrowCardsFrontPlayer({exitPlayerId, seat->playerTransformSide, lastMoves});
}

engine::Task<> MainGamePresenterManager::ShowLastMoveResult(Pair<int, LastMove> selectorLastMove) {
    foundation::Popups().CloseAllClosablePopup();
    co_await lastMoveCardPresenterController->ShowSelectedLastMoveCardToOthers(selectorLastMove.Item2);
    playerInfoPresenterController->ResetAvailablePlayers();
}

void MainGamePresenterManager::OpenStickerPopup() {}

void MainGamePresenterManager::AnnounceNightEvents(const DayAnnouncementData& news, const SeatIds&) {
    stagePresenter->hudPresenter->SetInpuiryTipActive(news.hasDieHardInquired);
}

void MainGamePresenterManager::OnDiehardInquiry() { stagePresenter->hudPresenter->SetInpuiryTipActive(false); }

void MainGamePresenterManager::SetupRandomExitPopup(const SeatIds&, int, Done doneAction) { doneAction(); }

void MainGamePresenterManager::OpenRoleDescription(RoleList) {}

void MainGamePresenterManager::OpenAvatarMenu(PlayerInfoPresenter&, bool) {}

void MainGamePresenterManager::OnReport(int, int, RoleList) {}

void MainGamePresenterManager::OnCancelledMatchReport(const CancelMatchReportData&) {}

void MainGamePresenterManager::OpenGodScorePopup() {}

void MainGamePresenterManager::OpenCancelMatchSurveyPopup() {}

void MainGamePresenterManager::OpenMatchResultPopup() { LeaveMatch(); }

void MainGamePresenterManager::OpenMatchResultPopupForGod() { LeaveMatch(); }

void MainGamePresenterManager::AddEmoteOption(PlayerInfoPresenter&) {}

void MainGamePresenterManager::ShowEmote(const AnnounceSendEmoteCommandUIData&) {}

}  // namespace hosted

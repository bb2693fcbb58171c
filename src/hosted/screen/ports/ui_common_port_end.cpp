#include "hosted/screen/ports/ui_common_port.h"

#include "engine/kernel/utf8.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result_view.h"
#include "matchside/opinion/rate_app_handler.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {

void UICommonPort::AnnounceHandshakeSelect(IntPair selectorSelected, Done done) {
    const auto [selector, selected] = selectorSelected;
    EndSpeechAndPhase();
    if (selected != kNobody) {
        Seats().SetHandshakeSelect(selectorSelected, true);
        SetTitle(Title::ChaosPlayerChose, {match::SeatNumber(selector), match::SeatNumber(selected)});
    }
    Announce(Pause(kSecondsToRead), done);
}

void UICommonPort::AnnounceHandshakeResult(int alonePlayer, bool isLoopResult, RoleList, Done done) {
    EndSpeechAndPhase();
    Announce(PlayHandshakeResult(alonePlayer, isLoopResult), done);
}

Task<> UICommonPort::PlayHandshakeResult(int alonePlayer, bool isLoopResult) {
    const std::string title = Texts::Get(isLoopResult ? "hosted_table.no_agreement" : "hosted_table.left_alone");
    if (alonePlayer == kNobody)
        co_await ShowBanner(Banner::ChaosShouldBeRepeated);
    else
        co_await SetDeadPlayers({alonePlayer}, Banner::DayEliminatedPlayers, title);
    Seats().HideHandshakeSelects();
}

void UICommonPort::FinishGame(const MatchEnd& end, Done done) { Finish(end, *Manager().ContinueToResultPopup, done); }

void UICommonPort::FinishGameForGod(const MatchEnd& end, Done done) {
    Finish(end, *Manager().ContinueToResultPopupForGod, done);
}

/// Completes at once, so that the host has reported the result by the time the player asks for it.
void UICommonPort::Finish(const MatchEnd& end, Node& continueButton, Done done) {
    EndSpeechAndPhase();
    StopHostTimer();
    CloseCancelRequest();
    Manager().CloseExitQuestion();
    Seats().SetAllEmoteOptionsEnabled(false);
    foundation::Popups().CloseAllClosablePopup();
    Manager().SetMatchResult(end.amIWon);
    Manager().spectatorDeeplinkButton->SetActive(false);  // there is nothing left to watch
    if (auto* ratings = foundation::ServiceLocator::TryFind<matchside::RateAppHandler>()) ratings->TagToShowRatePopup();
    PlayEnd(end, continueButton).Forget();
    done();
}

Task<> UICommonPort::PlayEnd(MatchEnd end, Node& continueButton) {
    constexpr float kVolumeOfEnd = 0.5f;
    auto& manager = Manager();
    const bool isCancelled = end.isVavuzWon < 0;
    const Banner banner = isCancelled ? Banner::PlayerExit : end.isVavuzWon ? Banner::VavuzWin : Banner::CitizenWin;
    const std::string title = isCancelled ? Texts::Get("hosted_table.cancelled") : match::GetText(banner);
    if (!isCancelled) PlaySound(end.amIWon ? SoundType::Win : SoundType::Lose);
    ClearTrial();
    Seats().HideHandshakeSelects();
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    manager.SetAllLastMoveFeaturesDeactive();
    manager.lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    manager.stagePresenter->hudPresenter->UpdateModerator(Texts::Get("match.result.over"));
    manager.stagePresenter->hudPresenter->SetInpuiryTipActive(false);
    MarkDeadPlayers();
    ShowTime(false, Model().dayCounter);
    if (!isCancelled) Manager().SwitchMusic(SoundType::WinBGM, kVolumeOfEnd);
    co_await ShowBanner(banner, title);

    if (isCancelled)
        ShowMiddle("door", title, "");
    else
        manager.screen->Create<match::WinnerView>().SetWinner(
            end.isVavuzWon ? match::WinnerSide::Vavuz : match::WinnerSide::Citizen, title);
    Seats().FinishGameState(end.roles, {&continueButton, [button = &continueButton] { button->SetActive(true); }});
}

void UICommonPort::UpdateCancelMatchReports(const std::string& message, Done onButton) {
    constexpr float kSecondsToAgree = 8;
    CloseCancelRequest();
    if (auto* toasts = foundation::ServiceLocator::TryFind<ui::ToastController>())
        cancelRequest_ = toasts->FireApprovalToast(utf8::PersianDigits(message), std::move(onButton), kSecondsToAgree,
                                                   ui::ApprovalTriggerPlace::Instantly);
}

void UICommonPort::CloseCancelRequest() {
    if (auto* card = std::exchange(cancelRequest_, nullptr).Get()) card->Close();
}

}  // namespace hosted

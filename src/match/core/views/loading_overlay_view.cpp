/*
 * Runs the overlay that covers the match, with a message and a countdown below it.
 * MatchStartLoading takes the overlay from the screen, fills and opens it when constructed, and
 * hides it again when one of its Present methods is called.
 */
#include "match/core/views/loading_overlay_view.h"

#include <cmath>

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"
#include "match/transport/registry/presenter_registry.h"

using namespace engine;

namespace match {

const TypeOf<LoadingOverlayView> LoadingOverlayView::type{
    "Vorn.LoadingOverlayView",
    {Base<PopupView>(), Field("messageText", &LoadingOverlayView::messageText),
     Field("timerMessageText", &LoadingOverlayView::timerMessageText)}};

void LoadingOverlayView::SetMessage(const std::string& message) {
    messageText->GetNode().SetActive(true);
    messageText->SetText(message);
}

void LoadingOverlayView::SetTimerMessage(const std::string& message, double duration) {
    // An older countdown would go on writing to the same label, in turn with the new one.
    if (counting_) counting_->Stop();
    timerMessageText->GetNode().SetActive(true);
    // Rounds up, so 2.3 seconds count 3, 2, 1, 0.
    counting_ = CountDown(message, int(std::ceil(duration)));
}

// Takes the message by value, because the coroutine outlives the call that gave it.
Task<> LoadingOverlayView::CountDown(std::string message, int seconds) {
    for (;; --seconds) {
        timerMessageText->SetText(
            Texts::Get("match.loading.seconds", {message, utf8::PersianDigits(std::to_string(seconds))}));
        // Checked after the text is set, so 0 is still shown, and a duration of 0 writes once
        // without waiting.
        if (seconds < 1) co_return;
        co_await Seconds(1);
    }
}

MatchStartLoading::MatchStartLoading() {
    auto* screen = MatchObjects::TryFind<MatchScreen>();
    // Without a screen `view_` stays empty; Hide then does nothing and IsShown is false.
    if (!screen) {
        foundation::LogWarning("[MatchStartLoading] no loading overlay factory or view config in the scene");
        return;
    }
    view_ = &screen->GetOrCreate<LoadingOverlayView>();
    view_->SetMessage(Texts::Get("match.loading.preparing"));
    view_->ShowLoading();
}

// Doesn't touch the overlay, so it can be called again without opening another.
void MatchStartLoading::Register() {
    PresenterRegistry::Register<StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel,
                                GeneralResponseModel<SpectatorStartGameResponse>, CancelGameNotification>(this);
}

}  // namespace match

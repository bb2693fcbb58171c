#pragma once
#include "engine/view/graphics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/views/popup_view.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/spectators.h"

namespace match {

/// Lies over the match while nothing can be done. There is one at a time: `screen->GetOrCreate<LoadingOverlayView>()`.
class LoadingOverlayView final : public PopupView {
public:
    static const engine::TypeOf<LoadingOverlayView> type;
    static constexpr auto place = &MatchScreen::overlay;

    void ShowLoading() { OpenPopup(); }
    void HideLoading() { ClosePopup(); }
    void SetMessage(const std::string& message);
    /// Counts the seconds down below the message.
    void SetTimerMessage(const std::string& message, double duration);

private:
    engine::Task<> CountDown(std::string message, int seconds);
    engine::Ref<engine::Label> messageText, timerMessageText;
    std::optional<engine::Task<>> counting_;
};

/// Covers the table from the match's first moment until the server has told who sits there, or that nobody will.
class MatchStartLoading final : public engine::Object {
public:
    MatchStartLoading();
    void Register();  // with the PresenterRegistry, which is cleared at each start
    void Present(const StartGameSuccessResponseModel&) { Hide(); }
    void Present(const GameMasterModeStartGameSuccessResponseModel&) { Hide(); }
    void Present(const SpectatorStartGameResponse&) { Hide(); }
    void Present(const CancelGameNotification&) { Hide(); }
    void Hide() {
        if (view_) view_->HideLoading();
    }
    bool IsShown() const { return view_ && view_->GetNode().Active(); }

private:
    engine::Ref<LoadingOverlayView> view_;
};

}  // namespace match

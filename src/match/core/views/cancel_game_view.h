#pragma once
#include "engine/view/button.h"
#include "match/core/views/popup_view.h"

namespace match {

/// A ready-made notice that the match was cancelled. The game itself tells that in a message dialog.
class CancelGameView final : public PopupView {
public:
    static const engine::TypeOf<CancelGameView> type;
    void Show() { OpenPopup(); }
    void Hide() { ClosePopup(); }
    /// Each call adds an action.
    void SetButtonAction(engine::Callback<void()> buttonAction) { button->clicked.Add(std::move(buttonAction)); }

private:
    engine::Ref<engine::Button> button;
};

}  // namespace match

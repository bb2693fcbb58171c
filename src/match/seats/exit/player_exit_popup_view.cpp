/*
 * Keeps one action on a popup's confirm button: setting a new one clears the old, so a popup that
 * is used again does not run both.
 */
#include "match/seats/exit/player_exit_popup_view.h"

namespace match {

const engine::TypeOf<PlayerExitPopupView> PlayerExitPopupView::type{
    "Vorn.PlayerExitPopupView",
    {engine::Base<PopupView>(), engine::Field("confirmButton", &PlayerExitPopupView::confirmButton)}};

void PlayerExitPopupView::SetPopupButtonConfirmActions(engine::Callback<void()> action) {
    confirmButton->clicked.Clear();
    confirmButton->clicked.Add(std::move(action));
}

}  // namespace match

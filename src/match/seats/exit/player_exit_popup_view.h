#pragma once
#include "engine/view/button.h"
#include "match/core/views/popup_view.h"

namespace match {

/// Asks whether the player really wants to go.
class PlayerExitPopupView final : public PopupView {
public:
    static const engine::TypeOf<PlayerExitPopupView> type;
    void SetPopupButtonConfirmActions(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> confirmButton;
};

}  // namespace match

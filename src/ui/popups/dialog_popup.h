#pragma once
#include "engine/view/graphics.h"
#include "ui/popups/base_popup.h"

namespace ui {

/// What a dialog says, and what its buttons do. A button is there if it has an action; without any, the player can only
/// close the popup. An action runs before the popup closes.
struct DialogDto {
    std::string Title, Content;
    std::string ConfirmButtonTitle = "!#", CancelButtonTitle = "!#";  // "!#": as this popup usually calls it
    engine::Callback<void()> ConfirmButtonAction, CancelButtonAction;
    engine::Callback<void()> OnSetupAction;    // first of all
    bool MustDisableBackgroundButton = false;  // no tap beside the popup closes it
};

/// For those who open a dialog without knowing which popup it is.
struct DialogView {
    virtual ~DialogView() = default;
    virtual DialogView& Setup(const DialogDto& dialog) = 0;
    virtual void Close() = 0;
};

/// What the popups with a title, a text and one or two buttons share.
class DialogPopup : public BasePopup {
public:
    static const engine::TypeOf<DialogPopup> type;
    void OnCreate() override;

protected:
    /// `confirm_title` and `cancel_title` stand in for "!#".
    void Fill(const DialogDto& dialog, const std::string& confirm_title, const std::string& cancel_title);

    engine::Ref<engine::Label> title, Content, confirmButtonTitle, cancelButtonTitle;
    engine::Ref<engine::Button> confirm, cancel, xButton;

private:
    void Press(const engine::Callback<void()>& action);
    engine::Callback<void()> confirmButtonAction, cancelButtonAction;
};

}  // namespace ui

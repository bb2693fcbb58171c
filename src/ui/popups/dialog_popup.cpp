#include "ui/popups/dialog_popup.h"

#include "foundation/settings/sounds.h"

using namespace engine;

namespace ui {

const TypeOf<DialogPopup> DialogPopup::type{
    "Features.LayerThree.MessagePopUp.DialogPopup",
    {Base<BasePopup>(), Field("title", &DialogPopup::title), Field("Content", &DialogPopup::Content),
     Field("confirmButtonTitle", &DialogPopup::confirmButtonTitle),
     Field("cancelButtonTitle", &DialogPopup::cancelButtonTitle), Field("confirm", &DialogPopup::confirm),
     Field("cancel", &DialogPopup::cancel), Field("xButton", &DialogPopup::xButton)}};

void DialogPopup::OnCreate() {
    BasePopup::OnCreate();
    for (auto& button : {confirm, cancel, xButton})
        button->GetNode().SetActive(false);
    confirm->clicked.Add(this, [this] { Press(confirmButtonAction); });
    cancel->clicked.Add(this, [this] { Press(cancelButtonAction); });
    xButton->clicked.Add(this, [this] { Press({}); });
}

void DialogPopup::Press(const Callback<void()>& action) {
    Guarded("dialog action", [&] { action(); });
    Close({}, 0.1f);
}

void DialogPopup::Fill(const DialogDto& dialog, const std::string& confirm_title, const std::string& cancel_title) {
    dialog.OnSetupAction();
    foundation::PlaySound(foundation::SoundType::OpenPopup);
    title->SetText(dialog.Title);
    Content->SetText(dialog.Content);
    confirmButtonTitle->SetText(dialog.ConfirmButtonTitle == "!#" ? confirm_title : dialog.ConfirmButtonTitle);
    cancelButtonTitle->SetText(dialog.CancelButtonTitle == "!#" ? cancel_title : dialog.CancelButtonTitle);
    confirmButtonAction = dialog.ConfirmButtonAction;
    cancelButtonAction = dialog.CancelButtonAction;
    const bool confirms = confirmButtonAction.Alive(), cancels = cancelButtonAction.Alive();
    if (confirms) confirm->GetNode().SetActive(true);
    if (cancels) cancel->GetNode().SetActive(true);
    if (!confirms && !cancels) xButton->GetNode().SetActive(true);
    if (dialog.MustDisableBackgroundButton) DisableBackgroundClose();
}

}  // namespace ui

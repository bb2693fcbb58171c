/*
 * Turns a DialogDto into a dialog on the screen. OnCreate hides and connects the three buttons;
 * Fill then sets the texts, shows the buttons that have a use, and chooses the picture and the
 * look of the answers. A press goes through RunAndClose, which runs the stored action and then
 * closes. Fill only switches buttons on and never restores a removed header, so it expects a
 * freshly created popup.
 */
#include "ui/popups/dialog_popup.h"

#include "engine/kernel/strings.h"
#include "engine/view/layout.h"
#include "foundation/settings/sounds.h"
#include "ui/util/button_look.h"

using namespace engine;

namespace ui {

const TypeOf<DialogPopup> DialogPopup::type{
    "Features.LayerThree.MessagePopUp.DialogPopup",
    {Base<BasePopup>(), Field("title", &DialogPopup::title), Field("Content", &DialogPopup::Content),
     Field("picture", &DialogPopup::picture), Field("confirmButtonTitle", &DialogPopup::confirmButtonTitle),
     Field("cancelButtonTitle", &DialogPopup::cancelButtonTitle), Field("confirm", &DialogPopup::confirm),
     Field("cancel", &DialogPopup::cancel), Field("xButton", &DialogPopup::xButton)}};

Sprite PictureOf(DialogKind kind) {
    using enum DialogKind;
    switch (kind) {
    case Notice: return Sprite::Named("bell");
    case Question: return Sprite::Named("sticker_think");
    case Error: return Sprite::Named("warning");
    case Connection: return Sprite::Named("satellite_dish");
    case Coins: return Sprite::Named("coin");
    case Gems: return Sprite::Named("gem");
    case Leaving: return Sprite::Named("door");
    case Deletion: return Sprite::Named("bin");
    case GoodNews: return Sprite::Named("party");
    }
    // Reached only by a value outside the enum. The switch has no default, so compilers can warn
    // when a new kind lacks a picture.
    return {};
}

void DialogPopup::OnCreate() {
    BasePopup::OnCreate();
    for (auto& button : {confirm, cancel, xButton})
        button->GetNode().SetActive(false);
    // The action is read at the press, not here, so Fill can set it later.
    confirm->clicked.Add(this, [this] { RunAndClose(confirmButtonAction); });
    cancel->clicked.Add(this, [this] { RunAndClose(cancelButtonAction); });
    xButton->clicked.Add(this, [this] { RunAndClose({}); });
}

/// Without a title, the picture sits on the middle of the upper edge.
void DialogPopup::RemoveHeader() {
    constexpr double kPictureRises = 100, kRoomBelowPicture = 108;
    // The title's parent must hold the VerticalGroup and a child named "Picture".
    Node& panel = *title->GetNode().Parent();
    title->GetNode().SetActive(false);
    panel.Find<VerticalGroup>()->top = kRoomBelowPicture;
    Rect& picture = panel.At("Picture").rect;
    // Anchors and pivot are all centred across, so an x of 0 below means the middle of the panel.
    picture.anchorMin.x = picture.anchorMax.x = picture.pivot.x = 0.5;
    picture.position = {0, kPictureRises};
}

void DialogPopup::RunAndClose(const Callback<void()>& action) {
    Guarded("dialog action", [&] { action(); });
    Close({}, kCloseDelay);
}

/// Leaving, or giving something up, is red.
void DialogPopup::ArrangeAnswers(const DialogDto& dialog) {
    using enum DialogAnswer;
    const bool isParting = dialog.Kind == DialogKind::Leaving || dialog.Kind == DialogKind::Deletion;
    // An explicit Leaves goes before the kind. A Deletion without one makes Confirm the parting
    // answer, so cancel becomes the wanted button and confirm turns red. With Neither, confirm is
    // the wanted one and cancel is violet.
    const DialogAnswer leaves = dialog.Leaves.value_or(isParting ? Confirm : Neither);
    Node& wanted = (leaves == Confirm ? cancel : confirm)->GetNode();
    Node& other = (leaves == Confirm ? confirm : cancel)->GetNode();
    // The ui:: is needed, because the method of the same name hides the free function.
    ui::ArrangeAnswers(wanted, other, leaves == Neither ? "button.violet" : "button.red");
}

void DialogPopup::Fill(const DialogDto& dialog, const std::string& defaultConfirmTitle,
                       const std::string& defaultCancelTitle) {
    dialog.OnSetupAction();
    title->SetText(dialog.Title);
    if (IsBlank(dialog.Title)) RemoveHeader();
    Content->SetText(dialog.Content);
    // Only the exact marker is replaced; an empty title stays empty.
    confirmButtonTitle->SetText(dialog.ConfirmButtonTitle == kDefaultButtonTitle ? defaultConfirmTitle
                                                                                 : dialog.ConfirmButtonTitle);
    cancelButtonTitle->SetText(dialog.CancelButtonTitle == kDefaultButtonTitle ? defaultCancelTitle
                                                                               : dialog.CancelButtonTitle);
    confirmButtonAction = dialog.ConfirmButtonAction;
    cancelButtonAction = dialog.CancelButtonAction;
    const bool hasConfirm = confirmButtonAction.Alive();
    const bool hasCancel = cancelButtonAction.Alive();
    if (hasConfirm) confirm->GetNode().SetActive(true);
    if (hasCancel) cancel->GetNode().SetActive(true);
    // With no answer to give, the X is the button that closes the dialog.
    if (!hasConfirm && !hasCancel) xButton->GetNode().SetActive(true);
    // Without a kind and with fewer than two answers, the picture stays as the template has it.
    if (dialog.Kind)
        picture->sprite = PictureOf(*dialog.Kind);
    else if (hasConfirm && hasCancel)
        picture->sprite = PictureOf(DialogKind::Question);
    ArrangeAnswers(dialog);
    if (dialog.MustDisableBackgroundButton) DisableBackgroundClose();
}

}  // namespace ui

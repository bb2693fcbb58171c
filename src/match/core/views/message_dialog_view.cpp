/*
 * Turns the description in a MessageDialogBuilder into a dialog: Build creates the view, sets what
 * was given and adds the buttons in order, and Show also opens it. A tapped button closes the
 * dialog before its action runs.
 */
#include "match/core/views/message_dialog_view.h"

#include "engine/view/layout.h"
#include "match/core/entry/match_objects.h"
#include "ui/util/button_look.h"

using namespace engine;

namespace match {

const TypeOf<MessageDialogView> MessageDialogView::type{
    "Vorn.MessageDialogView",
    {Base<PopupView>(), Field("title", &MessageDialogView::title), Field("message", &MessageDialogView::message),
     Field("picture", &MessageDialogView::picture), Field("close", &MessageDialogView::close),
     Field("buttonContainerHorizontal", &MessageDialogView::buttonContainerHorizontal),
     Field("buttonContainerVertical", &MessageDialogView::buttonContainerVertical)}};

// The flag rules the tap beside the dialog, the button is its X; both are set here so that they
// agree.
void MessageDialogView::SetCanForceClose(bool can) {
    canForceClose = can;
    close->GetNode().SetActive(can);
}

Button& MessageDialogView::AddButton(const MessageDialogButton& button, ButtonsLayoutStyle layout) {
    using enum ButtonAssetIdentifier;
    // Some identifiers share a look. `at` below throws for one that isn't listed, so a new
    // identifier needs an entry.
    static const std::map<ButtonAssetIdentifier, std::string> looks{
        {None, "button.violet"}, {Green, "button.green"}, {LightGreen, "button.green"}, {Red, "button.red"},
        {Orange, "button.gold"}, {Blue, "button.violet"}, {Grey, "button.grey"}};
    Node& container = *(layout == ButtonsLayoutStyle::Vertical ? buttonContainerVertical : buttonContainerHorizontal);
    container.SetActive(true);
    Node& made = Templates::Build("Button_Gold", container);
    made.name = button.Text;
    made.FindOrAdd<LayoutElement>().preferred.x = 0;  // all share the width
    ui::SetButtonLook(made, looks.at(button.Background));
    made.FindBelow<Label>()->SetText(button.Text);
    auto& control = *made.Find<Button>();
    control.clicked.Add(this, [this, action = button.OnClick] {
        // ClosePopup marks the dialog as closing at once, so a second tap during the closing
        // animation, on this button or another, runs no action.
        if (IsClosing()) return;  // it has been answered
        ClosePopup();
        action();
    });
    return control;
}

MessageDialogView& MessageDialogBuilder::Build() const {
    auto& dialog = Needs<MatchScreen>()->Create<MessageDialogView>();
    if (!Title.empty()) dialog.SetTitle(Title);
    if (!Message.empty()) dialog.SetMessage(Message);
    // A given kind wins. Without one, two buttons make a question, while a single button leaves
    // the template's picture as it is.
    if (Kind || Buttons.size() > 1) dialog.SetKind(Kind.value_or(ui::DialogKind::Question));
    dialog.SetCanForceClose(CanForceClose);
    for (auto& button : Buttons)
        dialog.AddButton(button, ButtonsLayout);
    return dialog;
}

MessageDialogView& MessageDialogBuilder::Show() const {
    auto& dialog = Build();
    dialog.Show();
    return dialog;
}

}  // namespace match

#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/views/popup_view.h"
#include "ui/popups/dialog_popup.h"

namespace match {

enum class ButtonsLayoutStyle { Horizontal, Vertical };
/// What a button looks like; None is the usual one.
enum class ButtonAssetIdentifier { None = 0, Green = 10, Red = 20, Orange = 30, LightGreen = 40, Blue = 50, Grey = 60 };

struct MessageDialogButton {
    std::string Text;
    ButtonAssetIdentifier Background = ButtonAssetIdentifier::None;
    engine::Callback<void()> OnClick;
};

/// The match's dialog: a title, a message, and buttons, each of which closes it.
class MessageDialogView : public PopupView {
public:
    static const engine::TypeOf<MessageDialogView> type;
    void Show() { OpenPopup(); }
    void Hide() { ClosePopup(); }
    void SetTitle(const std::string& text) { title->SetText(text); }
    void SetMessage(const std::string& text) { message->SetText(text); }
    void SetKind(ui::DialogKind kind) { picture->sprite = ui::PictureOf(kind); }
    void SetCanForceClose(bool can);
    engine::Button& AddButton(const MessageDialogButton& button, ButtonsLayoutStyle layout);

private:
    engine::Ref<engine::Label> title, message;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Button> close;
    engine::Ref<engine::Node> buttonContainerHorizontal, buttonContainerVertical;
};

/// Describes a dialog:
///
///     MessageDialogBuilder{.Title = title, .Message = text,
///         .Buttons = {{confirm, ButtonAssetIdentifier::Green, {this, [this] { Leave(); }}}}}.Show();
struct MessageDialogBuilder {
    std::string Title, Message;
    std::optional<ui::DialogKind> Kind;  // without one, several buttons make it a question
    std::vector<MessageDialogButton> Buttons;
    ButtonsLayoutStyle ButtonsLayout = ButtonsLayoutStyle::Horizontal;
    bool CanForceClose = false;  // without a button: by a tap beside it, or its X

    MessageDialogView& Build() const;  // not shown yet
    MessageDialogView& Show() const;
};

}  // namespace match

#pragma once
#include "engine/view/button.h"
#include "engine/view/text_input.h"

namespace chat {

/// Lets a screen refuse the focus to the text input on the same node.
class ChatInputFieldPointerDownForwarder final : public engine::Component, public engine::PressHandler {
public:
    static const engine::TypeOf<ChatInputFieldPointerDownForwarder> type;
    engine::Callback<bool()> shouldBlockPointerDown;
    void OnPress(engine::Touch& touch) override;
};

/// Keeps a bar that stretches across its row no wider than the screen.
class ChatReplyBarKeptOnScreen final : public engine::Component {
public:
    static const engine::TypeOf<ChatReplyBarKeptOnScreen> type;
    static constexpr double SmallestWorthShowing = 200;
    static double WidthFor(double rowWidth, double visible, double margin);
    void OnFrame(double) override;

private:
    double margin = 16;
};

/// The composer (template Chat_Input_Bar): text, send, stickers, and the bar that says what is being answered.
class ChatInputBarVornView final : public engine::Component {
public:
    static const engine::TypeOf<ChatInputBarVornView> type;

    const std::string& CurrentText() const { return inputField->Text(); }
    void SetText(const std::string& text);
    void ClearText() { SetText(""); }
    void SetInteractable(bool interactable);
    void SetStickerButtonVisible(bool visible) { stickerButton->GetNode().SetActive(visible); }
    void SetDonateCouponButtonVisible(bool visible) { donateCouponButton->GetNode().SetActive(visible); }
    /// In UTF-16 units; 0 for none.
    void SetCharacterLimit(int limit) { inputField->limit = std::max(0, limit); }
    /// "Save" in place of "Send".
    void SetEditing(bool isEditing);
    void FocusInput() { inputField->Focus(); }
    /// Also in the next frame, when the touch or key that asked for it is over.
    void FocusForEditing();

    void ShowReply(const std::string& title, const std::string& excerpt);
    void HideReply() { replyBar->SetActive(false); }
    bool IsReplyShown() const { return replyBar->ActiveSelf(); }
    double ReplyBarHeight() const { return IsReplyShown() ? replyBar->rect.Size().y : 0; }

    engine::Event<> SendClicked, StickerButtonClicked, DonateCouponClicked, ReplyCancelled;
    engine::Event<std::string> TextEdited;
    engine::Event<> InputDeselected;
    engine::Event<> EditingKeyboardClosed;           // other than by sending
    engine::Callback<bool()> InputFieldPointerDown;  // true refuses the focus

    void OnCreate() override;

private:
    bool CanSend() const;
    void Send();
    void OnEditingEnded();
    engine::Task<> FocusNextFrame();

    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Button> sendButton, stickerButton, donateCouponButton, cancelReplyButton;
    engine::Ref<engine::Label> sendButtonLabel, replyTitleText, replyExcerptText;
    engine::Ref<engine::Node> replyBar;
    engine::Ref<engine::Image> replyIcon;
    bool sendingEnabled_ = true, suppressKeyboardClose_ = false;
};

}  // namespace chat

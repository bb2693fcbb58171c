/*
 * Runs the chat's text input and the buttons and reply bar around it, and tells the screen by
 * events what the player did. The bar sends nothing itself: Send raises SendClicked, and the
 * handler reads CurrentText and clears it if it takes the message. The send button follows both
 * the text and sendingEnabled_, so each change of either must set it again. Two helpers refuse the
 * focus when the screen says so and keep the reply bar within the screen's width.
 */
#include "chat/views/chat_input_bar_vorn_view.h"

#include "chat/domain/chat_message.h"
#include "chat/views/chat_view_helpers.h"

namespace chat {

using namespace engine;

const TypeOf<ChatInputFieldPointerDownForwarder> ChatInputFieldPointerDownForwarder::type{
    "Gloamtide.Features.Chat.ChatInputFieldPointerDownForwarder", {}};

// Needs a TextInput on the same node. The screen is asked only if the input could take the focus,
// as asking may open a prompt.
void ChatInputFieldPointerDownForwarder::OnPress(Touch& touch) {
    auto& input = *GetNode().Find<TextInput>();
    if (!input.Interactable() || !shouldBlockPointerDown.Alive() || !shouldBlockPointerDown()) return;
    input.Unfocus();
    touch.pressed = nullptr;  // the rest of this touch doesn't reach the input
    touch.dragged = nullptr;
}

const TypeOf<ChatReplyBarKeptOnScreen> ChatReplyBarKeptOnScreen::type{
    "Gloamtide.Features.Chat.ChatReplyBarKeptOnScreen", {Field("margin", &ChatReplyBarKeptOnScreen::margin)}};

// With a row of 1000, a visible width of 800 and a margin of 16, the bar gets 768. With only 100
// visible, the 68 left are raised to 200. A row of 150 stays at 150, because the inner minimum
// keeps the lower bound from passing the upper one, which std::clamp requires.
double ChatReplyBarKeptOnScreen::WidthFor(double rowWidth, double visible, double margin) {
    const double available = visible - 2 * margin;
    return available <= 0 ? rowWidth : std::clamp(available, std::min(rowWidth, SmallestWorthShowing), rowWidth);
}

void ChatReplyBarKeptOnScreen::OnFrame(double) {
    const Node& row = *GetNode().Parent();
    // Both screen edges are converted to the row's own units, so that the width is right when the
    // row is scaled.
    const double visible = std::abs(ScreenToLocal(row, {double(Screen::width), 0}).x - ScreenToLocal(row, {0, 0}).x);
    const double rowWidth = row.rect.Size().x;
    // The bar stretches with the row, so sizeDelta holds the difference: 768 in a row of 1000
    // gives -232.
    if (rowWidth > 0) GetNode().rect.sizeDelta.x = WidthFor(rowWidth, visible, margin) - rowWidth;
}

using Bar = ChatInputBarVornView;
const TypeOf<Bar> Bar::type{
    "Gloamtide.Features.Chat.ChatInputBarVornView",
    {Field("inputField", &Bar::inputField), Field("sendButton", &Bar::sendButton),
     Field("sendButtonLabel", &Bar::sendButtonLabel), Field("stickerButton", &Bar::stickerButton),
     Field("donateCouponButton", &Bar::donateCouponButton), Field("replyBar", &Bar::replyBar),
     Field("replyIcon", &Bar::replyIcon), Field("replyTitleText", &Bar::replyTitleText),
     Field("replyExcerptText", &Bar::replyExcerptText), Field("cancelReplyButton", &Bar::cancelReplyButton)}};

void ChatInputBarVornView::OnCreate() {
    sendButton->clicked.Add(this, &ChatInputBarVornView::Send);
    stickerButton->clicked.Add(this, [this] { StickerButtonClicked.Raise(); });
    donateCouponButton->clicked.Add(this, [this] { DonateCouponClicked.Raise(); });
    cancelReplyButton->clicked.Add(this, [this] {
        HideReply();
        ReplyCancelled.Raise();
    });
    inputField->changed.Add(this, [this](std::string text) {
        sendButton->interactable = CanSend();
        TextEdited.Raise(text);
    });
    inputField->submitted.Add(this, [this](std::string) {
        // Set before Send, so that the end of editing which a submit brings isn't reported as the
        // player closing the keyboard.
        suppressKeyboardClose_ = true;
        Send();
    });
    inputField->ended.Add(this, [this](std::string) { OnEditingEnded(); });
    inputField->GetNode().Find<ChatInputFieldPointerDownForwarder>()->shouldBlockPointerDown = {
        this, [this] { return InputFieldPointerDown.Alive() && InputFieldPointerDown(); }};
    sendButton->interactable = CanSend();
}

bool ChatInputBarVornView::CanSend() const { return sendingEnabled_ && !IsBlankText(CurrentText()); }

void ChatInputBarVornView::Send() {
    if (!CanSend()) return;
    // A copy, because CurrentText returns a reference to the input's own text, which a handler may
    // change. A different text afterwards is the sign that the message was taken; after a refusal
    // it is the same, and the focus is left alone.
    const std::string text = CurrentText();
    SendClicked.Raise();
    if (CurrentText() != text) FocusNextFrame().Forget();  // it went out, and the player types on
}

void ChatInputBarVornView::OnEditingEnded() {
    InputDeselected.Raise();
    const Touch* touch = Pointer::Running();
    const Node& send = sendButton->GetNode();
    const bool pressesSend = touch && send.rect.Local().Contains(touch->In(send));
    // The exchange stands first so that the flag is cleared every time, even when the touch is on
    // the send button. Otherwise it would silence a later, real closing.
    if (!std::exchange(suppressKeyboardClose_, false) && !pressesSend) EditingKeyboardClosed.Raise();
}

void ChatInputBarVornView::SetText(const std::string& text) {
    inputField->Set(text);
    sendButton->interactable = CanSend();
}

void ChatInputBarVornView::SetInteractable(bool interactable) {
    // Must be set before CanSend is asked below, which reads it.
    sendingEnabled_ = interactable;
    inputField->interactable = interactable;
    inputField->placeholder->SetKey(interactable ? "chat.input.placeholder" : "chat.input.disabled");
    stickerButton->interactable = interactable;
    donateCouponButton->interactable = interactable;
    sendButton->interactable = CanSend();
    if (!interactable) inputField->Unfocus();
}

void ChatInputBarVornView::SetEditing(bool isEditing) {
    sendButtonLabel->SetKey(isEditing ? "chat.input.save" : "chat.input.send");
    replyIcon->sprite = Sprite::Named(isEditing ? "ph_edit" : "ph_reply");
}

void ChatInputBarVornView::FocusForEditing() {
    FocusInput();
    FocusNextFrame().Forget();
}

Task<> ChatInputBarVornView::FocusNextFrame() {
    co_await NextFrame();
    // Asked again, because sending may have been switched off during the frame.
    if (inputField->Interactable()) FocusInput();
}

void ChatInputBarVornView::ShowReply(const std::string& title, const std::string& excerpt) {
    replyTitleText->SetText(title);
    replyExcerptText->SetText(ChatText::Excerpt(excerpt));
    replyBar->SetActive(true);
}

}  // namespace chat

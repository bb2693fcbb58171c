#pragma once
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"
#include "foundation/data/drafts.h"
#include "match/core/views/popup_view.h"
#include "match/flow/header/header_views.h"
#include "match/live/chat/chat_cards.h"
#include "match/live/chat/match_chat_message_view.h"

namespace match {

/// The chat after a match. It follows the newest message, unless the player has scrolled up to read.
class MatchChatPanelView final : public PopupView {
public:
    static const engine::TypeOf<MatchChatPanelView> type;
    /// Gets the trimmed text, which is never empty, and gives whether it was sent. If not, it stays in the field.
    void SetSendAction(engine::Callback<bool(std::string)> action) { onSend_ = std::move(action); }
    /// What is typed is kept under that name until it is sent.
    void KeepTyped(std::string name) { foundation::KeepTyped(*inputField, std::move(name)); }
    /// Puts a text that didn't arrive back into the field, if that is empty.
    bool GiveBack(const std::string& text);
    void StartTimer(double secondsLeft, double ofSeconds) { timer->PlayTimer(secondsLeft, ofSeconds); }
    MatchChatMessageView& AddMessageForMyself() { return BuildMessage("MatchChatMessageView"); }
    MatchChatMessageView& AddMessage() { return BuildMessage("MatchChatMessageView_Flipped"); }
    /// `build` makes the card of a message with one of the two above, when it comes into view.
    void SetCards(ChatCards::Build build) { cards_ = &ChatCards::In(*scrollRect, std::move(build)); }
    void OnMessageAdded(bool isOwnMessage);
    /// Before the whole talk is added anew.
    void ClearMessages();

    void OnCreate() override;
    void AfterFrame(double) override;

private:
    MatchChatMessageView& BuildMessage(const std::string& templateName);
    void Send();
    void ScrollToLatest();
    void SetUnreadCount(int count);
    void BeforeClose() override { inputField->Unfocus(); }

    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Button> sendButton, jumpToLatestButton;
    engine::Ref<engine::Node> chatHolder, noMessages, unreadBadge;
    engine::Ref<HeaderTimerView> timer;
    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::Label> unreadCountText;
    engine::Callback<bool(std::string)> onSend_;
    engine::Ref<ChatCards> cards_;
    bool isNearBottom_ = true;
    int messageCount_ = 0, unreadCount_ = 0;
};

}  // namespace match

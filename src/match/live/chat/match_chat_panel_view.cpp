/*
 * Runs the chat panel: it passes typed text to the send action, shows message cards and keeps
 * track of whether the player is at the newest one. Each added message either scrolls the list
 * down or raises the unread count. AfterFrame reads the scroll position again and updates the
 * badge and the jump button from it.
 */
#include "match/live/chat/match_chat_panel_view.h"

#include "engine/kernel/strings.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<MatchChatPanelView> MatchChatPanelView::type{
    "Vorn.MatchChatPanelView",
    {Base<PopupView>(), Field("inputField", &MatchChatPanelView::inputField),
     Field("sendButton", &MatchChatPanelView::sendButton),
     Field("jumpToLatestButton", &MatchChatPanelView::jumpToLatestButton),
     Field("chatHolder", &MatchChatPanelView::chatHolder), Field("noMessages", &MatchChatPanelView::noMessages),
     Field("unreadBadge", &MatchChatPanelView::unreadBadge), Field("timer", &MatchChatPanelView::timer),
     Field("scrollRect", &MatchChatPanelView::scrollRect),
     Field("unreadCountText", &MatchChatPanelView::unreadCountText)}};

constexpr double kNearBottomThreshold = 0.02;
constexpr int kMostUnreadShown = 99;

void MatchChatPanelView::OnCreate() {
    PopupView::OnCreate();
    inputField->changed.Add(this, [this](std::string text) { sendButton->interactable = !IsBlank(text); });
    inputField->submitted.Add(this, [this](std::string) { Send(); });
    sendButton->clicked.Add(this, [this] { Send(); });
    jumpToLatestButton->clicked.Add(this, [this] { ScrollToLatest(); });
}

void MatchChatPanelView::Send() {
    // Submitting from the field doesn't pass the send button, so its disabled state is no guard
    // here.
    if (IsBlank(inputField->Text())) return;
    if (onSend_(Trimmed(inputField->Text()))) inputField->Set("");
}

MatchChatMessageView& MatchChatPanelView::BuildMessage(const std::string& templateName) {
    return *Templates::Build(templateName, *chatHolder).Find<MatchChatMessageView>();
}

void MatchChatPanelView::OnMessageAdded(bool isOwnMessage) {
    noMessages->SetActive(false);
    cards_->SetCount(++messageCount_);
    // isNearBottom_ still holds what the last frame found, from before the new card made the
    // content taller.
    if (isOwnMessage || isNearBottom_)
        ScrollToLatest();
    else
        SetUnreadCount(unreadCount_ + 1);
}

void MatchChatPanelView::ClearMessages() {
    cards_->Clear();
    messageCount_ = 0;
    noMessages->SetActive(true);
    // This also sets isNearBottom_, so the messages added next are followed and not counted as
    // unread.
    ScrollToLatest();
}

bool MatchChatPanelView::GiveBack(const std::string& text) {
    if (!IsBlank(inputField->Text())) return false;
    inputField->Set(text);
    return true;
}

void MatchChatPanelView::ScrollToLatest() {
    scrollRect->Stop();
    scrollRect->SetVertical(0);
    isNearBottom_ = true;
    SetUnreadCount(0);
}

void MatchChatPanelView::SetUnreadCount(int count) {
    // AfterFrame calls this with 0 in every frame near the bottom, and this return spares the
    // views the same update.
    if (std::exchange(unreadCount_, count) == count) return;
    unreadBadge->SetActive(count > 0);
    // A count of 99 shows as 99, and 100 shows as 99+.
    unreadCountText->SetText(ui::NumberText(std::min(count, kMostUnreadShown)) + (count > kMostUnreadShown ? "+" : ""));
}

void MatchChatPanelView::AfterFrame(double) {
    // Content at most one unit taller than the view counts as not scrolling, and the player is
    // then at the bottom whatever Vertical gives.
    const bool scrolls = chatHolder->rect.Size().y > scrollRect->GetNode().rect.Size().y + 1;
    isNearBottom_ = !scrolls || scrollRect->Vertical() <= kNearBottomThreshold;
    if (isNearBottom_) SetUnreadCount(0);
    Node& jump = jumpToLatestButton->GetNode();
    if (jump.ActiveSelf() == isNearBottom_) jump.SetActive(!isNearBottom_);
}

}  // namespace match

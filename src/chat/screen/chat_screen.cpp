#include "chat/screen/chat_screen.h"

#include "engine/device/texts.h"
#include "engine/view/double_tap.h"
#include "foundation/application/look_again.h"
#include "foundation/screens/back_key.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"

namespace chat {

using namespace engine;

const TypeOf<ChatScreen> ChatScreen::type{
    "Gloamtide.Features.Chat.ChatScreen",
    {Field("messageList", &ChatScreen::messageList), Field("inputBar", &ChatScreen::inputBar),
     Field("stickerPicker", &ChatScreen::stickerPicker), Field("emptyState", &ChatScreen::emptyState),
     Field("loadingState", &ChatScreen::loadingState), Field("failedState", &ChatScreen::failedState),
     Field("retryButton", &ChatScreen::retryButton)}};

void ChatScreen::Show(ChatConversation& chat) {
    chat_ = &chat;
    if (!inventory_) inventory_ = Make<GeneralPurposeChatStickerInventoryProvider>();
    stickerPicker->Setup(stickerRenderer_);
    messageList->Setup(stickerRenderer_);
    messageList->ConfigurePageSize(chat.Session.PageSize());
    timeline_.emplace(chat.TimelinePresenter, *messageList, chat.Session.PageSize());
    reactionChoices_.emplace(*messageList, chat.LogTag);
    SubscribeToChat();
    SubscribeToList();
    SubscribeToComposer();
    foundation::CloseOnBack(this, [this] { return IsInSight() && CloseOnTop(); });
    reactionChoices_->SetTypes(chat.ReactionTypes());
    OnComposerChanged();
    RefreshTimeline(Scroll::ToBottom);
    FollowDays().Forget();
}

/// A page that the player has left goes on, unseen.
bool ChatScreen::IsInSight() const {
    const Canvas* page = CanvasOf(GetNode());
    return GetNode().Active() && (!page || page->SwitchedOn());
}

/// Today's talk becomes yesterday's, also while nobody writes.
Task<> ChatScreen::FollowDays() {
    constexpr double kSeconds = 10;
    const auto today = [] {
        return foundation::ToSolarDate(foundation::ToLocal(foundation::Utility::GetDateTimeUtc()));
    };
    for (auto shown = today();;) {
        co_await RealSeconds(kSeconds);
        const auto now = today();
        if (std::exchange(shown, now) != now) showNews_.Ask();
    }
}

/// What lies over the messages, if something does.
bool ChatScreen::CloseOnTop() {
    if (messageList->CloseMenu()) return true;
    if (messageList->IsSelecting()) {
        messageList->CancelSelection();
        return true;
    }
    const bool picks = stickerPicker->IsVisible();
    if (picks) stickerPicker->Hide();
    return picks;
}

void ChatScreen::SubscribeToChat() {
    chat_->isOnScreen = {this, &ChatScreen::IsInSight};
    chat_->Session.isReadingBack = {this, [this] { return GetNode().Active() && !FollowsNews(); }};
    chat_->Session.Changed.Add(this, [this] {
        scrollsToNews_ |= !isPaging_ && FollowsNews();
        showNews_.Ask();
    });
    chat_->Session.Cleared.Add(this, [this] { stickerPicker->Hide(); });
    chat_->HistoryStateChanged.Add(this, [this] {
        RefreshEmptyState();
        chat_->ReturnUnsentText();
    });
    chat_->ComposerChanged.Add(this, &ChatScreen::OnComposerChanged);
    chat_->ReactionTypesChanged.Add(this, [this] {
        reactionChoices_->SetTypes(chat_->ReactionTypes());
        RefreshTimeline(Scroll::Hold);
    });
    retryButton->clicked.Add(this, &ChatScreen::LoadNewest);
    foundation::Listen<foundation::LookAgain>(this, [this] {
        if (chat_ && chat_->HistoryState() == ChatHistoryState::Failed) LoadNewest();
    });
}

void ChatScreen::SubscribeToList() {
    auto& list = *messageList;
    list.ScrolledToTop.Add(this, &ChatScreen::OnScrolledToTop);
    list.AtBottomChanged.Add(this, &ChatScreen::OnAtBottomChanged);
    list.ScrollMovementChanged.Add(this, [this](ChatViewportMovement way) { timeline_->SetViewportMovement(way); });
    list.ScrollToBottomClicked.Add(this, [this] {
        if (chat_->Session.HasNewerMessagesAvailable())
            LoadNewest();
        else
            RefreshTimeline(Scroll::ToBottom);
    });
    list.ReplyTargetClicked.Add(this, [this](std::string id) { OnReplyTargetClicked(id).Forget(); });
    list.ReplyClicked.Add(this, &ChatScreen::OnReplyClicked);
    list.EditClicked.Add(this, &ChatScreen::OnEditClicked);
    list.DeleteClicked.Add(this, [this](std::string id) { AskToDelete({id}); });
    list.DeleteSelectedClicked.Add(this, [this](std::vector<std::string> ids) { AskToDelete(std::move(ids)); });
    list.ReactionClicked.Add(this, [this](std::string id, std::string slug) { chat_->ReactAsync(id, slug).Forget(); });
    list.CopyClicked.Add(this, [this](std::string text) { chat_->CopyInputPort.Copy(text); });
}

void ChatScreen::SubscribeToComposer() {
    inputBar->TextEdited.Add(this, [this](std::string text) { chat_->Write(std::move(text)); });
    inputBar->SendClicked.Add(this, &ChatScreen::SendTyped);
    inputBar->InputFieldPointerDown = {this, &ChatScreen::LacksPhoneNumber};
    inputBar->StickerButtonClicked.Add(this, &ChatScreen::OnStickerButtonClicked);
    inputBar->ReplyCancelled.Add(this, &ChatScreen::OnReplyCancelled);
    stickerPicker->StickerSelected.Add(this, [this](const ChatStickerOption& sticker) {
        if (!LacksPhoneNumber()) SendSticker(sticker);
    });
}

Task<> ChatScreen::ReportFailure(Task<> work, std::string what) {
    try {
        co_await work;
    } catch (const Cancelled&) {  // the account has ended
    } catch (const std::exception& error) {
        foundation::LogWarning("{}{}: {}", chat_ ? chat_->LogTag : "", what, error.what());
        if (!failedState->ActiveSelf()) ShowChatTrouble();
    }
}

void ChatScreen::Refresh() {
    RefreshComposer();
    if (!chat_->Availability().IsSendingEnabled) stickerPicker->Hide();
    RefreshTimeline(Scroll::Hold);
}

// History

bool ChatScreen::FollowsNews() const {
    return chat_ && messageList->IsAtBottom() && (!timeline_->HasNewerMessagesAvailable() || chat_->IsCatchingUp());
}

void ChatScreen::RefreshTimeline(Scroll scroll) {
    if (!chat_) return;
    const bool followed = std::exchange(scrollsToNews_, false);
    const bool toBottom = scroll == Scroll::ToBottom || followed || (scroll == Scroll::Follow && FollowsNews());
    const bool animated = toBottom && timeline_->VisibleItemCount() > 0;
    timeline_->Refresh(chat_->Session, chat_->CurrentParticipantId(),
                       {.scrollToBottom = toBottom, .animatedScroll = animated});
    RefreshEmptyState();
    chat_->ReturnUnsentText();
}

void ChatScreen::ShowNews() { RefreshTimeline(Scroll::Hold); }

void ChatScreen::RefreshEmptyState() {
    if (!chat_) return;
    const bool isEmpty = showsListState_ && chat_->Session.Timeline().empty();
    emptyState->SetActive(isEmpty && chat_->HistoryState() == ChatHistoryState::Ready);
    loadingState->SetActive(isEmpty && chat_->HistoryState() == ChatHistoryState::Loading);
    failedState->SetActive(isEmpty && chat_->HistoryState() == ChatHistoryState::Failed);
}

void ChatScreen::SetListStateShown(bool shown) {
    showsListState_ = shown;
    RefreshEmptyState();
}

void ChatScreen::LoadNewest() { LoadNewestAsync().Forget(); }

Task<> ChatScreen::LoadNewestAsync() {
    const bool jumps = chat_->Session.HasNewerMessagesAvailable();
    co_await ReportFailure(chat_->LoadNewestAsync(), "Newest messages not loaded");
    RefreshTimeline(jumps ? Scroll::ToBottom : Scroll::Follow);
}

void ChatScreen::OnScrolledToTop() {
    LoadPage(timeline_->TryGetOldestVisibleServerMessageId(), ChatHistoryDirection::Previous).Forget();
}

Task<> ChatScreen::LoadPage(std::optional<ChatServerMessageId> boundary, ChatHistoryDirection direction) {
    if (!boundary || std::exchange(isPaging_, true)) co_return;
    const bool older = direction == ChatHistoryDirection::Previous;
    co_await ReportFailure(Navigate(*boundary, direction),
                           older ? "Older messages not loaded" : "Newer messages not loaded");
    isPaging_ = false;
    SyncAtBottom();
}

Task<> ChatScreen::Navigate(ChatServerMessageId boundary, ChatHistoryDirection direction) {
    const auto result = co_await chat_->LoadPageAsync(boundary, direction);
    co_await messageList->Prepare(timeline_->ComingItems(chat_->Session, chat_->CurrentParticipantId(), direction));
    // Where the server has nothing newer, the session may still hold events or unsent messages below the window.
    const bool older = direction == ChatHistoryDirection::Previous;
    timeline_->Navigate(chat_->Session, chat_->CurrentParticipantId(), direction,
                        older ? result : ChatPageNavigationResult::FromCache());
}

// The end of a window that isn't the newest must not make the presenter jump to the newest rows.
void ChatScreen::SyncAtBottom() {
    timeline_->SetAtBottom(messageList->IsAtBottom() && !timeline_->HasNewerMessagesAvailable());
}

void ChatScreen::OnAtBottomChanged(bool atBottom) {
    const bool hasNewer = timeline_->HasNewerMessagesAvailable();
    timeline_->SetAtBottom(atBottom && !hasNewer);
    if (!atBottom || !hasNewer || isPaging_) return;
    if (const auto newest = timeline_->TryGetNewestVisibleServerMessageId())
        LoadPage(newest, ChatHistoryDirection::Next).Forget();
    else  // a window of events only moves on through what the session holds
        timeline_->Navigate(chat_->Session, chat_->CurrentParticipantId(), ChatHistoryDirection::Next,
                            ChatPageNavigationResult::FromCache());
}

Task<> ChatScreen::OnReplyTargetClicked(std::string id) {
    if (std::exchange(isPaging_, true)) co_return;
    co_await ReportFailure(RevealReplyTarget(id), "Reply target unavailable");
    isPaging_ = false;
    SyncAtBottom();
}

Task<> ChatScreen::RevealReplyTarget(std::string id) {
    if (!co_await chat_->EnsureReplyTargetAsync(id)) co_return ShowChatToast("chat.reply.unavailable");
    scrollsToNews_ = false;  // of a message that has just come
    if (messageList->JumpToReplyTarget(id)) co_return;
    timeline_->RevealMessage(chat_->Session, chat_->CurrentParticipantId(), id);
    messageList->JumpToReplyTarget(id);
}

// Writing

void ChatScreen::OnComposerChanged() {
    if (!chat_) return;
    RefreshComposer();
    if (inputBar->CurrentText() != chat_->Written()) inputBar->SetText(chat_->Written());
}

void ChatScreen::RefreshComposer() {
    const auto composer = ChatComposerPresenter::Present(chat_->ComposerState, chat_->Availability());
    inputBar->SetInteractable(composer.IsSendingEnabled);
    inputBar->SetEditing(composer.IsEditing);
    inputBar->SetCharacterLimit(composer.IsEditing || !chat_->SplitsLongTexts ? chat_->MaxMessageLength : 0);
    if (composer.IsEditing)
        inputBar->ShowReply(Texts::Get("chat.editing"), composer.DraftText);
    else if (const auto& quote = chat_->ReplyingTo())
        inputBar->ShowReply(Texts::Get("chat.reply.to", {quote->AuthorName}),
                            quote->IsSticker ? Texts::Get("chat.sticker") : quote->Excerpt);
    else
        inputBar->HideReply();
    messageList->SetExtraBottomInset(inputBar->ReplyBarHeight());
}

void ChatScreen::SendTyped() {
    RefreshComposer();  // the server may have switched sending off
    if (!chat_->Availability().IsSendingEnabled || LacksPhoneNumber()) return;
    const std::string text = inputBar->CurrentText();
    if (chat_->IsEditing()) {
        ForgetClicked(inputBar->GetNode());  // a second tap isn't meant to send what was typed before
        return ReportFailure(chat_->SubmitEditAsync(text), "Message not edited").Forget();
    }
    if (IsBlankText(text)) return;
    inputBar->ClearText();  // at once, so that what is typed while the request is out stays
    SendText(text);
}

void ChatScreen::SendText(std::string text) {
    Sending.Raise();
    FinishSending(chat_->SendTypedTextAsync(std::move(text))).Forget();
}

void ChatScreen::SendSticker(const ChatStickerOption& sticker) {
    Sending.Raise();
    FinishSending(chat_->SendStickerAsync(sticker.CurrencyId, sticker.CurrencyName, sticker.StickerSlug)).Forget();
}

Task<> ChatScreen::FinishSending(Task<> sending) {
    RefreshTimeline(Scroll::ToBottom);
    co_await ReportFailure(sending, "Message not sent");
    // It was sent from far back in the history, and stands after a gap.
    if (chat_ && chat_->Session.HasNewerMessagesAvailable()) co_await LoadNewestAsync();
}

void ChatScreen::OnReplyClicked(std::string id) {
    if (!LacksPhoneNumber() && chat_->BeginReply(id)) inputBar->FocusInput();
}

void ChatScreen::OnEditClicked(std::string id) {
    if (!LacksPhoneNumber() && chat_->BeginEditing(id)) inputBar->FocusForEditing();
}

// The bar shows an edit over a reply.
void ChatScreen::OnReplyCancelled() {
    if (!chat_->IsEditing()) return chat_->CancelReply();
    chat_->CancelEditing();
    chat_->ReturnUnsentText();
}

void ChatScreen::OnStickerButtonClicked() {
    if (isLoadingStickers_ || LacksPhoneNumber()) return;
    if (openStickers.Alive()) return openStickers();
    if (stickerPicker->IsVisible())
        stickerPicker->Hide();
    else
        ShowStickers().Forget();
}

Task<> ChatScreen::ShowStickers() {
    auto loading = inventory_->LoadAsync();
    isLoadingStickers_ = true;
    co_await loading.Finished();
    isLoadingStickers_ = false;
    try {
        stickerPicker->SetStickers(co_await loading);
        stickerPicker->Show();
    } catch (const std::runtime_error& error) {
        foundation::LogWarning("{}Loading sticker inventory failed: {}", chat_->LogTag, error.what());
        ShowChatTrouble();
    }
}

// Message actions

void ChatScreen::AskToDelete(std::vector<std::string> ids, std::optional<ChatDeletionQuestion> question) {
    ChatMessages messages;
    for (const std::string& id : ids)
        if (const ChatMessage* message = chat_->FindConfirmed(id)) messages.push_back(*message);
    if (messages.empty() || isAskingToDelete_) return;
    if (!question) question = chat_->AskBeforeDeleting(messages);
    ConfirmAndDelete(std::move(messages), *question).Forget();
}

Task<> ChatScreen::ConfirmAndDelete(ChatMessages messages, ChatDeletionQuestion question) {
    auto answer = ConfirmChatDeletion(question);
    isAskingToDelete_ = true;
    co_await answer.Finished();
    isAskingToDelete_ = false;
    const ChatDeletionAnswer choice = co_await answer;
    if (choice == ChatDeletionAnswer::Keep) co_return;
    messageList->CancelSelection();
    co_await ReportFailure(chat_->FinishDeletingAsync(messages, choice == ChatDeletionAnswer::DeleteForEverybody),
                           messages.size() == 1 ? "Message not deleted" : "The picked messages were not deleted");
}

}  // namespace chat

/*
 * Turns the signals of the message list and the composer into requests to chat_, then brings
 * timeline_, the list and the reply bar back in line with the answer. The two subscribe methods
 * hand the player's taps to the handlers below them, and the loading, sending and deleting run as
 * tasks started with Forget. LoadPage and JumpToReplyTarget share paging_, so one of them at a
 * time moves the window of visible messages. Sending, replying, editing and opening the stickers
 * stop early when phoneNumberGate->Refresh() returns true.
 */
#include "account/lookup/show_profile_requested.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/util/log.h"
#include "social/direct/screen/create_chat_view_social_service.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace social {

using namespace engine;
using namespace chat;

namespace {

// An empty text is dropped before the use case is built, so it neither replaces what is on the
// clipboard nor brings up a toast.
void CopyDirectMessage(std::string text) {
    VornChatClipboardGateway clipboard;
    CopyChatMessageToastOutputPort toasts;
    if (!text.empty()) CopyChatMessageUseCase{clipboard, toasts}.Copy(text);
}

// A blank name picks the key that needs none, so the question is not shown with a gap where the
// name would stand.
std::string DeleteForPeerQuestion(const std::string& peerName) {
    return Texts::Get(IsBlankText(peerName) ? "direct_chat.delete.for_peer" : "direct_chat.delete.for_named",
                      {peerName});
}

}  // namespace

void CreateChatView_SocialService::SubscribeToList() {
    auto& list = *messageList;
    // The oldest visible message that has a server id is the boundary. If just unsent messages are
    // visible there is none, and LoadPage returns at once.
    list.ScrolledToTop.Add(this, [this] {
        LoadPage(timeline_->TryGetOldestVisibleServerMessageId(), ChatHistoryDirection::Previous).Forget();
    });
    list.AtBottomChanged.Add(this, &CreateChatView_SocialService::OnAtBottomChanged);
    list.ScrollMovementChanged.Add(this, [this](ChatViewportMovement way) { timeline_->SetViewportMovement(way); });
    list.ScrollToBottomClicked.Add(this, [this] {
        // When the session ends before the newest messages, scrolling alone would stop at the
        // wrong place, so they are fetched first. LoadNewest reads the same flag and does the
        // scrolling itself.
        if (chat_->Session.HasNewerMessagesAvailable())
            LoadNewest().Forget();
        else
            RefreshTimeline(Scroll::ToBottom);
    });
    list.ReplyClicked.Add(this, &CreateChatView_SocialService::OnReplyClicked);
    list.ReplyTargetClicked.Add(this, [this](std::string id) { JumpToReplyTarget(id).Forget(); });
    list.EditClicked.Add(this, &CreateChatView_SocialService::OnEditClicked);
    list.DeleteClicked.Add(this, [this](std::string id) { ConfirmDeletion({id}); });
    list.DeleteForMeClicked.Add(this, &CreateChatView_SocialService::OnDeleteForMeClicked);
    list.DeleteSelectedClicked.Add(this, &CreateChatView_SocialService::ConfirmDeletion);
    list.ReactionClicked.Add(this, [this](std::string id, std::string slug) { chat_->ReactAsync(id, slug).Forget(); });
    list.ReportClicked.Add(this, &CreateChatView_SocialService::OnReportClicked);
    list.CopyClicked.Add(this, CopyDirectMessage);
    retryButton->clicked.Add(this, [this] { LoadNewest().Forget(); });
}

void CreateChatView_SocialService::SubscribeToComposer() {
    inputBar->SendClicked.Add(this, &CreateChatView_SocialService::OnSend);
    // Touching the field already runs the gate's check, so the player meets it before typing a
    // text that OnSend would hold back.
    inputBar->InputFieldPointerDown = {phoneNumberGate.Get(), &SocialChatPhoneNumberGate::Refresh};
    inputBar->TextEdited.Add(this, [this](std::string text) {
        // Changing an old message is not announced to the peer as typing, nor is text entered
        // while writing is not allowed.
        if (!chat_->IsEditing() && CanWrite()) typing_->TextChanged(text);
    });
    inputBar->InputDeselected.Add(this, [this] { typing_->Stop(); });
    inputBar->ReplyCancelled.Add(this, &CreateChatView_SocialService::EndReplyOrEdit);
    inputBar->StickerButtonClicked.Add(this, &CreateChatView_SocialService::OnStickerButtonClicked);
    startChatButton->clicked.Add(this, &CreateChatView_SocialService::OnStartChat);
    stickerPicker->StickerSelected.Add(this, [this](const ChatStickerOption& sticker) {
        if (phoneNumberGate->Refresh()) return;
        Send(chat_->SendStickerAsync(sticker.CurrencyId, sticker.CurrencyName, sticker.StickerSlug)).Forget();
    });
    // A refused sticker shows that the picker offers something the player doesn't own. The picker
    // closes, and its next opening asks stickerInventory_ again.
    chat_->Refused.Add(this, [this](const DirectChatApiException& refusal) {
        if (refusal.Is(DirectChatErrorCodes::StickerNotOwned)) stickerPicker->Hide();
    });
    chat_->EditingEnded.Add(this, &CreateChatView_SocialService::OnEditingEnded);
}

// History

Task<> CreateChatView_SocialService::LoadNewest() {
    // Must be read before the load, which changes the answer: afterwards nothing would tell that
    // the player came from far back and has to be taken to the bottom.
    const bool jumps = chat_->Session.HasNewerMessagesAvailable();
    stateWithoutMessages_ = ui::ListState::Loading;
    RefreshEmptyState();
    try {
        co_await chat_->LoadNewestAsync();
        stateWithoutMessages_ = ui::ListState::Empty;
    } catch (const DirectChatApiException& error) {
        WarnOfFailure("Newest messages not loaded", error);
        stateWithoutMessages_ = ui::ListState::Failed;
        // The Failed state is meant for a list without messages. With messages on screen the
        // player would not learn of the failure, hence the toast.
        if (!chat_->Session.Timeline().empty()) ShowChatToast("chat.toast.failed");
    }
    RefreshTimeline(jumps ? Scroll::ToBottom : Scroll::Follow);
}

Task<> CreateChatView_SocialService::LoadPage(std::optional<ChatServerMessageId> boundary,
                                              ChatHistoryDirection direction) {
    // The boundary has to be tested first. The exchange sets paging_, so in the other order a call
    // without a boundary would return with the flag set and block all later paging.
    if (!boundary || std::exchange(paging_, true)) co_return;
    const bool older = direction == ChatHistoryDirection::Previous;
    try {
        const auto result = co_await chat_->LoadPageAsync(*boundary, direction);
        // The rows about to appear are prepared and waited for while the old window still stands;
        // Navigate moves the window after that.
        auto preparing =
            messageList->Prepare(timeline_->ComingItems(chat_->Session, chat_->CurrentParticipantId(), direction));
        co_await preparing;
        // Where the server has nothing newer, the session may still hold unsent messages below the window.
        timeline_->Navigate(chat_->Session, chat_->CurrentParticipantId(), direction,
                            older ? result : ChatPageNavigationResult::FromCache());
    } catch (const DirectChatApiException& error) {
        WarnOfFailure(older ? "Older messages not loaded" : "Newer messages not loaded", error);
        ShowChatToast("chat.toast.failed");
    }
    // Reached after a caught refusal too, so a failed load leaves paging free for the next try.
    // The window may have moved, so whether its end is the real bottom is worked out again.
    paging_ = false;
    SyncAtBottom();
}

// The end of a window that isn't the newest must not make the presenter jump to the newest rows.
void CreateChatView_SocialService::SyncAtBottom() {
    timeline_->SetAtBottom(messageList->IsAtBottom() && !timeline_->HasNewerMessagesAvailable());
}

// Reaching the end of an older window means "load more", not "at the bottom". If the window ends
// at message 50 and newer ones exist, the presenter is told false and the page after 50 is
// requested.
void CreateChatView_SocialService::OnAtBottomChanged(bool atBottom) {
    const bool hasNewer = timeline_->HasNewerMessagesAvailable();
    timeline_->SetAtBottom(atBottom && !hasNewer);
    if (atBottom && hasNewer)
        LoadPage(timeline_->TryGetNewestVisibleServerMessageId(), ChatHistoryDirection::Next).Forget();
}

// Has three outcomes: a target that can't be had gives a toast, a revealed one is scrolled to, and
// one that RevealMessage declines changes nothing on the list. It holds paging_ throughout, since
// a page arriving meanwhile would move the window under the jump.
Task<> CreateChatView_SocialService::JumpToReplyTarget(std::string id) {
    if (std::exchange(paging_, true)) co_return;
    try {
        if (!co_await chat_->EnsureReplyTargetAsync(id))
            ShowChatToast("chat.reply.unavailable");
        else if (timeline_->RevealMessage(chat_->Session, chat_->CurrentParticipantId(), id))
            messageList->JumpToReplyTarget(id);
    } catch (const DirectChatApiException& error) {
        WarnOfFailure("Reply target unavailable", error);
        ShowChatToast("chat.toast.failed");
    }
    paging_ = false;
    SyncAtBottom();
}

// Writing

void CreateChatView_SocialService::OnSend() {
    if (!chat_ || phoneNumberGate->Refresh()) return;
    const std::string text = inputBar->CurrentText();
    // An edit leaves here before the blank check, so even a blank text reaches SubmitEditAsync.
    // The field is not cleared either, because OnEditingEnded puts the earlier draft back into it.
    if (chat_->IsEditing()) return WarnOnFailure(chat_->SubmitEditAsync(text), "Message not edited").Forget();
    if (IsBlankText(text)) return;
    typing_->Stop();
    inputBar->ClearText();
    Send(chat_->SendLongTextAsync(text, Settings().max_message_length)).Forget();
}

Task<> CreateChatView_SocialService::Send(Task<> sending) {
    // The exchange lets the event out for the first message alone; later sends find the flag
    // already set.
    if (!std::exchange(hasSentMessageInChat_, true)) foundation::Raise(analytics::OnSendMessageInChatAfterGame(), this);
    ShowReplyBar();
    // The list goes to the bottom before the server has answered, so the player isn't kept waiting
    // for the network.
    RefreshTimeline(Scroll::ToBottom);
    auto sent = WarnOnFailure(sending, "Message not sent");
    // The conversation may be gone once this wait is over, so chat_ is tested again before its
    // session is read.
    co_await sent;
    // It was sent from far back in the history, and stands after a gap.
    if (chat_ && chat_->Session.HasNewerMessagesAvailable()) LoadNewest().Forget();
}

void CreateChatView_SocialService::OnStartChat() {
    if (!CanWrite() || !chat_->Session.Timeline().empty() || phoneNumberGate->Refresh()) return;
    Send(chat_->SendTextAsync(Texts::Get("direct_chat.greeting"))).Forget();
}

void CreateChatView_SocialService::OnStickerButtonClicked() {
    // The picker is still hidden while its stickers load, so without this flag a second tap would
    // start a second load.
    if (loadingStickers_ || phoneNumberGate->Refresh()) return;
    if (stickerPicker->IsVisible())
        stickerPicker->Hide();
    else
        ShowStickers().Forget();
}

Task<> CreateChatView_SocialService::ShowStickers() {
    loadingStickers_ = true;
    try {
        stickerPicker->SetStickers(co_await stickerInventory_.LoadAsync());
        stickerPicker->Show();
    } catch (const std::runtime_error& error) {
        foundation::LogWarning("[SocialChat] Loading sticker inventory failed: {}", error.what());
        ShowChatToast("chat.toast.failed");
    }
    // Stands after the catch, so the button works again when the inventory could not be loaded.
    loadingStickers_ = false;
}

void CreateChatView_SocialService::OnReplyClicked(std::string id) {
    if (phoneNumberGate->Refresh() || !chat_->BeginReply(id)) return;
    ShowReplyBar();
    inputBar->FocusInput();
}

// Keeps the player's unsent draft through a chain of edits. With "hello" in the field, editing A
// saves "hello"; going on to B finds wasEditing true and saves nothing, as the field now holds A's
// text. wasEditing has to be read before BeginEditing changes it.
void CreateChatView_SocialService::OnEditClicked(std::string id) {
    const bool wasEditing = chat_->IsEditing();
    if (phoneNumberGate->Refresh() || !chat_->BeginEditing(id)) return;
    if (!wasEditing) textBeforeEditing_ = inputBar->CurrentText();
    // Text changes are not reported during an edit, so a typing state begun earlier is ended here.
    typing_->Stop();
    ShowReplyBar();
    inputBar->SetText(chat_->EditingDraft());
    inputBar->FocusForEditing();
}

// ShowReplyBar comes first because it takes off the edit's character limit; the draft coming back
// may be longer than one message. The exchange empties the store, so the draft is given back once.
void CreateChatView_SocialService::OnEditingEnded() {
    ShowReplyBar();
    inputBar->SetText(std::exchange(textBeforeEditing_, ""));
}

void CreateChatView_SocialService::EndReplyOrEdit() {
    chat_->CancelReply();
    chat_->CancelEditing();
    ShowReplyBar();
}

// An edit takes precedence over a quoted reply. The inset is set last, when the bar has its final
// height, so that the bar doesn't cover the lowest messages.
void CreateChatView_SocialService::ShowReplyBar() {
    const bool isEditing = chat_->IsEditing();
    inputBar->SetEditing(isEditing);
    inputBar->SetCharacterLimit(isEditing ? Settings().max_message_length : 0);  // a new text is cut into messages
    if (isEditing)
        inputBar->ShowReply(Texts::Get("chat.editing"), chat_->EditingDraft());
    else if (const auto& quote = chat_->ReplyingTo())
        inputBar->ShowReply(Texts::Get("chat.reply.to", {quote->AuthorName}), quote->Excerpt);
    else
        inputBar->HideReply();
    messageList->SetExtraBottomInset(inputBar->ReplyBarHeight());
}

// Message actions

void CreateChatView_SocialService::ConfirmDeletion(std::vector<std::string> ids) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    // Messages the server has not confirmed are dropped before counting: of three picked with one
    // unsent, the question speaks of 2. If none is left, no question is asked.
    std::erase_if(ids, [this](const std::string& id) { return !chat_->FindConfirmed(id); });
    if (ids.empty() || deleteConfirmation_) return;
    const std::string several =
        Texts::Get("direct_chat.delete.several", {ChatText::LocalDigits(std::to_string(ids.size()))});
    ShowDeleteConfirmation(ids, ids.size() == 1 ? std::string(PopupTexts::message_ChatDeleteConfirmation) : several);
    // Deleting for the peer is offered when all the messages are the player's own; one from the
    // peer withdraws the offer. The lookups can be dereferenced because the filter above removed
    // ids that aren't found.
    if (std::ranges::all_of(ids, [this](const std::string& id) { return chat_->IsMine(*chat_->FindConfirmed(id)); }))
        deleteConfirmation_->WithOption(DeleteForPeerQuestion(dto.Chat->name));
}

void CreateChatView_SocialService::OnDeleteForMeClicked(std::string id) {
    if (!chat_->FindConfirmed(id) || deleteConfirmation_) return;
    ShowDeleteConfirmation({id}, Texts::Get("direct_chat.delete.for_me"));
}

void CreateChatView_SocialService::ShowDeleteConfirmation(const std::vector<std::string>& ids, std::string question) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    // The ids are copied, since the popup is answered long after this call. The tick is read at
    // the moment of confirming, as the option is added after this method returns.
    const auto confirm = [this, ids] { Delete(ids, deleteConfirmation_->OptionIsTicked()).Forget(); };
    deleteConfirmation_ = &ui::Popup_Message::Show({.Title = PopupTexts::title_ChatDelete,
                                                    .Content = std::move(question),
                                                    .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ChatDelete,
                                                    .CancelButtonTitle = PopupTexts::cancelButtonTitle_ChatDelete,
                                                    .ConfirmButtonAction = {this, confirm},
                                                    .CancelButtonAction = [] {},
                                                    .MustDisableBackgroundButton = true});
    deleteConfirmation_->DisableBackButton();
}

// One message for both sides goes to DeleteAsync, five for both sides to DeleteForEveryoneAsync,
// and a deletion for the player alone to DeleteForMeAsync. A single message that is no longer
// found by the time of confirming takes the batch call, which needs just its id.
Task<> CreateChatView_SocialService::Delete(std::vector<std::string> ids, bool forBothSides) {
    messageList->CancelSelection();
    const int limit = Settings().hide_batch_limit;
    const ChatMessage* only = ids.size() == 1 ? chat_->FindConfirmed(ids.front()) : nullptr;
    if (forBothSides && only) return WarnOnFailure(chat_->DeleteAsync(*only), "Message not deleted");
    return WarnOnFailure(forBothSides ? chat_->DeleteForEveryoneAsync(ids, limit) : chat_->DeleteForMeAsync(ids, limit),
                         "The picked messages were not deleted");
}

void CreateChatView_SocialService::OnReportClicked(std::string id) {
    if (!chat_->FindConfirmed(id)) return;
    // The message is copied into the callback, because the session may have changed by the time a
    // reason is picked.
    const auto report = [this, message = *chat_->FindConfirmed(id)](std::string reason) {
        WarnOnFailure(chat_->ReportWithReasonAsync(message, reason), "Report not sent").Forget();
    };
    reportReasons->Show({this, report});
}

void CreateChatView_SocialService::OpenPeerProfile() {
    if (PeerId() > 0) foundation::Raise(account::ShowProfileRequested(PeerId(), /*notFromChatView=*/false));
}

}  // namespace social

/*
 * Connects the clan chat's views to the chat context: clicks and scrolling go to the input ports,
 * and changes of the session come back as a redrawn timeline. OnStart finds the context, builds
 * the timeline presenter over the message list, and only then subscribes, because the handlers use
 * both. Loading, sending, editing, reporting and deleting pass through RunOperationAsync, which
 * counts them in operationsInFlight_ and leaves in scrollOnChange_ how the list moves when the
 * session changes meanwhile. The composer shows an edit, a reply or neither, and
 * ApplyComposerPresentation redraws it after each change of that state.
 */
#include "chat/screen/chat_screen_vorn_binder.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/util/log.h"

namespace chat {

using namespace engine;
using foundation::LogWarning;

using Binder = ChatScreenVornBinder;
// Only `bootstrap` is optional, because EnsureContext can look for one on the nodes above.
const TypeOf<Binder> Binder::type{
    "Gloamtide.Features.Chat.ChatScreenVornBinder",
    {Optional("bootstrap", &Binder::bootstrap), Field("loadNewestOnStart", &Binder::loadNewestOnStart),
     Field("messageList", &Binder::messageList), Field("inputBar", &Binder::inputBar),
     Field("stickerPicker", &Binder::stickerPicker), Field("emptyState", &Binder::emptyState),
     Field("loadingState", &Binder::loadingState), Field("failedState", &Binder::failedState),
     Field("retryButton", &Binder::retryButton)}};

// Order matters here: the context comes first, and timeline_ and reactionChoices_ must exist
// before Subscribe, since the handlers dereference them without a check. An inventory given
// through SetStickerInventory before the start is kept.
void ChatScreenVornBinder::OnStart() {
    EnsureContext();
    if (!stickerInventoryProvider_) stickerInventoryProvider_ = Make<GeneralPurposeChatStickerInventoryProvider>();
    stickerPicker->Setup(stickerRenderer_);
    messageList->Setup(stickerRenderer_);
    messageList->SetPresence(context_->MembersPresence());
    messageList->ConfigurePageSize(context_->Session.PageSize());
    timeline_.emplace(context_->TimelinePresenter, *messageList, context_->Session.PageSize());
    reactionChoices_.emplace(*messageList);
    Subscribe();
    ApplyComposerPresentation();
    RefreshTimeline(Scroll::Follow);

    // When the lifecycle owns the first history, this screen doesn't load it. The reactions then
    // wait for the Opened event, unless the chat is already open.
    const bool loadsItself = !context_->LifecycleOwnsInitialHistory();
    if (loadsItself || context_->IsOpen()) LoadReactionChoicesAsync().Forget();
    if (loadsItself && loadNewestOnStart) LoadNewest();
}

// Takes the bootstrap that was set, or else the nearest one above, and initializes it only if it
// has no context yet. A missing bootstrap throws, so the rest of OnStart can count on one.
void ChatScreenVornBinder::EnsureContext() {
    if (!bootstrap) bootstrap = GetNode().FindAbove<ChatFeatureBootstrap>();
    if (!bootstrap) throw std::logic_error("ChatFeatureBootstrap is required.");
    if (!bootstrap->Context()) bootstrap->Initialize();
    context_ = bootstrap->Context();
}

void ChatScreenVornBinder::Subscribe() {
    // The scroll is read when the event comes, not when subscribing, so each change follows the
    // operation that runs at that moment.
    context_->Session.Changed.Add(this, [this] { RefreshTimeline(scrollOnChange_); });
    context_->Session.Cleared.Add(this, [this] {
        // The reply goes first: EndEditing redraws the composer, and would otherwise show the
        // quote of a message from the cleared session.
        replyingTo_.reset();
        if (!context_) return;
        EndEditing();
        stickerPicker->Hide();
    });
    context_->HistoryStateChanged.Add(this, &Binder::ShowListState);
    // Asking again after a reconnection is cheap: LoadReactionChoicesAsync returns at once if the
    // choices were already received or are on their way.
    context_->SocketReconnected.Add(this, [this] { LoadReactionChoicesAsync().Forget(); });
    context_->Opened.Add(this, [this] {
        ApplyComposerPresentation();
        LoadReactionChoicesAsync().Forget();
    });
    App::paused.Add(this, &Binder::OnApplicationPause);
    retryButton->clicked.Add(this, &Binder::LoadNewest);
    SubscribeToList();
    SubscribeToComposer();
}

void ChatScreenVornBinder::SubscribeToList() {
    auto& list = *messageList;
    list.ScrolledToTop.Add(this, &Binder::OnScrolledToTop);
    list.AtBottomChanged.Add(this, &Binder::OnAtBottomChanged);
    list.ScrollMovementChanged.Add(this, [this](ChatViewportMovement way) { timeline_->SetViewportMovement(way); });
    list.ScrollToBottomClicked.Add(this, &Binder::OnScrollToBottomClicked);
    list.ReplyClicked.Add(this, &Binder::OnReplyClicked);
    list.ReplyTargetClicked.Add(this, &Binder::OnReplyTargetClicked);
    list.EditClicked.Add(this, &Binder::OnEditClicked);
    list.ReportClicked.Add(this, &Binder::OnReportClicked);
    list.ReactionClicked.Add(this, &Binder::OnReactionClicked);
    list.DeleteClicked.Add(this, [this](std::string id) { ConfirmAndDelete({id}, false).Forget(); });
    list.DeleteSelectedClicked.Add(this,
                                   [this](std::vector<std::string> ids) { ConfirmAndDelete(ids, true).Forget(); });
    list.CopyClicked.Add(this, [this](std::string text) { context_->CopyInputPort.Copy(text); });
    list.AvatarClicked.Add(this, [this](int authorId) { context_->OpenUserProfileInputPort.OpenProfile(authorId); });
}

void ChatScreenVornBinder::SubscribeToComposer() {
    inputBar->SendClicked.Add(this, &Binder::OnSendClicked);
    // A single callback and not an event, because the bar needs an answer: true keeps the focus
    // away from the input.
    inputBar->InputFieldPointerDown = {this, &Binder::RefuseWithoutPhone};
    inputBar->StickerButtonClicked.Add(this, &Binder::OnStickerButtonClicked);
    inputBar->ReplyCancelled.Add(this, &Binder::OnReplyCancelled);
    inputBar->DonateCouponClicked.Add(
        this, [this] { context_->DonateCouponToClanMembersInputPort.ShowCouponDonationUnavailable(); });
    stickerPicker->StickerSelected.Add(this, [this](const ChatStickerOption& option) {
        // The busy check stands first, so that a tap during another operation is dropped without
        // opening the phone prompt.
        if (operationsInFlight_ || RefuseWithoutPhone()) return;
        RunOperationAsync({this, [this, option] { return SendSticker(option); }}, Scroll::Follow).Forget();
    });
}

// Runs one operation and handles its failure, so callers can forget the task. The count doesn't
// refuse anything by itself: callers that must not overlap check operationsInFlight_ before they
// come here, while a report comes in regardless.
Task<> ChatScreenVornBinder::RunOperationAsync(Operation operation, Scroll scroll) {
    ++operationsInFlight_;
    // Set before the operation starts, since the session may change as early as its first step.
    scrollOnChange_ = scroll;
    try {
        co_await operation();
    } catch (const Cancelled&) {  // the account has ended
    } catch (const std::exception& error) {
        LogWarning("[Chat] An operation failed: {}", error.what());
        // The failed state already tells the player about the failure, so the toast is only for
        // when that isn't on screen.
        if (!failedState->ActiveSelf()) ShowChatToast("chat.toast.failed");
    }
    scrollOnChange_ = Scroll::Follow;
    // The pending flag is read and cleared only when the last operation ends. With two running,
    // the first to finish takes the count from 2 to 1 and leaves the catching up to the second.
    if (--operationsInFlight_ == 0 && context_ && std::exchange(resumeHistoryPending_, false)) StartResumeHistory();
}

// Redraws the window of messages and decides whether the list goes to its end. Follow moves it
// only if the player is at the bottom and the window reaches the newest messages, or a catch-up is
// filling them in. A player who has scrolled up to read therefore stays there, while ToBottom
// moves the list in any case.
void ChatScreenVornBinder::RefreshTimeline(Scroll scroll) {
    if (!context_) return;
    const bool showsNewest = !timeline_->HasNewerMessagesAvailable() || context_->CatchUp.IsFilling();
    const bool follows = scroll == Scroll::Follow && messageList->IsAtBottom() && showsNewest;
    const bool toBottom = scroll == Scroll::ToBottom || follows;
    timeline_->Refresh(context_->Session, context_->CurrentParticipantId,
                       {.scrollToBottom = toBottom, .animatedScroll = toBottom});
    ShowListState();
}

// The three states stand in for an empty timeline only, so a failed or running load never covers
// messages that are already there. The history has one state at a time, hence at most one of the
// nodes is active.
void ChatScreenVornBinder::ShowListState() {
    const bool isEmpty = context_->Session.Timeline().empty();
    emptyState->SetActive(isEmpty && context_->HistoryState() == ChatHistoryState::Ready);
    loadingState->SetActive(isEmpty && context_->HistoryState() == ChatHistoryState::Loading);
    failedState->SetActive(isEmpty && context_->HistoryState() == ChatHistoryState::Failed);
}

// History

void ChatScreenVornBinder::LoadNewest() {
    // A tap on retry while something else runs is dropped, not queued.
    if (operationsInFlight_) return;
    RunOperationAsync({this, [this] { return context_->LoadNewestAsync(); }}, Scroll::ToBottom).Forget();
}

void ChatScreenVornBinder::OnScrolledToTop() {
    // The oldest message with a server id is the boundary to load from. Without one, as in a
    // window of unsent messages or events, there is nothing to ask the server for.
    const auto oldest = timeline_->TryGetOldestVisibleServerMessageId();
    if (operationsInFlight_ || !oldest) return;
    auto load = [this, oldest] { return LoadPage(*oldest, ChatHistoryDirection::Previous); };
    RunOperationAsync({this, load}, Scroll::Hold).Forget();
}

void ChatScreenVornBinder::OnAtBottomChanged(bool atBottom) {
    // The end of a window that isn't the newest must not make the presenter jump to the newest rows.
    const bool hasNewer = timeline_->HasNewerMessagesAvailable();
    // While newer messages exist beyond the window, the presenter is told that it isn't at the
    // bottom, even when the list is.
    timeline_->SetAtBottom(atBottom && !hasNewer);
    const auto newest = timeline_->TryGetNewestVisibleServerMessageId();
    if (!atBottom || !hasNewer || operationsInFlight_) return;
    if (!newest) {  // a window of clan events only moves on through what the session holds
        timeline_->Navigate(context_->Session, context_->CurrentParticipantId, ChatHistoryDirection::Next,
                            ChatPageNavigationResult::FromCache());
        return;
    }
    auto load = [this, newest] { return LoadPage(*newest, ChatHistoryDirection::Next); };
    RunOperationAsync({this, load}, Scroll::Hold).Forget();
}

// Moves the window by one page: asks for the page beyond `boundary`, lets the list prepare the
// items that are coming, and then navigates. Both callers use Scroll::Hold, so changes of the
// session during the load don't move the list.
Task<> ChatScreenVornBinder::LoadPage(ChatServerMessageId boundary, ChatHistoryDirection direction) {
    const bool older = direction == ChatHistoryDirection::Previous;
    const auto result = co_await (older ? context_->LoadPreviousInputPort.LoadPreviousAsync(boundary)
                                        : context_->LoadNextInputPort.LoadNextAsync(boundary));
    // Awaited before Navigate, so that the window moves only once the list has finished preparing.
    auto preparing =
        messageList->Prepare(timeline_->ComingItems(context_->Session, context_->CurrentParticipantId, direction));
    co_await preparing;
    // Where the server has nothing newer, the session may still hold events or unsent messages below the window.
    timeline_->Navigate(context_->Session, context_->CurrentParticipantId, direction,
                        older ? result : ChatPageNavigationResult::FromCache());
    // The window has moved, so the earlier answer may be out of date: the end of the list now
    // counts as the bottom only if nothing newer is left.
    timeline_->SetAtBottom(messageList->IsAtBottom() && !timeline_->HasNewerMessagesAvailable());
}

void ChatScreenVornBinder::OnScrollToBottomClicked() {
    // If the session lacks the newest messages, scrolling alone would stop at the end of an old
    // window, so they are loaded first. Otherwise a redraw is enough.
    if (context_->Session.HasNewerMessagesAvailable())
        LoadNewest();
    else
        RefreshTimeline(Scroll::ToBottom);
}

// Tries the rows on show first. If the target isn't among them, the window is moved to it within
// what the session holds, and the jump is tried again. Nothing is fetched, so a target that the
// session can't reveal ends in a toast.
void ChatScreenVornBinder::OnReplyTargetClicked(std::string id) {
    if (!messageList->JumpToReplyTarget(id)) {
        if (!timeline_->RevealMessage(context_->Session, context_->CurrentParticipantId, id))
            return ShowChatToast("chat.reply.unavailable");
        messageList->JumpToReplyTarget(id);
    }
    timeline_->SetAtBottom(messageList->IsAtBottom() && !timeline_->HasNewerMessagesAvailable());
}

void ChatScreenVornBinder::OnApplicationPause(bool paused) {
    // A chat whose history belongs to the lifecycle has nothing to catch up on until it is open.
    if (!context_ || (context_->LifecycleOwnsInitialHistory() && !context_->IsOpen())) return;
    if (paused)
        context_->ResumeHistoryInputPort.CapturePrePauseBoundary();
    else
        StartResumeHistory();
}

void ChatScreenVornBinder::StartResumeHistory() {
    // Catching up is put off and not dropped: RunOperationAsync calls this again when the running
    // operations are done. Several requests in that time become one.
    resumeHistoryPending_ = operationsInFlight_ > 0;
    if (resumeHistoryPending_) return;
    RunOperationAsync({this, [this] { return context_->ResumeHistoryInputPort.ResumeAsync(); }}, Scroll::Follow)
        .Forget();
}

// Composer

void ChatScreenVornBinder::ApplyComposerPresentation() {
    // Redraws the composer from the state alone, so it can be called at any time and repeatedly.
    // An edit wins over a reply, but replyingTo_ stays, and its quote returns when the edit ends.
    const auto composer =
        ChatComposerPresenter::Present(context_->ComposerState, context_->SendingAvailabilityProvider.Availability());
    inputBar->SetInteractable(composer.IsSendingEnabled);
    inputBar->SetEditing(composer.IsEditing);
    if (composer.IsEditing) {
        inputBar->ShowReply(Texts::Get("chat.editing"), composer.DraftText);
    } else if (replyingTo_) {
        const auto quote = ReplyQuoteOf(*replyingTo_);
        inputBar->ShowReply(Texts::Get("chat.reply.to", {quote.AuthorName}),
                            quote.IsSticker ? Texts::Get("chat.sticker") : quote.Excerpt);
    } else {
        inputBar->HideReply();
    }
    // Must come after the bar is shown or hidden, because its height is 0 while it is hidden.
    messageList->SetExtraBottomInset(inputBar->ReplyBarHeight());
}

// Returns true if the action must stop, after showing the prompt. Callers put it last in their
// conditions, so the prompt appears only when nothing else stands in the way.
bool ChatScreenVornBinder::RefuseWithoutPhone() {
    if (context_->PhoneVerificationProvider.HasVerifiedPhoneNumber()) return false;
    ShowPhoneRegistrationPrompt(GetNode());
    return true;
}

void ChatScreenVornBinder::OnSendClicked() {
    ApplyComposerPresentation();  // the server may have switched sending off
    if (!context_->SendingAvailabilityProvider.Availability().IsSendingEnabled) return;
    if (operationsInFlight_ || RefuseWithoutPhone()) return;
    if (editingMessage_) {
        // The message and the text are copied now, since the player can change both while the
        // request is out. The edit itself stays open until SaveEdit succeeds.
        const EditChatMessageCommand edit{*editingMessage_, inputBar->CurrentText()};
        return RunOperationAsync({this, [this, edit] { return SaveEdit(edit); }}, Scroll::Follow).Forget();
    }
    SendTextMessageCommand command{inputBar->CurrentText()};
    // Takes the reply out of the composer along with building the command, so the redraw below
    // hides the bar and the next message doesn't quote it again.
    if (const auto quoted = std::exchange(replyingTo_, std::nullopt)) command.ReplyTo = ReplyQuoteOf(*quoted);
    ApplyComposerPresentation();
    RunOperationAsync({this, [this, command] { return SendText(command); }}, Scroll::Follow).Forget();
}

// The input is cleared at once, so that what is typed while the request is out stays.
Task<> ChatScreenVornBinder::SendText(SendTextMessageCommand command) {
    inputBar->ClearText();
    try {
        co_await FinishSending(context_->SendTextInputPort.SendTextAsync(command));
    } catch (...) {
        // Gives the text back after a failure, unless the player has begun another message, which
        // must not be overwritten. The error goes on to RunOperationAsync for the log and the
        // toast.
        if (inputBar->CurrentText().empty()) inputBar->SetText(command.Text);
        throw;
    }
}

Task<> ChatScreenVornBinder::SendSticker(ChatStickerOption option) {
    return FinishSending(
        context_->SendStickerInputPort.SendStickerAsync({option.CurrencyId, option.CurrencyName, option.StickerSlug}));
}

Task<> ChatScreenVornBinder::FinishSending(Task<> sending) {
    // Goes to the bottom before waiting, so the player doesn't stay up in the history until the
    // server answers.
    RefreshTimeline(Scroll::ToBottom);
    co_await sending;
    if (!context_->Session.HasNewerMessagesAvailable()) co_return;
    // It was sent from far back in the history, and stands after a gap.
    scrollOnChange_ = Scroll::ToBottom;
    co_await context_->LoadNewestAsync().Finished();
}

Task<> ChatScreenVornBinder::SaveEdit(EditChatMessageCommand command) {
    if (!co_await context_->EditInputPort.EditAsync(command)) co_return ShowChatToast("chat.toast.edit_failed");
    // The player may have moved on to another message while this one was being saved, and that
    // edit must stay open.
    if (editingMessage_ && editingMessage_->ServerMessageId == command.Message.ServerMessageId) EndEditing();
}

void ChatScreenVornBinder::OnReplyClicked(std::string id) {
    const ChatMessage* message = context_->Session.FindConfirmed(id);
    if (!message || RefuseWithoutPhone()) return;
    // Set before EndEditing, whose redraw then shows the new quote. It is a copy, so it doesn't
    // depend on the session keeping the message.
    replyingTo_ = *message;
    EndEditing();
    inputBar->FocusInput();
}

void ChatScreenVornBinder::OnEditClicked(std::string id) {
    const ChatMessage* message = context_->Session.FindConfirmed(id);
    if (!message) return;
    context_->BeginEditingInputPort.BeginEditing(*message);
    // Saves the unsent text only when no edit is open. Going from one edit straight to another
    // would otherwise save the first one's draft as if it were the player's own message.
    if (!editingMessage_) textBeforeEditing_ = inputBar->CurrentText();
    editingMessage_ = *message;
    ApplyComposerPresentation();
    inputBar->SetText(context_->ComposerState.DraftText());
    inputBar->FocusForEditing();
}

// Leaves editing and brings back the text from before it: with "hello" typed, editing "old" and
// cancelling puts "hello" back. If no edit is open, the input keeps its text, so this can be
// called at any time.
void ChatScreenVornBinder::EndEditing() {
    if (std::exchange(editingMessage_, std::nullopt)) inputBar->SetText(std::exchange(textBeforeEditing_, ""));
    context_->ComposerState.CancelEditing();
    ApplyComposerPresentation();
}

// The bar shows an edit over a reply, and its button ends the one that it shows.
void ChatScreenVornBinder::OnReplyCancelled() {
    if (!editingMessage_) replyingTo_.reset();
    EndEditing();
}

void ChatScreenVornBinder::OnStickerButtonClicked() {
    if (stickerInventoryLoadInFlight_ || RefuseWithoutPhone()) return;
    if (stickerPicker->IsVisible())
        stickerPicker->Hide();
    else
        LoadAndShowStickerPickerAsync().Forget();
}

// The flag makes the button ignore taps during the load. After a failure the options stay empty,
// and the picker still opens, without stickers.
Task<> ChatScreenVornBinder::LoadAndShowStickerPickerAsync() {
    stickerInventoryLoadInFlight_ = true;
    std::vector<ChatStickerOption> options;
    try {
        options = co_await stickerInventoryProvider_->LoadAsync();
    } catch (const std::exception& error) {
        LogWarning("[Chat] Loading sticker inventory failed: {}", error.what());
        ShowChatToast("chat.toast.failed");
    }
    stickerInventoryLoadInFlight_ = false;
    stickerPicker->SetStickers(options);
    stickerPicker->Show();
}

// Message actions

void ChatScreenVornBinder::OnReportClicked(std::string id) {
    const ChatMessage* found = context_->Session.FindConfirmed(id);
    if (!found) return;
    // A report may start beside another operation, so it passes on the present scroll instead of
    // choosing one. The message is copied, because the pointer is into the session's own data.
    auto report = [this, message = *found] { return context_->ReportInputPort.ReportAsync(message); };
    RunOperationAsync({this, report}, scrollOnChange_).Forget();
}

// Messages that the session no longer knows as confirmed are left out, and if none remain, nothing
// is asked. The flag keeps a second question from opening over the first, and since
// operationsInFlight_ isn't raised until the answer, other operations can run while the popup is
// open.
Task<> ChatScreenVornBinder::ConfirmAndDelete(std::vector<std::string> ids, bool isSelection) {
    ChatMessages messages;
    for (auto& id : ids)
        if (const ChatMessage* message = context_->Session.FindConfirmed(id)) messages.push_back(*message);
    if (operationsInFlight_ || deleteConfirmationInFlight_ || messages.empty()) co_return;

    auto confirmed = ConfirmChatDeletion(int(messages.size()));
    deleteConfirmationInFlight_ = true;
    co_await confirmed.Finished();
    deleteConfirmationInFlight_ = false;
    if (!co_await confirmed) co_return;

    auto erase = [this, messages, isSelection] {
        return isSelection ? DeleteSelectedAsync(messages) : context_->DeleteInputPort.DeleteAsync(messages.front());
    };
    RunOperationAsync({this, erase}, scrollOnChange_).Forget();
}

// Deletes one after another. A logic_error skips only its own message, while another exception
// ends the loop and reaches RunOperationAsync. There is one toast for the whole selection, and one
// success is enough: with three picked and one deleted, it reports success.
Task<> ChatScreenVornBinder::DeleteSelectedAsync(ChatMessages messages) {
    context_->DeleteSelectedOutcome.Reset();
    for (auto& message : messages) {
        try {
            co_await context_->DeleteSelectedInputPort.DeleteAsync(message);
        } catch (const std::logic_error& error) {
            LogWarning("[Chat] A picked message was not deleted: {}", error.what());
        }
    }
    messageList->CancelSelection();
    DeleteChatMessageToastOutputPort toasts;
    if (context_->DeleteSelectedOutcome.Succeeded > 0)
        toasts.ShowDeleteSucceeded(*messages.front().ServerMessageId);
    else
        toasts.ShowDeleteFailed(*messages.front().ServerMessageId);
}

Task<> ChatScreenVornBinder::LoadReactionChoicesAsync() {
    // The flag is raised before the request, so events that arrive together cause one load. It
    // isn't raised if there is no catalogue.
    if (!context_->ReactionCatalogue || std::exchange(reactionChoicesRequested_, true)) co_return;
    try {
        const auto types = co_await context_->ReactionCatalogue->LoadAsync();
        reactionChoicesRequested_ = !types.empty();  // a gateway gives none after a failure
        reactionChoices_->SetTypes(types);
    } catch (const std::exception& error) {
        reactionChoicesRequested_ = false;  // the next opening tries again
        LogWarning("[ClanChat] The reactions on offer were not read: {}", error.what());
    }
}

void ChatScreenVornBinder::OnReactionClicked(std::string id, std::string reaction) {
    // Reactions don't go through RunOperationAsync, so they work during a load or a send. A
    // message without a server id can't be reacted to.
    if (!context_->ReactInputPort || id.empty()) return;
    context_->ReactInputPort->ReactAsync({ChatServerMessageId(id), reaction}).Forget();
}

}  // namespace chat

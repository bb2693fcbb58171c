/*
 * Runs one conversation's composer and keeps what the player writes until the server has it. Text
 * moves from the input (typed_ or edit_) to the session's pending messages or to editsOut_, and on
 * failure to unsentTexts_, from where ReturnUnsentText puts it back into the input. StoreTexts
 * writes all these places into one draft, and the session's events trigger it. Nothing is stored
 * until KeepUnsentTextsAs has set a name and an account.
 */
#include "chat/runtime/chat_conversation.h"

#include "chat/views/chat_view_helpers.h"
#include "engine/device/texts.h"
#include "foundation/data/drafts.h"
#include "ui/texts/message_popup_texts.h"

namespace chat {

using engine::Task;

namespace {

std::string DraftOfChat(const std::string& name) { return "chat " + name; }

std::string SentAt(const ChatMessage& message) {
    const std::string* time = message.FindMetadata(ChatSentTime::Key);
    return time ? *time : "";
}

// The message must be a text, since AsText() is dereferenced. TextBefore and SentAt are kept so
// that ResumeEditing can rebuild the message when it is no longer loaded.
UnsentText EditOf(const ChatMessage& message, std::string text) {
    return {.Text = std::move(text),
            .Edits = message.ServerMessageId,
            .TextBefore = message.AsText()->Text,
            .SentAt = SentAt(message)};
}

}  // namespace

ChatConversation::ChatConversation(ChatHistorySettings historySettings, ChatParticipantId me, std::string logTag)
    : LogTag(std::move(logTag)), Session(historySettings), participant_(me) {
    Session.Cleared.Add(this, &ChatConversation::OnCleared);
    Session.Removed.Add(this, &ChatConversation::OnRemoved);
    Session.SendingFailed.Add(this, &ChatConversation::KeepUnsentText);
    Session.Changed.Add(this, [this] {
        // Arrived texts are withdrawn before storing, or the draft would keep texts the server
        // already has.
        WithdrawArrivedTexts();
        StoreTexts();
        if (!IsSending()) Settled.Raise();
    });
    foundation::WhenAccountEnds({this, [this] {
                                     // DropPending comes first, so that whatever its handlers add
                                     // to unsentTexts_ is cleared as well.
                                     DropPending();
                                     typed_.clear();
                                     unsentTexts_.clear();
                                     editsOut_.clear();
                                 }});
}

// History

Task<> ChatConversation::LoadNewestAsync() {
    SetHistoryState(ChatHistoryState::Loading);
    try {
        co_await LoadNewestPage();
    } catch (...) {
        // The state is set before the error goes on to the caller, so the history doesn't stay at
        // Loading, which would hold back ReturnUnsentText.
        SetHistoryState(ChatHistoryState::Failed);
        throw;
    }
    SetHistoryState(ChatHistoryState::Ready);
}

void ChatConversation::SetHistoryState(ChatHistoryState state) {
    historyState_ = state;
    HistoryStateChanged.Raise();
}

// Writing

bool ChatConversation::BeginReply(const std::string& id) {
    const ChatMessage* message = FindConfirmed(id);
    if (!message || !Availability().IsSendingEnabled) return false;
    CancelEditing();
    replyingTo_ = QuoteOf(*message);
    ComposerChanged.Raise();
    return true;
}

std::optional<ChatMessageReply> ChatConversation::TakeReply() {
    auto reply = std::exchange(replyingTo_, std::nullopt);
    if (reply) ComposerChanged.Raise();
    return reply;
}

bool ChatConversation::BeginEditing(const std::string& id) {
    const ChatMessage* message = FindConfirmed(id);
    if (!message || !IsMine(*message) || !message->AsText() || !Availability().IsSendingEnabled) return false;
    Edit(*message);
    return true;
}

void ChatConversation::Edit(const ChatMessage& message) {
    BeginEditingInputPort.BeginEditing(message);
    // A copy, so the edit survives when the message leaves the timeline. edit_ starts as the old
    // text, and comparing the two later tells whether the player changed anything.
    editing_ = message;
    edit_ = message.AsText()->Text;
    ComposerChanged.Raise();
}

void ChatConversation::CancelEditing() {
    if (!std::exchange(editing_, std::nullopt)) return;
    ComposerState.CancelEditing();
    ComposerChanged.Raise();
}

void ChatConversation::SuspendEditing() {
    // Must come before CancelEditing, which empties editing_. An unchanged or blank edit is not
    // worth keeping.
    if (editing_ && edit_ != editing_->AsText()->Text && !IsBlankText(edit_))
        unsentTexts_.insert(unsentTexts_.begin(), EditOf(*editing_, edit_));
    CancelEditing();
}

void ChatConversation::OnCleared() {
    historyState_ = ChatHistoryState::Ready;
    returned_.reset();
    CancelReply();
    CancelEditing();
}

/// What was written to change it becomes a text of its own.
void ChatConversation::OnRemoved(const ChatServerMessageId& id) {
    if (replyingTo_ && replyingTo_->MessageId == id) CancelReply();
    const bool isEdited = editing_ && editing_->ServerMessageId == id;
    // The open edit first moves into unsentTexts_, where the loop cuts its link to the removed
    // message. Only then can ReturnUnsentText bring it back as a new text instead of an edit.
    if (isEdited) SuspendEditing();
    for (UnsentText& unsent : unsentTexts_)
        if (unsent.Edits == id) unsent = {.Text = unsent.Text};
    if (isEdited) ReturnUnsentText();
}

Task<> ChatConversation::SubmitEditAsync(std::string text) {
    if (!editing_) co_return;
    const ChatMessage message = *editing_;
    CancelEditing();
    // Each edit gets the previous one to wait for, so two quick edits of a message reach the
    // server in the order they were submitted. A copy of the task is awaited, because a later edit
    // replaces lastEdit_.
    lastEdit_ = Finish(SaveEdit(message, std::move(text), lastEdit_));
    co_await Task<>(*lastEdit_);
}

Task<> ChatConversation::SaveEdit(ChatMessage message, std::string text, std::optional<Task<>> editBefore) {
    // Remembered to see after the waits whether the player has typed something else meanwhile.
    const std::string typedBefore = typed_;
    // Listed and stored before the first wait, so the text is in the draft while the server is
    // being asked.
    editsOut_.push_back(EditOf(message, text));
    StoreTexts();
    if (editBefore) co_await editBefore->Finished();
    // Looked up only after the wait, as the earlier edit may have changed the message.
    const ChatMessage* present = FindConfirmed(message.ServerMessageId->Value);  // none when it was paged out
    std::exception_ptr failure;
    bool isAccepted = false;
    try {
        isAccepted = co_await EditAsync({present ? *present : message, text});
    } catch (...) {
        // Held back until the text is safely kept again, then rethrown at the end.
        failure = std::current_exception();
    }
    const auto isThis = [&](const UnsentText& edit) {
        return edit.Edits == message.ServerMessageId && edit.Text == text;
    };
    if (std::erase_if(editsOut_, isThis) == 0) co_return;  // the account or the clan has changed
    if (isAccepted) co_return StoreTexts();
    const UnsentText refused = EditOf(message, std::move(text));
    // A refused edit reopens only if the chat is on screen and the input is as it was; otherwise
    // it waits at the front of unsentTexts_.
    const bool isInputFree = isOnScreen.Alive() && typed_ == typedBefore;
    if (!isInputFree || !ResumeEditing(refused)) unsentTexts_.insert(unsentTexts_.begin(), refused);
    StoreTexts();
    if (isInputFree) ReturnUnsentText();
    if (failure) std::rethrow_exception(failure);
}

bool ChatConversation::ResumeEditing(const UnsentText& edit) {
    if (editing_ || !edit.Edits || !Availability().IsSendingEnabled) return false;
    const std::string& id = edit.Edits->Value;
    // A message older than the loaded timeline can't be found, so it is rebuilt from what was kept
    // with the edit. One that is missing for another reason fails in BeginEditing.
    if (!FindConfirmed(id) && IsOlderThanTimeline(edit))
        Edit(ChatMessage::Confirmed(*edit.Edits, ChatClientMessageId("server:" + id), CurrentParticipantId(),
                                    TextChatContent(edit.TextBefore), {{ChatSentTime::Key, edit.SentAt}}));
    else if (!BeginEditing(id))
        return false;
    // Edit has just set edit_ to the message's old text. With "Hi" as the message and "Hi all" as
    // the kept edit, this line restores "Hi all".
    edit_ = edit.Text;
    ComposerChanged.Raise();
    return true;
}

bool ChatConversation::IsOlderThanTimeline(const UnsentText& edit) const {
    const auto sent = foundation::ParseDateTime(edit.SentAt);
    const auto& timeline = Session.Timeline();
    return sent && !timeline.empty() && sent < foundation::ParseDateTime(SentAt(timeline.front()));
}

Task<> ChatConversation::Finish(Task<> work) {
    ++callsOut_;
    // Waits for the end first and takes the result last, so the count falls and Settled is raised
    // before a failure is passed on.
    co_await work.Finished();
    --callsOut_;
    if (!IsSending()) Settled.Raise();
    co_await work;
}

// What is written is kept until the server has it

UnsentTexts ChatConversation::KeptUnder(const std::string& name) {
    return foundation::DraftOf<UnsentTexts>(DraftOfChat(name));
}

void ChatConversation::KeepUnsentTextsAs(const std::string& name) {
    if (name != name_ || !account_.Alive()) {
        // Runs while name_ is still the old one, so texts stored by its handlers don't land under
        // the new name.
        DropPending();
        name_ = name;
        account_ = foundation::AccountLifetime().Life();
        unsentTexts_ = KeptUnder(name);
        editsOut_.clear();
    }
    isLeft_ = false;
}

void ChatConversation::StoreTexts() const {
    if (name_.empty() || !account_.Alive()) return;
    // ReturnUnsentText takes from the front of the list, so after a reload the input's text comes
    // back first, then pending messages, edits under way and older unsent texts.
    UnsentTexts texts = InInputBar();
    std::optional<ChatServerMessageId> before;
    for (const ChatMessage& message : Session.Timeline()) {
        // Each pending text is stored with the last confirmed message above it: after message 7, a
        // pending "Hi" gets 7; with none above, it gets nothing.
        if (message.ServerMessageId) before = message.ServerMessageId;
        if (message.DeliveryState == ChatMessageDeliveryState::Pending && message.AsText())
            texts.push_back({message.AsText()->Text, message.Reply, message.ClientMessageId, {}, before});
    }
    texts.insert(texts.end(), editsOut_.begin(), editsOut_.end());
    texts.insert(texts.end(), unsentTexts_.begin(), unsentTexts_.end());
    foundation::KeepDraft(DraftOfChat(name_), engine::ToJson(texts));
}

UnsentTexts ChatConversation::InInputBar() const {
    UnsentTexts texts;
    if (editing_ && edit_ != editing_->AsText()->Text && !IsBlankText(edit_)) texts.push_back(EditOf(*editing_, edit_));
    if (IsBlankText(typed_)) return texts;
    // The old client id goes only with the unchanged text. If "Hi" was returned and the input now
    // reads "Hi!", it counts as a new message.
    const bool isReturned = returned_ && returned_->Text == typed_;
    texts.push_back({typed_, replyingTo_, isReturned ? returned_->ClientId : std::nullopt});
    return texts;
}

void ChatConversation::Write(std::string text) {
    (editing_ ? edit_ : typed_) = std::move(text);
    StoreTexts();
}

void ChatConversation::PutAway() {
    // Taken before the lines below empty the input and the reply it refers to.
    const UnsentTexts written = InInputBar();
    unsentTexts_.insert(unsentTexts_.begin(), written.begin(), written.end());
    typed_.clear();
    returned_.reset();
    CancelEditing();
    CancelReply();
    ComposerChanged.Raise();
    StoreTexts();
}

void ChatConversation::Leave() {
    PutAway();
    // Stops ReturnUnsentText from refilling the input until KeepUnsentTextsAs is called again.
    isLeft_ = true;
}

// What is still on its way belongs to the name, or the account, until now.
void ChatConversation::DropPending() {
    // Loops over a copy, as marking messages may change the timeline.
    for (const ChatMessage& message : ChatMessages(Session.Timeline()))
        Session.MarkPendingFailed(message.ClientMessageId);
    if (!Session.Timeline().empty()) Session.Clear();
}

void ChatConversation::KeepUnsentText(const ChatMessage& message) {
    if (message.AsText()) unsentTexts_.push_back({message.AsText()->Text, message.Reply, message.ClientMessageId});
    StoreTexts();
    // No toast while the session is still sending others, or when the player can see the chat.
    if (!IsSeen() && !Session.IsSending() && account_.Alive()) ShowChatToast("chat.toast.not_sent");
}

void ChatConversation::GiveBack(std::string text) {
    const auto clientId = TakeIdOfReturned(text);
    unsentTexts_.insert(unsentTexts_.begin(), {std::move(text), replyingTo_, clientId});
    StoreTexts();
}

std::optional<ChatClientMessageId> ChatConversation::TakeIdOfReturned(const std::string& text) {
    // returned_ is emptied in every case. Unchanged text keeps its id, so HasArrived can still
    // match it; changed text gets none, and the failed message it came from leaves the session.
    const auto returned = std::exchange(returned_, std::nullopt);
    if (!returned || returned->Text == text) return returned ? returned->ClientId : std::nullopt;
    if (returned->ClientId) Session.RemoveFailed(*returned->ClientId);
    return std::nullopt;
}

bool ChatConversation::HasArrived(const UnsentText& unsent) const {
    return std::ranges::any_of(Session.Timeline(), [&](const ChatMessage& message) {
        if (!message.ServerMessageId) return false;
        // A new message is known by its client id. An edit has arrived only when the message
        // already reads as the edit wanted.
        if (!unsent.Edits) return unsent.ClientId == message.ClientMessageId;
        return unsent.Edits == message.ServerMessageId && message.AsText() && message.AsText()->Text == unsent.Text;
    });
}

// Only the answer to them was lost.
void ChatConversation::WithdrawArrivedTexts() {
    std::erase_if(unsentTexts_, [this](const UnsentText& unsent) { return HasArrived(unsent); });
    if (!returned_ || !HasArrived(*returned_)) return;
    if (std::exchange(returned_, std::nullopt)->Text != typed_) return;  // the player has changed it
    typed_.clear();
    replyingTo_.reset();
    ComposerChanged.Raise();
}

void ChatConversation::ReturnUnsentText() {
    const bool isInputFree = !editing_ && typed_.empty() && Availability().IsSendingEnabled;
    if (isLeft_ || !isInputFree || unsentTexts_.empty()) return;
    const UnsentText unsent = unsentTexts_.front();
    // While such a page is loading, the text might turn out to have arrived, so it waits.
    const bool needsPage = unsent.ClientId || unsent.Edits;  // which may hold it, or what it edits
    if (needsPage && historyState_ == ChatHistoryState::Loading) return;
    if (unsent.Edits && Session.Timeline().empty()) return;  // no page has come yet
    // Taken out before it enters the input, so that storing in between doesn't write it twice.
    unsentTexts_.erase(unsentTexts_.begin());
    if (ResumeEditing(unsent)) return;
    // An edit that couldn't be resumed ends up here too, as ordinary typed text.
    returned_ = unsent;
    typed_ = unsent.Text;
    if (unsent.ReplyTo) replyingTo_ = unsent.ReplyTo;
    ComposerChanged.Raise();
}

// Messages

ChatDeletionQuestion ChatConversation::AskBeforeDeleting(const ChatMessages& messages) const {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    if (messages.size() == 1) return {Texts::message_ChatDeleteConfirmation};
    const std::string count = ChatText::LocalDigits(std::to_string(messages.size()));
    return {engine::Texts::Fill(Texts::message_ChatDeleteSelectedConfirmation, {count})};
}

void ChatConversation::SetReactionTypes(std::vector<ChatReactionType> types) {
    reactionTypes_ = std::move(types);
    ReactionTypesChanged.Raise();
}

std::string ChatConversation::ReactionName(const std::string& slug) const {
    const auto type = std::ranges::find(reactionTypes_, slug, &ChatReactionType::Slug);
    // An unknown type or a blank name falls back to the slug, so there is still something to show.
    return type == reactionTypes_.end() || IsBlankText(type->Name) ? slug : type->Name;
}

}  // namespace chat

#pragma once
#include "chat/application/history_use_cases.h"
#include "chat/presenters/chat_timeline_presenter.h"
#include "chat/runtime/chat_adapters.h"
#include "foundation/application/account_lifetime.h"

namespace chat {

enum class ChatHistoryState { Ready, Loading, Failed };

struct ChatDeletionQuestion {
    std::string Text;
    std::string ForEverybody = {};  // the text of a tick box; without one there is no choice
};

/// What the player has written and the server doesn't have.
struct UnsentText {
    std::string Text;
    std::optional<ChatMessageReply> ReplyTo = {};
    std::optional<ChatClientMessageId> ClientId = {};  // it was sent under that id
    std::optional<ChatServerMessageId> Edits = {};     // it is the new text of that message
    std::optional<ChatServerMessageId> After = {};     // it is on its way, and stands after that message if it arrives
    std::string TextBefore = {}, SentAt = {};          // of the message that it edits
    FIELDS(Text, ReplyTo, ClientId, Edits, After, TextBefore, SentAt)
};
using UnsentTexts = std::vector<UnsentText>;  // in the order in which they return

/// One conversation without its screen: its timeline, what the player is writing, and what can be done to a message.
/// `ChatScreen` shows it. What the server refuses, the conversation tells the player itself; a task that throws is the
/// screen's to report.
class ChatConversation : public ChatObject {
public:
    ChatConversation(ChatHistorySettings historySettings, ChatParticipantId me, std::string logTag);

    ChatParticipantId CurrentParticipantId() const { return participant_.CurrentParticipantId(); }
    bool IsMine(const ChatMessage& message) const { return message.AuthorId == CurrentParticipantId(); }
    const ChatMessage* FindConfirmed(const std::string& id) const { return Session.FindConfirmed(id); }
    /// Of writing: a new message, a reply or an edit.
    virtual ChatSendingAvailability Availability() const = 0;

    // History
    /// Loads the newest page and keeps HistoryState.
    engine::Task<> LoadNewestAsync();
    ChatHistoryState HistoryState() const { return historyState_; }
    virtual engine::Task<ChatPageNavigationResult> LoadPageAsync(ChatServerMessageId boundary,
                                                                 ChatHistoryDirection direction) = 0;
    /// Loads the page of a quoted message. False when the server no longer has the message.
    virtual engine::Task<bool> EnsureReplyTargetAsync(std::string id) = 0;
    /// True while what was missed comes in by pages, which a reader at the bottom follows.
    virtual bool IsCatchingUp() const { return false; }

    /// It has messages, an edit or deletions on their way.
    bool IsSending() const { return Session.IsSending() || callsOut_ > 0; }
    engine::Event<> Settled;  // nothing is on its way any more
    /// Under which its unsent texts are kept; empty when they end with it.
    const std::string& Name() const { return name_; }

    // Writing. A reply goes out with the next text.
    bool BeginReply(const std::string& id);
    void CancelReply() { TakeReply(); }
    const std::optional<ChatMessageReply>& ReplyingTo() const { return replyingTo_; }
    virtual bool BeginEditing(const std::string& id);
    void CancelEditing();
    /// Its text comes back once the player may write again.
    void SuspendEditing();
    bool IsEditing() const { return ComposerState.IsEditing(); }
    /// Ends editing at once. A text that the server refuses comes back.
    engine::Task<> SubmitEditAsync(std::string text);
    /// Sends what the player has typed.
    virtual engine::Task<> SendTypedTextAsync(std::string text) = 0;
    virtual engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) = 0;
    /// What stands in the input bar. ComposerChanged tells when it is another text than the player's last.
    const std::string& Written() const { return editing_ ? edit_ : typed_; }
    void Write(std::string text);
    /// The next text that could not be sent goes back into the input bar, with its quote, if that is free.
    void ReturnUnsentText();
    /// What is written waits for the next visit.
    void PutAway();
    /// Whether the player sees the conversation. Who doesn't gets a toast when a message fails.
    engine::Callback<bool()> isOnScreen;
    bool IsSeen() const { return isOnScreen.Alive() && isOnScreen(); }
    /// What is kept under that name; see KeepUnsentTextsAs.
    static UnsentTexts KeptUnder(const std::string& name);

    // What the player does to messages
    virtual ChatDeletionQuestion AskBeforeDeleting(const ChatMessages& messages) const;
    virtual engine::Task<> DeleteMessagesAsync(ChatMessages messages, bool forEverybody) = 0;
    /// The same, so that it goes on to its end after the screen has closed.
    engine::Task<> FinishDeletingAsync(ChatMessages messages, bool forEverybody) {
        return Finish(DeleteMessagesAsync(std::move(messages), forEverybody));
    }
    virtual engine::Task<> ReactAsync(std::string id, std::string reaction) = 0;

    void SetReactionTypes(std::vector<ChatReactionType> types);
    const std::vector<ChatReactionType>& ReactionTypes() const { return reactionTypes_; }
    /// The reaction's name, or the slug of one that is unknown.
    std::string ReactionName(const std::string& slug) const;
    virtual ChatMessageReceipt ReceiptOf(const ChatMessage&) const { return ChatMessageReceipt::None; }

    engine::Event<> HistoryStateChanged, ComposerChanged, ReactionTypesChanged;

    const std::string LogTag;  // "[ClanChat] "
    ChatSession Session;
    ChatComposerState ComposerState;
    UniqueChatClientMessageIdProvider ClientMessageIdProvider;
    int MaxMessageLength = 0;      // in UTF-16 units; 0: any
    bool SplitsLongTexts = false;  // a longer text goes as several messages

    ChatMessageActionsPresenter MessageActionsPresenter;
    ChatTimelinePresenter TimelinePresenter{MessageActionsPresenter,
                                            {.receiptProvider = {this, &ChatConversation::ReceiptOf},
                                             .reactionLabelProvider = {this, &ChatConversation::ReactionName}}};

private:
    VornChatClipboardGateway clipboard_;
    CopyChatMessageToastOutputPort copyToasts_;

public:
    CopyChatMessageUseCase CopyInputPort{clipboard_, copyToasts_};

protected:
    /// From here on, what is written, on its way or unsent is stored under this name, on this device for the account.
    void KeepUnsentTextsAs(const std::string& name);
    /// Gives none of it back until it is kept anew.
    void Leave();
    bool IsLeft() const { return isLeft_; }
    /// A text that was refused at once. It comes first again.
    void GiveBack(std::string text);
    virtual engine::Task<> LoadNewestPage() = 0;
    virtual ChatMessageReply QuoteOf(const ChatMessage& message) const { return ReplyQuoteOf(message); }
    /// False when the server refused; the player has been told.
    virtual engine::Task<bool> EditAsync(EditChatMessageCommand command) = 0;
    std::optional<ChatMessageReply> TakeReply();
    /// The id under which a text that was given back had been sent. Under the same id the server stores it only once.
    std::optional<ChatClientMessageId> TakeIdOfReturned(const std::string& text);
    const UnsentTexts& Unsent() const { return unsentTexts_; }

    FixedChatParticipantProvider participant_;
    BeginEditingChatMessageUseCase BeginEditingInputPort{ComposerState, participant_};

private:
    void SetHistoryState(ChatHistoryState state);
    void OnCleared();
    void OnRemoved(const ChatServerMessageId& id);
    void DropPending();
    engine::Task<> Finish(engine::Task<> work);
    engine::Task<> SaveEdit(ChatMessage message, std::string text, std::optional<engine::Task<>> editBefore);
    bool ResumeEditing(const UnsentText& edit);
    void Edit(const ChatMessage& message);
    void KeepUnsentText(const ChatMessage& message);
    UnsentTexts InInputBar() const;
    void StoreTexts() const;
    bool IsOlderThanTimeline(const UnsentText& edit) const;
    bool HasArrived(const UnsentText& unsent) const;
    void WithdrawArrivedTexts();

    ChatHistoryState historyState_ = ChatHistoryState::Ready;
    std::optional<ChatMessage> editing_;
    std::optional<ChatMessageReply> replyingTo_;
    std::string typed_, edit_;  // the input bar's text, and the one of an edit over it
    std::string name_;
    engine::LifeMark account_ = foundation::AccountLifetime().Life();  // whose texts these are
    UnsentTexts unsentTexts_;
    bool isLeft_ = false;
    std::optional<UnsentText> returned_;  // the last that was given back
    std::vector<ChatReactionType> reactionTypes_;
    std::optional<engine::Task<>> lastEdit_;  // they reach the server in their order
    UnsentTexts editsOut_;                    // on their way
    int callsOut_ = 0;
};

}  // namespace chat

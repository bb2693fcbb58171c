#pragma once
#include "chat/application/history_use_cases.h"
#include "chat/presenters/chat_timeline_presenter.h"
#include "chat/runtime/chat_adapters.h"

namespace chat {

enum class ChatHistoryState { Ready, Loading, Failed };

struct ChatDeletionQuestion {
    std::string Text;
    std::string ForEverybody = {};  // the text of a tick box; without one there is no choice
};

/// What could not be sent.
struct UnsentText {
    std::string Text;
    std::optional<ChatMessageReply> ReplyTo = {};
    std::optional<ChatClientMessageId> ClientId = {};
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

    /// It has messages that are on their way.
    bool IsSending() const { return Session.IsSending(); }
    /// Under which its unsent texts are kept; empty when they end with it.
    const std::string& Name() const { return name_; }

    // Writing. A reply goes out with the next text.
    bool BeginReply(const std::string& id);
    void CancelReply() { TakeReply(); }
    const std::optional<ChatMessageReply>& ReplyingTo() const { return replyingTo_; }
    virtual bool BeginEditing(const std::string& id);
    void CancelEditing();
    bool IsEditing() const { return ComposerState.IsEditing(); }
    /// Ends the edit once the server has the new text.
    engine::Task<> SubmitEditAsync(std::string text);
    /// Sends what the player has typed.
    virtual engine::Task<> SendTypedTextAsync(std::string text) = 0;
    virtual engine::Task<> SendStickerAsync(int currencyId, std::string currencyName, std::string stickerSlug) = 0;
    /// A text that could not be sent, which goes back into the input bar. Each is given once, with its quote as
    /// ReplyingTo.
    std::optional<std::string> TakeUnsentText();
    /// One that is still in the input bar when the screen closes, or was refused at once. It comes first again.
    void GiveBack(std::string text);
    /// It was given back, but had arrived: only the answer was lost.
    engine::Event<const std::string&> UnsentTextArrived;

    // What the player does to messages
    virtual ChatDeletionQuestion AskBeforeDeleting(const ChatMessages& messages) const;
    virtual engine::Task<> DeleteMessagesAsync(ChatMessages messages, bool forEverybody) = 0;
    virtual engine::Task<> ReactAsync(std::string id, std::string reaction) = 0;

    void SetReactionTypes(std::vector<ChatReactionType> types);
    const std::vector<ChatReactionType>& ReactionTypes() const { return reactionTypes_; }
    /// The reaction's name, or the slug of one that is unknown.
    std::string ReactionName(const std::string& slug) const;
    virtual ChatMessageReceipt ReceiptOf(const ChatMessage&) const { return ChatMessageReceipt::None; }

    engine::Event<> HistoryStateChanged, ComposerChanged, ReactionTypesChanged;
    engine::Event<> Leaving;  // it closes, and may open again for another clan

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
    /// From here on, unsent texts are kept under this name. They outlive the conversation and matches, and end with the
    /// account.
    void KeepUnsentTextsAs(const std::string& name);
    /// Gives none of them back until they are kept anew.
    void Leave();
    virtual engine::Task<> LoadNewestPage() = 0;
    virtual ChatMessageReply QuoteOf(const ChatMessage& message) const { return ReplyQuoteOf(message); }
    /// False when the server refused; the player has been told.
    virtual engine::Task<bool> EditAsync(EditChatMessageCommand command) = 0;
    std::optional<ChatMessageReply> TakeReply();
    /// The id under which a text that was given back had been sent. Under the same id the server stores it only once.
    std::optional<ChatClientMessageId> TakeIdOfReturned(const std::string& text);
    const std::optional<ChatMessage>& EditedMessage() const { return editing_; }

    FixedChatParticipantProvider participant_;
    BeginEditingChatMessageUseCase BeginEditingInputPort{ComposerState, participant_};

private:
    void SetHistoryState(ChatHistoryState state);
    void OnCleared();
    void DropPending();
    void KeepUnsentText(const ChatMessage& message);
    bool HasArrived(const UnsentText& unsent) const;
    void WithdrawArrivedTexts();

    ChatHistoryState historyState_ = ChatHistoryState::Ready;
    std::optional<ChatMessage> editing_;
    std::optional<ChatMessageReply> replyingTo_;
    std::string name_;
    std::shared_ptr<UnsentTexts> unsentTexts_ = std::make_shared<UnsentTexts>();
    bool isLeft_ = false;
    std::optional<UnsentText> returned_;  // the last that was given back
    std::vector<ChatReactionType> reactionTypes_;
    bool isSavingEdit_ = false;
};

}  // namespace chat

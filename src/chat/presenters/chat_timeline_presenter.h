#pragma once
#include <span>

#include "chat/presenters/chat_presentations.h"

namespace chat {

/// When a message was sent, as every chat writes it: today's as "14:05", older ones by their age.
std::string SentTimeText(foundation::DateTime local);

struct ClanEventMessagePresenter {
    /// The event's sentence. A missing parameter reads "?".
    static std::string Present(const ClanEventChatContent& content);
};

/// A message of the session, or the separator before a day's first one. Valid until the session changes.
struct ChatTimelineRow {
    const ChatMessage* message = nullptr;      // null: a separator
    std::optional<foundation::DateTime> sent;  // in local time
};
using ChatTimelineRows = std::vector<ChatTimelineRow>;

/// Turns a session into rows: one for each message, and a separator before each day.
class ChatTimelinePresenter {
public:
    struct Options {
        engine::Callback<ChatMessageReceipt(const ChatMessage&)> receiptProvider;  // for own confirmed messages
        engine::Callback<std::string(const std::string& slug)> reactionLabelProvider;
        bool separateDays = true;
    };
    ChatTimelinePresenter(const ChatMessageActionsPresenter& actionsPresenter, Options options)
        : actionsPresenter_(actionsPresenter), options_(std::move(options)) {}

    ChatTimelinePresentation Present(const ChatSession& session, ChatParticipantId currentParticipantId);
    ChatTimelineItemPresentation PresentMessage(const ChatMessage& message,
                                                ChatParticipantId currentParticipantId) const;
    // For a list that shows a part: presenting a row costs far more than finding it.
    ChatTimelineRows RowsOf(const ChatSession& session);
    ChatTimelineItemPresentation PresentRow(const ChatTimelineRow& row, ChatParticipantId currentParticipantId) const;

private:
    ChatReplyPresentation PresentReply(const ChatMessageReply& reply) const;
    std::vector<ChatReactionPresentation> PresentReactions(const ChatMessageReactions& reactions) const;

    const ChatMessageActionsPresenter& actionsPresenter_;
    Options options_;
    std::map<int, std::string> writersById_;  // for quotes that come without their author's name
};

struct ChatRefreshOptions {
    bool scrollToBottom = false, animatedScroll = false;
};

/// Keeps a window of at most two pages on the list, and sends it only the differences.
class IncrementalChatTimelinePresenter {
public:
    IncrementalChatTimelinePresenter(ChatTimelinePresenter& timelinePresenter, ChatTimelineListOutputPort& outputPort,
                                     int pageSize)
        : timelinePresenter_(timelinePresenter), outputPort_(outputPort), pageSize_(std::max(1, pageSize)) {}

    /// At the bottom it shows the newest rows; elsewhere it only updates those that are shown.
    void Refresh(const ChatSession& session, ChatParticipantId currentParticipantId, ChatRefreshOptions options = {});
    /// Moves the window by a page, after a paging use case has finished.
    void Navigate(const ChatSession& session, ChatParticipantId currentParticipantId, ChatHistoryDirection direction,
                  ChatPageNavigationResult navigationResult);
    /// What Navigate would add to the list.
    ChatTimelineItems ComingItems(const ChatSession& session, ChatParticipantId currentParticipantId,
                                  ChatHistoryDirection direction) const;
    /// Brings a message into the window; false when the session doesn't hold it.
    bool RevealMessage(const ChatSession& session, ChatParticipantId participantId, const std::string& serverMessageId);

    // The boundaries for paging.
    std::optional<ChatServerMessageId> TryGetOldestVisibleServerMessageId() const;
    std::optional<ChatServerMessageId> TryGetNewestVisibleServerMessageId() const;

    void SetAtBottom(bool atBottom);
    void SetViewportMovement(ChatViewportMovement) { UpdateButton(); }
    void ScrollToBottom(bool animated);
    int VisibleItemCount() const { return int(visibleItems_.size()); }
    /// There are messages below the window, in the session or on the server.
    bool HasNewerMessagesAvailable() const { return lastHasNewerMessagesAvailable_; }

private:
    int ActiveItemCap() const { return 2 * pageSize_; }
    std::span<const ChatTimelineRow> RowsEndingAt(const ChatTimelineRows& rows, int end) const;
    std::span<const ChatTimelineRow> RowsBeside(const ChatTimelineRows& rows, ChatHistoryDirection direction) const;
    ChatTimelineItems PresentAll(std::span<const ChatTimelineRow> rows, ChatParticipantId currentParticipantId) const;
    void ApplyWindow(const ChatSession& session, const ChatTimelineRows& rows, ChatTimelineItems target,
                     ChatViewportRetention retention = ChatViewportRetention::PreserveVisibleAnchor);
    void UpdateButton() { outputPort_.SetScrollToBottomButtonVisible(!isAtBottom_ || lastHasNewerMessagesAvailable_); }

    ChatTimelinePresenter& timelinePresenter_;
    ChatTimelineListOutputPort& outputPort_;
    int pageSize_;
    ChatTimelineItems visibleItems_;
    bool isAtBottom_ = true, lastHasNewerMessagesAvailable_ = false;
};

}  // namespace chat

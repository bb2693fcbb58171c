#pragma once
#include "chat/presenters/chat_presentations.h"

namespace chat {

struct ClanEventMessagePresenter {
    /// The event's sentence. A missing parameter reads "?".
    static std::string Present(const ClanEventChatContent& content);
};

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
    ChatTimelineItems SliceEndingAt(const ChatTimelineItems& items, int end) const;
    void ApplyWindow(const ChatTimelinePresentation& snapshot, ChatTimelineItems target,
                     ChatViewportRetention retention = ChatViewportRetention::PreserveVisibleAnchor);
    void UpdateButton() { outputPort_.SetScrollToBottomButtonVisible(!isAtBottom_ || lastHasNewerMessagesAvailable_); }

    ChatTimelinePresenter& timelinePresenter_;
    ChatTimelineListOutputPort& outputPort_;
    int pageSize_;
    ChatTimelineItems visibleItems_;
    bool isAtBottom_ = true, lastHasNewerMessagesAvailable_ = false;
};

}  // namespace chat

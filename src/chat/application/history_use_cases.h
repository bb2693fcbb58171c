#pragma once
#include "chat/application/chat_ports.h"

/// The use cases that fill a session with history. What they are given must outlive them; their tasks end with them.
namespace chat {

/// Runs requests one after another. One that fails doesn't hold up the next.
class ChatHistoryRequestQueue final : public ChatObject {
public:
    /// An idle queue starts the operation at once.
    template <class T> engine::Task<T> Enqueue(engine::Callback<engine::Task<T>()> operation) {
        auto run = RunAfter(tail_, std::move(operation));
        tail_ = run.Finished();
        return run;
    }
    bool IsBusy() const { return tail_ && !tail_->Done(); }

private:
    template <class T>
    engine::Task<T> RunAfter(std::optional<engine::Task<>> previous, engine::Callback<engine::Task<T>()> operation) {
        if (previous) co_await *previous;
        co_return co_await operation();
    }

    std::optional<engine::Task<>> tail_;
};

struct ChatHistoryOptions {
    const ChatHistoryAvailabilityProvider* availability = nullptr;  // null: history is always on
    ChatHistoryRequestQueue* requestQueue = nullptr;                // null: a queue of the use case's own
};

class ChatHistoryUseCase : public ChatObject {
protected:
    ChatHistoryUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatHistoryOptions options);
    bool IsHistoryActive() const { return !availability_ || availability_->IsHistoryReceivingActive(); }
    /// Fetches a page in its turn and merges it into the session, unless that was cleared meanwhile.
    engine::Task<ChatPageNavigationResult> EnqueuePage(ChatHistoryQuery query);

    virtual void OnPageMerged(const ChatMessages&) {}
    ChatHistoryRequestQueue& RequestQueue() { return requestQueue_; }

    ChatSession& session_;
    ChatHistoryGateway& gateway_;

private:
    engine::Task<ChatPageNavigationResult> LoadPage(ChatHistoryQuery query, int generation);

    const ChatHistoryAvailabilityProvider* availability_;
    ChatHistoryRequestQueue ownQueue_;
    ChatHistoryRequestQueue& requestQueue_;
};

/// Paging in one direction. Calls for the same boundary share the request that is running.
class ChatPagingUseCase : public ChatHistoryUseCase {
public:
    ChatPagingUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatHistoryOptions options = {});

protected:
    engine::Task<ChatPageNavigationResult> Load(ChatServerMessageId boundary, ChatHistoryDirection direction);

private:
    std::map<ChatServerMessageId, engine::Task<ChatPageNavigationResult>> requestsByCursor_;
    std::set<ChatServerMessageId> exhaustedCursors_;
};

class LoadPreviousChatMessagesUseCase final : public ChatPagingUseCase {
public:
    using ChatPagingUseCase::ChatPagingUseCase;
    engine::Task<ChatPageNavigationResult> LoadPreviousAsync(ChatServerMessageId visibleBoundaryMessageId) {
        return Load(std::move(visibleBoundaryMessageId), ChatHistoryDirection::Previous);
    }
};

class LoadNextChatMessagesUseCase final : public ChatPagingUseCase {
public:
    using ChatPagingUseCase::ChatPagingUseCase;
    engine::Task<ChatPageNavigationResult> LoadNextAsync(ChatServerMessageId visibleBoundaryMessageId) {
        return Load(std::move(visibleBoundaryMessageId), ChatHistoryDirection::Next);
    }
};

/// Loads the page around a message that a reply quotes.
class LoadQuotedChatMessageUseCase final : public ChatHistoryUseCase {
public:
    LoadQuotedChatMessageUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatHistoryOptions options = {})
        : ChatHistoryUseCase(session, gateway, options) {}
    /// False when the server no longer has the message.
    engine::Task<bool> LoadAsync(std::string id);

private:
    engine::Task<bool> LoadPageOf(ChatServerMessageId id);
};

/// Keeps the timeline without gaps: fetches all that was missed while the game or its socket slept, and tries again
/// until it has.
class ResumeChatHistoryUseCase final : public ChatHistoryUseCase {
public:
    ResumeChatHistoryUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatParticipantId ownId,
                             ChatHistoryOptions options = {});
    /// Call it when the game goes to the background: a gap can't begin earlier.
    void CapturePrePauseBoundary();
    /// Call it when the game is back, and when the socket has connected, before its first message.
    void FetchMissed();
    /// The same after an outage, which may also have hidden edits, deletions and reactions.
    void FetchMissedAndChanged() {
        mayHaveChanged_ = true;
        FetchMissed();
    }
    /// A message of the socket. A page that is under way may be older, and would hide it.
    void ReceiveLive(ChatMessage message);
    bool IsFilling() const { return isFilling_; }

private:
    std::optional<ChatServerMessageId> LastMessageBeforeGap() const;
    engine::Task<> Run(engine::Lifetime&);
    engine::Task<> FillGap(engine::Lifetime&, std::optional<ChatServerMessageId> boundary);
    engine::Task<> UpdateNewest(engine::Lifetime&);
    void OnPageMerged(const ChatMessages& page) override;

    const ChatParticipantId ownId_;
    std::optional<ChatServerMessageId> prePauseBoundary_, gapBoundary_, lastPageEnd_;
    bool hasGap_ = false, mayHaveChanged_ = false, isRunning_ = false, isFilling_ = false;
    engine::Lifetime untilCleared_{this};
};

class ScrollToNewestMessagesUseCase final : public ChatHistoryUseCase {
public:
    ScrollToNewestMessagesUseCase(ChatSession& session, ChatHistoryGateway& gateway,
                                  ScrollToNewestMessagesOutputPort& outputPort, ChatHistoryOptions options = {})
        : ChatHistoryUseCase(session, gateway, options), outputPort_(outputPort) {}
    engine::Task<> ScrollToNewestAsync();

private:
    ScrollToNewestMessagesOutputPort& outputPort_;
};

}  // namespace chat

#pragma once
#include <set>

#include "chat/domain/chat_message.h"
#include "engine/kernel/callback.h"

namespace chat {

struct ChatHistorySettings {
    ChatHistorySettings(int newestPageLimit, int maxTimelineItems);
    int NewestPageLimit;   // messages in a page
    int MaxTimelineItems;  // what the timeline is trimmed to
};

enum class ChatHistoryDirection { Previous, Next };
enum class ChatPageNavigationOutcome { AppliedFromCache, FetchedFromGateway, Exhausted };

struct ChatPageNavigationResult {
    ChatPageNavigationOutcome Outcome;
    bool PageAvailable() const { return Outcome != ChatPageNavigationOutcome::Exhausted; }
    static ChatPageNavigationResult FromCache() { return {ChatPageNavigationOutcome::AppliedFromCache}; }
    static ChatPageNavigationResult FromGateway() { return {ChatPageNavigationOutcome::FetchedFromGateway}; }
    static ChatPageNavigationResult Exhausted() { return {ChatPageNavigationOutcome::Exhausted}; }
};

/// Where a page of newer messages belongs, and what lies beyond it.
struct ChatNextPageOptions {
    bool reachedNewestBoundary = false;
    std::optional<ChatServerMessageId> afterBoundaryMessageId;
    bool newerMessagesMayBeAvailable = false;
};

/// The timeline of one conversation, oldest first. Pending messages meet their confirmations here by client id, and
/// duplicates are refused by server id. It sorts only on request.
class ChatSession {
public:
    explicit ChatSession(ChatHistorySettings historySettings) : historySettings_(historySettings) {}

    const ChatMessages& Timeline() const { return timeline_; }
    const ChatHistorySettings& HistorySettings() const { return historySettings_; }
    int PageSize() const { return historySettings_.NewestPageLimit; }
    /// The server has messages beyond the end of the timeline.
    bool HasNewerMessagesAvailable() const { return hasNewerMessagesAvailable_; }
    /// Grows with each Clear. A response to a request of an earlier generation is dropped.
    int Generation() const { return generation_; }
    engine::Event<> Changed, Cleared;
    engine::Event<const ChatMessage&> SendingFailed;  // once for each message
    engine::Event<const ChatServerMessageId&> Removed;
    /// Whether the player reads far from the end. A full timeline then stays as it is.
    engine::Callback<bool()> isReadingBack;

    /// It holds messages that are on their way.
    bool IsSending() const;
    /// It holds that message, and the server has not confirmed it.
    bool Awaits(const ChatClientMessageId& clientMessageId) const;
    /// Null when the timeline doesn't hold it. Valid until the next change.
    const ChatMessage* FindConfirmed(std::string_view serverMessageId) const;
    // These three serve paging, and so skip clan events, whose ids the server doesn't take as cursors.
    bool HasConfirmedBefore(const ChatServerMessageId& messageId) const;
    bool HasConfirmedAfter(const ChatServerMessageId& messageId) const;
    std::optional<ChatServerMessageId> TryGetNewestConfirmedMessageId() const;

    /// Leaves only the messages that are on their way.
    void Clear();
    /// Replaces the confirmed messages and drops the failed ones. Those still on their way stay, at the end.
    void LoadNewestPage(const ChatMessages& messages);
    void LoadHistoryPage(const ChatMessages& messages, ChatHistoryDirection direction,
                         const ChatNextPageOptions& next = {});
    /// One that is sent again takes the place of its failed copy.
    void AddPending(ChatMessage message);
    void AddOrReconcileConfirmed(ChatMessage message);
    void MarkPendingFailed(const ChatClientMessageId& clientMessageId);
    /// The player has sent something else in its place.
    void RemoveFailed(const ChatClientMessageId& clientMessageId);
    /// Where it can't go to the end, another player's message only sets HasNewerMessagesAvailable.
    void ReceiveLiveConfirmed(ChatMessage message);
    /// Also for one that the timeline doesn't hold now.
    void RemoveConfirmed(const ChatServerMessageId& serverMessageId);
    void ReplaceConfirmed(ChatMessage message);
    /// For a server whose ids sort by age as text. What is on its way goes to the end, since it will get later ids.
    void SortConfirmedByServerId();

private:
    using Position = ChatMessages::iterator;
    void KeepOnlyPending();
    Position PendingAt(const ChatClientMessageId& clientMessageId);
    Position ConfirmedAt(const ChatServerMessageId& serverMessageId);
    Position Erase(Position position);
    void DropPendingCopiesOf(const ChatMessages& page);
    bool IsTooLong() const { return std::ssize(timeline_) > historySettings_.MaxTimelineItems; }
    void TrimOldest();
    void SetReachesNewest(bool reaches);
    // Both return whether the timeline has changed.
    bool MergeOlder(const ChatMessages& page);
    bool MergeNewer(const ChatMessages& page, const ChatNextPageOptions& next);

    ChatMessages timeline_;
    std::set<ChatServerMessageId> confirmedServerMessageIds_;
    ChatHistorySettings historySettings_;
    bool containsNewestMessageInTimeline_ = false, hasNewerMessagesAvailable_ = false;
    int generation_ = 0;
};

}  // namespace chat

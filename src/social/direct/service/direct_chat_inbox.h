#pragma once
#include <set>

#include "social/chats/chat_manager.h"
#include "social/direct/api/direct_chat_api.h"

/// Keeps the list of conversations and the player's receipts in step with the server.
namespace social {

/// How far somebody has read and received a conversation. Both only move forward.
struct DirectChatPositions {
    std::string Read, Delivered;

    DirectChatPositions Furthest(const DirectChatPositions& other) const {
        return {DirectChatMessageIds::Max(Read, other.Read), DirectChatMessageIds::Max(Delivered, other.Delivered)};
    }
    bool operator==(const DirectChatPositions&) const = default;
};

/// Merges a conversation's marks for a second, and sends the furthest. After a failure the same mark goes out again.
class DirectChatReceipts final : public chat::ChatObject {
public:
    static constexpr double Debounce = 1;

    explicit DirectChatReceipts(DirectChatApi& api) : api_(api) {}
    void MarkRead(int conversationId, const std::string& messageId) { Mark(conversationId, {.Read = messageId}); }
    void MarkDelivered(int conversationId, const std::string& messageId) {
        Mark(conversationId, {.Delivered = messageId});
    }

    engine::Event<int, const DirectChatReceiptResultDto&> Accepted;

private:
    void Mark(int conversationId, const DirectChatPositions& mark);
    engine::Task<> SendAfterDebounce(int conversationId);

    DirectChatApi& api_;
    std::map<int, DirectChatPositions> waiting_, sent_;
};

/// Writes conversations into the social page's rooms. What names an unknown conversation does nothing.
class ChatManagerInboxStore final {
public:
    ChatManagerInboxStore(ChatManager& chatManager, engine::Callback<int()> myId)
        : chatManager_(&chatManager), myId_(std::move(myId)) {}

    bool Has(int conversationId) const { return Find(conversationId) != nullptr; }
    bool IsEmpty() const;
    std::string RoomIdOf(int conversationId) const;  // empty for an unknown one
    std::string LastMessageId(int conversationId) const;
    int TotalUnread() const;

    void Upsert(const DirectChatConversationDto& conversation);
    void SetLastMessage(int conversationId, const DirectChatMessageDto& message);
    void AddUnread(int conversationId);
    void SetUnread(int conversationId, int unreadCount);
    void SetOwnPositions(int conversationId, const DirectChatPositions& positions);
    void SetPeerPositions(int conversationId, const DirectChatPositions& positions);
    void Clear();
    /// Stores the rooms and tells the screens, if anything has changed.
    void Commit();

    engine::Event<> Committed;

private:
    ChatCache* Find(int conversationId) const;
    ChatCache* FindToChange(int conversationId);
    void ShowPreview(ChatCache& room, const DirectChatMessageDto& message, const std::string& fallbackTime) const;

    engine::Ref<ChatManager> chatManager_;
    engine::Callback<int()> myId_;
    std::set<std::string> endedFriendships_;  // of rooms that were cleared, by the player
    bool changed_ = false;
};

/// The inbox feed's cursor on the device. Another player's is ignored.
struct DataFieldDirectChatCursorStore {
    struct SavedCursor {
        int player_id = 0;
        std::optional<DirectChatFeedCursor> cursor;
        FIELDS(kLenient, player_id, cursor)
    };
    engine::Callback<int()> myId;

    std::optional<DirectChatFeedCursor> Load() const;
    void Save(const DirectChatFeedCursor& cursor) const;
};

class DirectChatInbox final : public chat::ChatObject {
public:
    static constexpr int MaxPagesPerSync = 100;

    DirectChatInbox(DirectChatApi& api, ChatManagerInboxStore& store, DirectChatReceipts& receipts,
                    engine::Callback<int()> myId);

    /// Reads the feed from the saved cursor. Any number of calls during a pass cause one more pass. False: it failed.
    engine::Task<bool> SyncAsync();
    engine::Task<> ApplyAsync(DirectChatEvent event);
    /// Fetches one conversation again. A failure is only logged.
    engine::Task<> RefreshAsync(int conversationId);
    void Accept(const DirectChatConversationDto& conversation);

    std::optional<int> OpenConversationId;
    engine::Event<const DirectChatConversationDto&> ConversationAccepted;

private:
    engine::Task<bool> SyncUntilSettled();
    engine::Task<> SyncOnce();
    void Take(const DirectChatConversationDto& conversation);
    void RefreshSoon(int conversationId);
    engine::Task<> RefreshWhileOutdated(int conversationId);
    void ApplyCreated(int conversationId, const DirectChatMessageDto& message);
    void ApplyReceipt(const DirectChatEvent& event);
    void OnReceiptAccepted(int conversationId, const DirectChatReceiptResultDto& result);
    bool IsMine(const DirectChatMessageDto& message) const { return message.sender_id == myId_(); }

    DirectChatApi& api_;
    ChatManagerInboxStore& store_;
    DirectChatReceipts& receipts_;
    engine::Callback<int()> myId_;
    DataFieldDirectChatCursorStore cursors_{myId_};
    std::map<int, int> changes_;  // of each conversation, so that an answer from before one is asked for again
    std::set<int> outdated_;      // by an event
    std::map<int, std::optional<engine::Task<>>> refreshing_;
    std::optional<engine::Task<bool>> syncing_;
    bool syncAgain_ = false;
};

}  // namespace social

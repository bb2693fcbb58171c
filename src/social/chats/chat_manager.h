#pragma once
#include "engine/kernel/once_a_frame.h"
#include "engine/kernel/record.h"
#include "foundation/data/data_field.h"
#include "foundation/services/event_manager.h"
#include "net/socket/social_records.h"
#include "ui/facades/identifiers.h"

namespace social {

class CreateChatViewComponent;

// The list of rooms has changed: by another player's message, or by the player's own.
struct OnGetChat : foundation::GameEvent {};
struct OnChat : foundation::GameEvent {};
struct OnGetChatGroup : foundation::GameEvent {};
struct OnChatGroup : foundation::GameEvent {};

/// A message as a room stores it. One form serves both kinds of rooms; a one-to-one room leaves the group's part empty.
struct CachedMessage : net::SocketGroupMessageModel {
    CachedMessage() = default;
    CachedMessage(const net::SocketGroupMessageModel& message) : SocketGroupMessageModel(message) {}
    CachedMessage(const net::SocketChatMessageModel& message) { SocketChatMessageModel::operator=(message); }

    FIELDS(id, message, dateTime, (sender.uuid, "sender.uuid"), (sender.profileName, "sender.profileName"),
           (sender.avatarId, "sender.avatarId"), isMyMessage, isRead, conflict, type, image, GroupId, Name, Nickname,
           Avatar, Type)
};

/// A chat room with its newest messages, as the list of chats shows it before anything is fetched.
class ChatCache {
public:
    static constexpr const char* noMessage = "No Message";

    ChatCache() = default;
    /// Without an avatar the room gets a default one.
    ChatCache(std::string id, std::string name, std::vector<CachedMessage> messages = {}, std::string avatar = "",
              int notSeenCount = 0, std::string profileTheme = "");
    virtual ~ChatCache() = default;

    /// The player's id on the social socket.
    static std::string MyId();

    std::string id;  // the other player's, or the group's
    std::string name, avatar, profileTheme;
    std::vector<std::string> notSeenMessages;  // ids
    std::vector<CachedMessage> messages;       // oldest first
    CachedMessage lastMessage;
    std::optional<int> notSeenMessagesCount;  // nothing: no number shows
    int ReadMessges = 0;                      // read at once, because the room was open

    // Kept by the direct chat.
    int conversationId = 0;
    bool isFriend = true, peerDeleted = false, muted = false;
    bool iEndedFriendship = false;  // which the server doesn't tell
    std::string lastMessageId, lastReadId, lastDeliveredId, peerLastReadId, peerLastDeliveredId;

    FIELDS(id, name, avatar, profileTheme, notSeenMessages, messages, lastMessage, notSeenMessagesCount, ReadMessges,
           conversationId, isFriend, iEndedFriendship, peerDeleted, muted, lastMessageId, lastReadId, lastDeliveredId,
           peerLastReadId, peerLastDeliveredId)

    bool HasMessages() const { return !lastMessageId.empty(); }
    /// Up to ten messages from that index on.
    std::vector<CachedMessage> GetMessagePart(std::size_t start) const;
    /// The newest message, or a placeholder of this moment.
    void SetLastMessage();
    void AddMessage(const CachedMessage& message);
    /// Whether the player reads a message that was just added, because its room is open.
    bool ReadChat(const CachedMessage& message);
    /// This room's view, while it is open.
    CreateChatViewComponent* OpenView() const;

    // What a group's room does in another way.
    virtual ui::Identifiers::ChatView Identifier() const { return ui::Identifiers::ChatView::Social; }
    virtual engine::Json Save() const { return engine::ToJson(*this); }
    virtual void Load(const engine::Json& stored) { engine::ReadValue(stored, *this); }

protected:
    /// A one-to-one room is named after the sender of its messages.
    virtual void UpdateNameAndAvatar(const CachedMessage& received);
    virtual void IncreaseNotSeenIfNeed() {}  // a message came while the room was closed
    virtual void CallReadChatOnServer(const std::string& messageId);
};

using ChatRoom = std::shared_ptr<ChatCache>;

/// The list of chat rooms, stored on the device. The groups' list derives from it.
class ChatManager : public engine::Object {
public:
    static constexpr std::size_t chunkSize = 20;  // the messages that a room keeps

    std::vector<ChatRoom> chatList;

    /// Call it once, after construction. A stored list that can't be read leaves no rooms.
    void LoadStoredChats();
    void UpdateChatListCache() { store_.Ask(); }  // stores the list

    ChatRoom FindChat(const std::string& id) const;  // or null
    /// Adds the room if it is missing.
    ChatRoom GetChat(const std::string& id, const std::string& senderName);
    /// Sorts the rooms by their last message, newest first.
    const std::vector<ChatRoom>& LoadChats();

    void AddMessage(const std::string& id, const CachedMessage& message, const std::string& senderName);
    void ReadChat(const std::string& chatId, const std::vector<std::string>& messageIds);
    static void RemoveMessagesOutOfChunk(std::vector<CachedMessage>& messages);

    // From the social socket: another player's message, and the server's copy of the player's own.
    void OnGetChat(const CachedMessage& message, const std::string& senderName);
    void OnChat(const std::string& roomId, const CachedMessage& message);

protected:
    virtual foundation::StringDataField& ListData() const;
    virtual ChatRoom NewRoom(const std::string& id, const std::string& name) const;
    virtual bool IsNotMe(const CachedMessage&) const { return true; }
    virtual std::string RoomIdOf(const CachedMessage& received) const { return received.sender.uuid; }
    virtual void PropagateGetChat() { foundation::Raise(social::OnGetChat(), this); }
    virtual void PropagateChat() { foundation::Raise(social::OnChat(), this); }

private:
    void Store();

    engine::OnceAFrame store_{{this, &ChatManager::Store}};
};

}  // namespace social

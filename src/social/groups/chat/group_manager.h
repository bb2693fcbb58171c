#pragma once
#include "foundation/util/sticker_text.h"
#include "social/chats/chat_manager.h"
#include "social/groups/api/group_records.h"

namespace social::groups {

using MessageType = net::SocketGroupMessageModel::messageType;

inline constexpr std::string_view StickerPrefix = foundation::kStickerPrefix;
std::string StickerIdOf(const std::string& text);
/// The same message, typed as a sticker if its text is one.
CachedMessage WithStickerType(CachedMessage message);
/// The chat line that tells of an event.
CachedMessage MessageOfEvent(const net::GroupEventResponse& event);
/// A page of the history as messages, oldest first.
std::vector<CachedMessage> ChatHistoryModelGroup(const std::string& groupId, const RetrieveGroupChatListResponse& page);

/// What the client emits as "chat".
struct GroupChatModel {
    std::string message, room;
    FIELDS(message, room)
};

/// A group's room. Its messages neither rename it nor are marked as read on the server.
class GroupCache final : public ChatCache {
public:
    GroupCache(std::string id, std::string name) : ChatCache(std::move(id), std::move(name), {}, "1") {}
    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Group; }

private:
    void IncreaseNotSeenIfNeed() override { notSeenMessagesCount = notSeenMessagesCount.value_or(0) + 1; }
    void CallReadChatOnServer(const std::string&) override {}
};

/// The groups' rooms, stored on the device and fed by the social socket.
class GroupManager final : public ChatManager {
public:
    /// Makes one with its stored rooms, and subscribes it to the socket.
    static engine::Own<ChatManager> Start();
    /// Null before the socket has connected.
    static GroupManager* TryGet();

    void OnSystemMessage(const net::GroupEventResponse& event);
    /// Gives each group a room with its present name and picture, and drops the rooms of all others.
    void KeepInStep(const std::vector<GroupData>& groups);
    /// `unreadCount` is the server's, which knows nothing of what was read here.
    void ApplyHistory(const std::string& groupId, std::vector<CachedMessage> history, int unreadCount);
    void RemoveRoom(const std::string& groupId);
    void RemoveMessage(const std::string& groupId, const std::string& messageId);

private:
    foundation::StringDataField& ListData() const override;
    ChatRoom NewRoom(const std::string& id, const std::string& name) const override;
    bool IsNotMe(const CachedMessage& message) const override;
    std::string RoomIdOf(const CachedMessage& received) const override { return received.GroupId; }
    void PropagateGetChat() override { foundation::Raise(OnGetChatGroup(), this); }
    void PropagateChat() override { foundation::Raise(OnChatGroup(), this); }
};

}  // namespace social::groups

/*
 * Turns the group chat's socket traffic and server history into stored messages, and keeps the
 * list of rooms matched to the player's groups. Chat lines and group events become
 * `CachedMessage`s and go through the inherited `OnGetChat` or `OnChat`, while pages of history
 * replace a room's messages through `ApplyHistory`. These paths share `chatList`, so the methods
 * here that alter it or its rooms end by calling `UpdateChatListCache`.
 */
#include "social/groups/chat/group_manager.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/socket/socket_io_manager.h"
#include "social/chats/social_manager.h"

using namespace engine;
using foundation::ServiceLocator;

namespace social::groups {

// Takes what stands between the first '=' and the next '#': "a=cat#b" gives "cat". Without '=',
// npos + 1 wraps to 0 and the text is read from its start; without '#', the oversized length makes
// substr run to the end.
std::string StickerIdOf(const std::string& text) {
    const std::size_t start = text.find('=') + 1;
    return text.substr(start, text.find('#', start) - start);
}

CachedMessage WithStickerType(CachedMessage message) {
    if (message.message.starts_with(StickerPrefix)) message.Type = MessageType::Sticker;
    return message;
}

CachedMessage MessageOfEvent(const net::GroupEventResponse& event) {
    CachedMessage line;
    line.GroupId = std::to_string(event.GroupId());
    line.id = event.message.id;
    line.message = event.message.message;
    // A date that can't be parsed falls back to the present UTC time, so the line still has a
    // time.
    line.dateTime = foundation::ParseDateTime(event.date).value_or(foundation::Utility::GetDateTimeUtc());
    line.Type = MessageType::System;
    line.sender = {.uuid = std::to_string(event.user.id),
                   .profileName = event.user.profile_name,
                   .avatarId = event.user.avatar.current};
    // Only donations carry a picture; other events stay plain system lines.
    if (event.message.type != "donation") return line;
    line.Type = MessageType::Donation;
    line.image = event.package["config"].Get("image", "");
    return line;
}

std::vector<CachedMessage> ChatHistoryModelGroup(const std::string& groupId,
                                                 const RetrieveGroupChatListResponse& page) {
    std::vector<CachedMessage> history;
    for (const auto& entry : page.chat_messages) {
        CachedMessage message;
        message.GroupId = groupId;
        message.id = entry.id;
        message.message = entry.message;
        message.dateTime = entry.client_sent_time;
        message.sender = {.uuid = std::to_string(entry.sender.id),
                          .profileName = entry.sender.profile_name,
                          .avatarId = entry.sender.avatar};
        message.isMyMessage = message.sender.uuid == ChatCache::MyId();
        message.image = entry.image;
        // The server's named types win. For any other type the text decides, so `message.message`
        // must be filled in before this.
        message.Type = entry.type == "system"     ? MessageType::System
                       : entry.type == "donation" ? MessageType::Donation
                       : entry.type == "level_up" ? MessageType::LevelUp
                                                  : WithStickerType(message).Type;
        history.push_back(std::move(message));
    }
    // The page's order is turned round here, as callers expect the oldest first.
    std::ranges::reverse(history);
    return history;
}

Own<ChatManager> GroupManager::Start() {
    auto made = Make<GroupManager>();
    GroupManager* manager = made.get();
    // Stored rooms are loaded before subscribing, so that arriving messages meet the rooms already
    // kept.
    manager->LoadStoredChats();
    auto& socket = ServiceLocator::Find<net::SocketIOManager>();
    socket.OnGetChatGroup.Add(manager, [manager](const net::SocketGroupMessageModel& message, const std::string&) {
        manager->OnGetChat(WithStickerType(message), "");
    });
    socket.OnChatGroup.Add(manager, [manager](const std::string& room, const net::SocketGroupMessageModel& message) {
        manager->OnChat(room, WithStickerType(message));
    });
    // These events share one payload type, so a single handler turns them into chat lines.
    for (auto* event : {&socket.OnNewMember, &socket.OnMemberLeft, &socket.OnGroupKiked, &socket.OnGroupLeveledUp,
                        &socket.OnGroupPlayerDonated})
        event->Add(manager, &GroupManager::OnSystemMessage);
    return made;
}

GroupManager* GroupManager::TryGet() {
    SocialManager* social = SocialManager::TryGet();
    return social ? dynamic_cast<GroupManager*>(social->groupManager.get()) : nullptr;
}

void GroupManager::OnSystemMessage(const net::GroupEventResponse& event) { OnGetChat(MessageOfEvent(event), ""); }

// Drops rooms without a group first, then goes through the groups and takes over their names and
// pictures. An empty `groups` therefore removes all rooms.
void GroupManager::KeepInStep(const std::vector<GroupData>& groups) {
    const auto isGone = [&](const ChatRoom& room) {
        return std::ranges::none_of(groups, [&](auto& group) { return std::to_string(group.Id) == room->id; });
    };
    bool changed = std::erase_if(chatList, isGone) > 0;
    for (const GroupData& group : groups) {
        const ChatRoom room = GetChat(std::to_string(group.Id), "");
        // `std::exchange` stores the new value and returns the old one to compare. `|=` doesn't
        // short-circuit, so both assignments run even once a change is known.
        changed |= std::exchange(room->name, group.Name) != group.Name;
        changed |= std::exchange(room->avatar, group.Image) != group.Image;
    }
    if (changed) UpdateChatListCache();
}

void GroupManager::ApplyHistory(const std::string& groupId, std::vector<CachedMessage> history, int unreadCount) {
    const ChatRoom room = FindChat(groupId);
    // An empty history leaves the stored messages as they are.
    if (!room || history.empty()) return;
    room->messages = std::move(history);
    room->SetLastMessage();
    // `ReadMessges` remembers how much of the server's count was seen here, and never falls in
    // this method. With 5 unread and the view open it becomes 5, leaving none unseen; if the
    // server later says 7 with the view closed, 2 are unseen. The `max` with 0 covers a server
    // count below what was read.
    if (room->OpenView()) room->ReadMessges = std::max(room->ReadMessges, unreadCount);
    room->notSeenMessagesCount = std::max(0, unreadCount - room->ReadMessges);
    UpdateChatListCache();
}

void GroupManager::RemoveRoom(const std::string& groupId) {
    std::erase(chatList, FindChat(groupId));
    UpdateChatListCache();
}

void GroupManager::RemoveMessage(const std::string& groupId, const std::string& messageId) {
    const ChatRoom room = FindChat(groupId);
    if (!room) return;
    std::erase_if(room->messages, [&](const CachedMessage& message) { return message.id == messageId; });
    // Chosen anew after the erasure, since the deleted message may have been the last one.
    room->SetLastMessage();
    UpdateChatListCache();
}

foundation::StringDataField& GroupManager::ListData() const {
    return ServiceLocator::Find<foundation::DataManager>().GetFieldOfType<foundation::GroupListData>();
}

ChatRoom GroupManager::NewRoom(const std::string& id, const std::string& name) const {
    return std::make_shared<GroupCache>(id, name);
}

bool GroupManager::IsNotMe(const CachedMessage& message) const {
    // System lines count as someone else's even when the player caused them. Donations have their
    // own type, so they go by the sender.
    return message.Type == MessageType::System || message.sender.uuid != ChatCache::MyId();
}

}  // namespace social::groups

#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "foundation/util/date_time.h"

/// The payloads of the social server's events, named as in their JSON.
namespace net {

struct ChatAvatar {
    std::string current;
    FIELDS(current)
};

struct ChatUser {
    int id = 0;
    std::string profile_name;
    ChatAvatar avatar;
    FIELDS(id, profile_name, (profile_name, "profile_Name"), avatar)
};

struct GetChatResponse {
    std::string id, message, date;
    ChatUser sender;
    FIELDS(id, message, date, sender)
};
struct ChatResponse {
    std::string id, recipient, message, date;
    FIELDS(id, recipient, message, date)
};
struct SocialSocketmessageResponse {
    std::string message;
    ChatUser sender;
    FIELDS(message, sender)
};

struct SocketErrorData {
    int code = 0;
    std::string content;
    FIELDS(kLenient, code, content)
};
/// Why the server refused or broke the connection.
struct CustomError {
    std::string message;
    std::optional<SocketErrorData> data;
    FIELDS(kLenient, message, data)
    /// "[CustomError NOT AUTHORIZED, 401, ]"
    std::string Text() const;
};

struct joinRoomsResponse {
    std::string message;
    FIELDS(message)
};
struct ReportResponse {
    std::string result;
    FIELDS(result)
};

// The unread messages of each conversation.
struct SummeryUser {
    std::string id, _id, profileName;
    ChatAvatar avatar;
    FIELDS(id, _id, profileName, avatar)
};
struct SummeryItem {
    int count = 0;
    SummeryUser sender;
    FIELDS(count, sender)
};
struct ChatSummaryResponse {
    std::vector<SummeryItem> conversations;
    FIELDS(conversations)
};
struct Conversation {
    std::string ProfileName, Id;
    int Count = 0;
    FIELDS(kLenient, (ProfileName, "sender.profileName"), (Id, "sender.id"), Count)
};

struct Invitation {
    int id = 0, lobby = 0, max_players = 0, match_type = 0;
    std::string _id, name, link, createdAt, updatedAt;
    bool is_shared = false;
    ChatUser owner, invitee;
    FIELDS(id, _id, lobby, name, is_shared, link, owner, invitee, max_players, match_type, createdAt, updatedAt)
};
/// What "friendly_match_invited" carries.
using FriendlyMatchInvitedResponse = Invitation;
/// An invitation as the lobby screens show it.
struct AddFriendDto {
    std::string AvatarFace, FriendName, Id;  // of the one who invites
    int InvitationId = 0;
    std::string LobbyName;  // the lobby's id
    bool IsShared = false;
};

struct SocialGroup {
    int id = 0;
    std::string name, info;
    FIELDS(id, name, info)
};
struct SocialMessage {
    std::string id, type, message;
    ChatUser sender;
    FIELDS(id, type, message, sender)
};
/// A message in a group's chat room.
struct ChatGroupRsponse : SocialMessage {
    std::string date, room, Avatar;  // the room is the group's id
    DERIVED_FIELDS(SocialMessage, date, room, Avatar)
};
/// The same from another member.
using GetChatGroupResponse = ChatGroupRsponse;
/// A player came, left or gave something, or the group reached a level.
struct GroupEventResponse {
    int group_id = 0;
    SocialGroup group;
    SocialMessage message;
    std::string date;
    ChatUser user;
    engine::Json package;  // what was donated
    FIELDS(group_id, group, message, date, user, package)
    int GroupId() const { return group_id ? group_id : group.id; }
};
/// Requests and invitations to a group.
struct GroupMembershipResponse {
    SocialGroup group;
    ChatUser inviter, user;
    FIELDS(group, inviter, user)
};
using GroupInvitedResponse = GroupMembershipResponse;
using GroupJoinRequestResponse = GroupMembershipResponse;
using GroupRequestAcceptedResponse = GroupMembershipResponse;
using GroupLeftResponse = GroupMembershipResponse;
struct GroupGameStartedResponse {
    SocialGroup group;
    engine::Json lobby;
    FIELDS(group, lobby)
};
using GroupGameLobbyCreatedResponse = GroupGameStartedResponse;
struct GroupLobbyClosedResponse {
    int group = 0, lobby = 0;
    FIELDS(group, lobby)
};

// The same as the chats keep and show them.

struct SocialChatMessageSender {
    std::string uuid, profileName, avatarId = "1";
    // Only in the chat of a hosted match: the sender's seat, and the role by name and as a number of its RoleList.
    static constexpr int kDefaultRole = 13;
    int logicalId = -1;
    std::string roleName;
    int role = kDefaultRole;
};
using SocketChatMessageSender = SocialChatMessageSender;

struct SocialChatMessageModel {
    std::string id, message;
    foundation::DateTime dateTime;
    SocialChatMessageSender sender;
    std::optional<bool> isMyMessage;
};
struct SocketChatMessageModel : SocialChatMessageModel {
    bool isRead = false, conflict = false;  // conflict: not confirmed by the server yet
    enum class Kind { Message, Stiker, Info } type = Kind::Message;
    std::string image;
};
struct SocketGroupMessageModel : SocketChatMessageModel {
    std::string GroupId, Name, Nickname, Avatar;
    enum class messageType { Chat, System, Sticker, Donation, LevelUp } Type = messageType::Chat;
};

}  // namespace net

#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "foundation/util/date_time.h"

/// What the social server tells, as its JSON names it.
namespace net {

struct ChatAvatar {
    std::string current;
    template <class V> void Fields(V& v) { v("current", current); }
};

struct ChatUser {
    int id = 0;
    std::string profile_name;
    ChatAvatar avatar;
    template <class V> void Fields(V& v) {
        v("id", id), v("profile_name", profile_name), v("profile_Name", profile_name), v("avatar", avatar);
    }
};

struct GetChatResponse {
    std::string id, message, date;
    ChatUser sender;
    template <class V> void Fields(V& v) { v("id", id), v("message", message), v("date", date), v("sender", sender); }
};
struct ChatResponse {
    std::string id, recipient, message, date;
    template <class V> void Fields(V& v) {
        v("id", id), v("recipient", recipient), v("message", message), v("date", date);
    }
};
struct SocialSocketmessageResponse {
    std::string message;
    ChatUser sender;
    template <class V> void Fields(V& v) { v("message", message), v("sender", sender); }
};

struct Invitation {
    int id = 0, lobby = 0, max_players = 0, match_type = 0;
    std::string _id, name, link, createdAt, updatedAt;
    bool is_shared = false;
    ChatUser owner, invitee;
    template <class V> void Fields(V& v) {
        v("id", id), v("_id", _id), v("lobby", lobby), v("name", name), v("is_shared", is_shared), v("link", link);
        v("owner", owner), v("invitee", invitee), v("max_players", max_players), v("match_type", match_type);
        v("createdAt", createdAt), v("updatedAt", updatedAt);
    }
};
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
    template <class V> void Fields(V& v) { v("id", id), v("name", name), v("info", info); }
};
struct SocialMessage {
    std::string id, type, message;
    ChatUser sender;
    template <class V> void Fields(V& v) { v("id", id), v("type", type), v("message", message), v("sender", sender); }
};
/// A message in a group's chat room.
struct ChatGroupRsponse : SocialMessage {
    std::string date, room, Avatar;  // the room is the group's id
    template <class V> void Fields(V& v) {
        SocialMessage::Fields(v), v("date", date), v("room", room), v("Avatar", Avatar);
    }
};
/// A player came, left or gave something, or the group reached a level.
struct GroupEventResponse {
    int group_id = 0;
    SocialGroup group;
    SocialMessage message;
    std::string date;
    ChatUser user;
    engine::Json package;  // what was donated
    template <class V> void Fields(V& v) {
        v("group_id", group_id), v("group", group), v("message", message), v("date", date), v("user", user),
            v("package", package);
    }
    int GroupId() const { return group_id ? group_id : group.id; }
};
/// Requests and invitations to a group.
struct GroupMembershipResponse {
    SocialGroup group;
    ChatUser inviter, user;
    template <class V> void Fields(V& v) { v("group", group), v("inviter", inviter), v("user", user); }
};
using GroupInvitedResponse = GroupMembershipResponse;
using GroupJoinRequestResponse = GroupMembershipResponse;
using GroupRequestAcceptedResponse = GroupMembershipResponse;
using GroupLeftResponse = GroupMembershipResponse;
struct GroupGameStartedResponse {
    SocialGroup group;
    engine::Json lobby;
    template <class V> void Fields(V& v) { v("group", group), v("lobby", lobby); }
};
using GroupGameLobbyCreatedResponse = GroupGameStartedResponse;
struct GroupLobbyClosedResponse {
    int group = 0, lobby = 0;
    template <class V> void Fields(V& v) { v("group", group), v("lobby", lobby); }
};

// The same as the chats keep and show them.

struct SocialChatMessageSender {
    std::string uuid, profileName, avatarId = "1";
};

struct SocketChatMessageModel {
    std::string id, message;
    foundation::DateTime dateTime;
    SocialChatMessageSender sender;
    std::optional<bool> isMyMessage;
    bool isRead = false, conflict = false;  // conflict: not confirmed by the server yet
    enum class Kind { Message, Stiker, Info } type = Kind::Message;
    std::string image;
};
struct SocketGroupMessageModel : SocketChatMessageModel {
    std::string GroupId, Name, Nickname, Avatar;
    enum class messageType { Chat, System, Sticker, Donation, LevelUp } Type = messageType::Chat;
};

}  // namespace net

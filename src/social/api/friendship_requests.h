#pragma once
#include "account/auth/profile_requests.h"
#include "foundation/util/date_time.h"
#include "net/http/main_server_request.h"
#include "social/friends/add_friend_requester_service.h"

namespace social {

using PlayerProfile = account::OtherUserProfileDataStructure;

/// The one reader of a player's object in the social and group responses. What is missing or odd reads as empty or 0.
struct SocialProfilesDeserializer {
    static PlayerProfile GetDeserializedProfile(const engine::Json& profile);
};

/// An entry of the list of friends, of friend requests or of playmates.
struct SocialUsersDataStructure {
    static constexpr int kOffline = 0, kOnline = 1, kInMatch = 2;

    int id = 0;  // of the friendship or the request, not of the player
    PlayerProfile profile;
    foundation::DateTime createdTime;
    int status = kOffline;  // as shown: live presence may replace the server's
    int serverStatus = kOffline;
};
using SocialUsers = std::vector<SocialUsersDataStructure>;

}  // namespace social

/// The profile is the entry's "sender" or "second_player", or else the entry itself.
template <> struct engine::JsonForm<social::SocialUsersDataStructure> {
    static void Read(const Json& from, social::SocialUsersDataStructure& to);
    static Json Write(const social::SocialUsersDataStructure& entry);
};

namespace social {

struct GetFriendListRequest : net::Request<SocialUsers> {
    GetFriendListRequest() : Request(GET, "/api/social/friendship/") {}
};

struct GetFriendRequestListRequest : net::Request<SocialUsers> {
    GetFriendRequestListRequest() : Request(GET, "/api/social/friendship/request/") {}
};

struct RecentlyPlaymateRequestResponse : net::Request<SocialUsers> {
    RecentlyPlaymateRequestResponse() : Request(GET, "/api/player/recently_playmate/") {}
};

/// Sends a friend request to the player whom the server finds at this address.
struct FindPlayerRequest : net::Request<> {
    explicit FindPlayerRequest(const FriendAddress& to);
};

/// The server's reason for a refusal shows in a `Popup_SocialMessage`.
struct AcceptFriendRequest : net::Request<SocialUsersDataStructure> {
    static constexpr std::array<std::string_view, 3> kShownReasons{"you_have_reach_friend_limit", "not_found",
                                                                   "already_friend"};

    explicit AcceptFriendRequest(int requestId);
};

struct IgnoreFriendRequest : net::Request<> {
    explicit IgnoreFriendRequest(int requestId)
        : Request(POST, Path("/api/social/friendship/request/{}/ignore/", requestId)) {}
};

struct UnfriendRequestAndResponse : net::Request<> {
    explicit UnfriendRequestAndResponse(int playerId)
        : Request(POST, "/api/player/unfriend/", {{"player_id", playerId}}) {}
};

}  // namespace social

/*
 * Describes the HTTP calls of the group features: each type fixes method, path and body in its
 * constructor, and its base names the model the reply is read into. Simple actions on one group
 * share a single type, and inline functions fill in its action name and body, so another action of
 * that kind needs only another function. Constructing a request sends nothing; the caller sends it
 * or hands it to a helper that also settles a lost answer.
 */
#pragma once
#include "social/groups/api/group_records.h"

/// The groups' requests. Screens send them through the `GroupServerManager`.
namespace social::groups {

struct MyGroupsRequestAndResponse : net::Request<MyGroupsResponse> {
    MyGroupsRequestAndResponse() : Request(GET, "/api/social/group/") {}
};

// Asks the same address as `MyGroupsRequestAndResponse` but names no response model, so the caller
// gets no parsed groups from it.
struct GroupProfileRequest : net::Request<> {
    GroupProfileRequest() : Request(GET, "/api/social/group/") {}
};

struct RetrieveGroupRequestAndResponse : net::Request<GroupResponse> {
    explicit RetrieveGroupRequestAndResponse(int groupId) : Request(GET, Path("/api/social/group/{}/", groupId)) {}
};

struct GetGroupTypeRequest : net::Request<GetGroupTypeResponse> {
    GetGroupTypeRequest() : Request(GET, "/api/social/group/types/") {}
};

// Shares its path with the list of own groups; only POST makes it a creation.
struct CreateGroupRequest : net::Request<GroupResponse> {
    explicit CreateGroupRequest(const GroupCreationDto& group)
        : Request(POST, "/api/social/group/", engine::ToJson(group)) {}
};

// The constructor is defined apart because it decides field by field what goes into the body.
struct UpdateGroupRequestAndResponse : net::Request<UpdateGroupResponse> {
    explicit UpdateGroupRequestAndResponse(const UpdateGroupRequestDto& changes);
};

struct DeleteGroupRequestAndResponse : net::Request<> {
    explicit DeleteGroupRequestAndResponse(int groupId) : Request(DELETE, Path("/api/social/group/{}/", groupId)) {}
};

struct SearchForGroupRequestAndResponse : net::Request<SearchForGroupResponse> {
    explicit SearchForGroupRequestAndResponse(const std::string& name)
        : Request(GET, Path("/api/social/group/search/?name={}", name)) {}
};

/// An action on a group whose response says nothing.
struct GroupActionRequest : net::Request<> {
    // Without a body, an empty JSON object is passed on. For example, `LeaveGroupRequest(7)` posts
    // to `/api/social/group/7/leave/`.
    GroupActionRequest(int groupId, const std::string& action, engine::Json body = engine::Json::Object())
        : Request(POST, Path("/api/social/group/{}/{}/", groupId, action), std::move(body)) {}
};

inline GroupActionRequest LeaveGroupRequest(int groupId) { return {groupId, "leave"}; }
inline GroupActionRequest AcceptInvitationRequest(int groupId) { return {groupId, "accept_invitation"}; }
// Turns down an invitation the player has received. Turning down someone who asks to join is
// `DeclineGroupJoinRequestRequest`.
inline GroupActionRequest DeclineGroupRequestRequest(int groupId) { return {groupId, "decline_invitation"}; }
// The player goes out as a number under `player_id`, as for demoting and kicking. The nickname and
// join request actions send the id as text under keys of their own, so the bodies can't be
// swapped.
inline GroupActionRequest PromoteMemberRoleRequest(int groupId, int playerId) {
    return {groupId, "promote", {{"player_id", playerId}}};
}
inline GroupActionRequest DemoteMemberRoleRequest(int groupId, int playerId) {
    return {groupId, "demote", {{"player_id", playerId}}};
}
inline GroupActionRequest KickMemberRequest(int groupId, int playerId) {
    return {groupId, "kick", {{"player_id", playerId}}};
}
// The order of the ids is the reverse of the other actions: player first, then group. Both are
// `int`, so the compiler won't notice a swap.
inline GroupActionRequest SetNicknameRequestAndResponse(const std::string& nickname, int playerId, int groupId) {
    return {groupId, "set_nickname", {{"nickname", nickname}, {"member", std::to_string(playerId)}}};
}
inline GroupActionRequest AcceptGroupJoinRequestRequest(int groupId, int playerId) {
    return {groupId, "accept_join_request", {{"requesting_player_id", std::to_string(playerId)}}};
}
inline GroupActionRequest DeclineGroupJoinRequestRequest(int groupId, int playerId) {
    return {groupId, "decline_join_request", {{"requesting_player_id", std::to_string(playerId)}}};
}
GroupActionRequest SendGroupInvitesToPlayersRequest(int groupId, const FriendAddress& to);

/// The first form of adding a member, with its fixed group. No screen sends it.
struct AddGroupMemberRequest : net::Request<AddGroupMemberResponse> {
    // Takes only the body of `FindPlayerRequest`, so both name a player in the same way.
    explicit AddGroupMemberRequest(const FriendAddress& to)
        : Request(POST, "/api/social/group/4/send_join_request/", FindPlayerRequest(to).Body()) {}
};

struct ReceivedInvitationsRequestAndResponse : net::Request<ReceivedInvitationsResponse> {
    ReceivedInvitationsRequestAndResponse() : Request(GET, "/api/social/group/received_invitations/") {}
};

struct SendGroupJoinRequestRequest : net::Request<GroupResponse> {
    explicit SendGroupJoinRequestRequest(int groupId)
        : Request(GET, Path("/api/social/group/{}/send_join_request/", groupId)) {
        // Although it's a GET, this asks to join and so changes something on the server. The mark
        // keeps it from being treated as a harmless read.
        SendOnlyOnce();
    }
};

struct GetGroupJoinRequestsRequest : net::Request<GetGroupJoinRequestsRespone> {
    explicit GetGroupJoinRequestsRequest(int groupId)
        : Request(GET, Path("/api/social/group/{}/received_join_request/", groupId)) {}
};

struct RetrieveGroupChatListRequest : net::Request<RetrieveGroupChatListResponse> {
    // An empty offset is left out altogether. With group 7 and limit 20 the query is
    // `group_id=7&limit=20&direction=previous`; an offset of 55 adds `&offset=55` after the group.
    explicit RetrieveGroupChatListRequest(const RequestToLoadOlderMessagesGroup& query)
        : Request(GET, Path("/api/social/group/chat?group_id={}", query.group_id) +
                           (query.offset.empty() ? "" : Path("&offset={}", query.offset)) +
                           Path("&limit={}&direction=previous", query.limit)) {}
};

struct GroupChatSummaryRequest : net::Request<GroupChatSummaryResponse> {
    GroupChatSummaryRequest() : Request(GET, "/api/social/group/chat/summary/") {}
};

struct DeleteGroupChatsRequest : net::Request<> {
    // Both ids travel in the query, since this DELETE is given no body.
    DeleteGroupChatsRequest(const std::string& messageIds, const std::string& groupId)
        : Request(DELETE, Path("/api/social/group/chat/?message_ids={}&group_id={}", messageIds, groupId)) {}
};

struct ReportGroupChatRequest : net::Request<> {
    explicit ReportGroupChatRequest(const std::string& messageId)
        : Request(GET, Path("/api/social/group/chat/{}/report/", messageId)) {
        // Reporting changes something on the server too, so this GET is marked in the same way as
        // the request to join.
        SendOnlyOnce();
    }
};

struct RetrieveGroupLevelsRequest : net::Request<GroupChunkModel> {
    // `GatherPages` builds this type from a page number alone, starting at 1, so the constructor
    // has to keep that form. The same holds for `GetDonationsRequestAndResponse`.
    explicit RetrieveGroupLevelsRequest(int page) : Request(GET, Path("/api/social/group/level/?page={}", page)) {}
};

struct RetrieveGroupLevelsConfigurationsRequest : net::Request<RetrieveGroupLevelsConfigurationsResponse> {
    RetrieveGroupLevelsConfigurationsRequest() : Request(GET, "/api/social/group/level/configuration/") {}
};

struct GetDonationsRequestAndResponse : net::Request<GetDonationsResponse> {
    explicit GetDonationsRequestAndResponse(int page)
        : Request(GET, Path("/api/social/group/donation/?page={}", page)) {}
};

struct BuyGroupDonationRequestAndResponse : net::Request<> {
    // The item is named in the path and the receiving group in the body, under `group`.
    BuyGroupDonationRequestAndResponse(int groupId, int itemId)
        : Request(POST, Path("/api/social/group/donation/{}/donate/", itemId), {{"group", groupId}}) {}
};

struct DonationHistoryRequest : net::Request<DonationHistoryResponse> {
    DonationHistoryRequest(int groupId, int page)
        : Request(GET, Path("/api/social/group/{}/donation/history/?page={}", groupId, page)) {}
};

struct GetGroupMembersLeaderboardRequest : net::Request<GetGroupMembersLeaderboardResponse> {
    explicit GetGroupMembersLeaderboardRequest(int groupId)
        : Request(GET, Path("/api/social/group/{}/leaderboard/?offset=10/", groupId)) {}
};

struct GroupShopPackageRequest : net::Request<GroupShopPackageRespone> {
    // The type goes out as its number, so reordering the enumerators would change what is asked
    // for.
    explicit GroupShopPackageRequest(ShopPackageType type)
        : Request(GET, Path("/api/social/group/shop_package/list_with_items/?type={}", int(type))) {}
};

struct BuyGroupShopPackageRequest : net::Request<BuyGroupShopPackageResponse> {
    // The package is in the path and the buying group in the body, here under `group_id` and not
    // `group` as for a donation.
    BuyGroupShopPackageRequest(int groupId, int packageId)
        : Request(POST, Path("/api/social/group/shop_package/{}/buy/", packageId), {{"group_id", groupId}}) {}
};

}  // namespace social::groups

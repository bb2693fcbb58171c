#pragma once
#include "foundation/services/state_service.h"
#include "social/groups/api/group_records.h"

namespace social::groups {

/// The groups' calls to the main server, with the toasts and the stored values that all their callers share. When the
/// answer to a change is lost, they ask the server whether it was made.
class GroupServerManager final : public foundation::StateService<GroupServerManager> {
public:
    template <class T = net::NoData> using Response = engine::Task<net::Reply<T>>;

    /// After each `RetrieveGroup`, so that all open screens of that group follow.
    engine::Event<const GroupResponse&> retrieved;

    Response<MyGroupsResponse> MyGroups();
    /// Also stores the player's role, the wallet and the lobby discount of the group.
    Response<GroupResponse> RetrieveGroup(int groupId);
    Response<GetGroupTypeResponse> GetGroupTypes();
    Response<GroupResponse> CreateGroup(const GroupCreationDto& group);
    Response<UpdateGroupResponse> UpdateGroup(const UpdateGroupRequestDto& changes);
    Response<> DeleteGroup(int groupId);
    Response<> LeaveGroup(int groupId);
    Response<SearchForGroupResponse> SearchByName(const std::string& groupName);

    // These three tell their outcome in a toast.
    engine::Task<bool> KickMemberRole(int groupId, int playerId);
    engine::Task<bool> PromoteMemberRole(int groupId, int playerId);
    engine::Task<bool> DemoteMemberRole(int groupId, int playerId);
    Response<> GiveNickName(const std::string& nickname, int playerId, int groupId);

    Response<> SendInviteToPlayer(int groupId, const FriendAddress& to);
    Response<ReceivedInvitationsResponse> ReceivedInvitations();
    Response<> AcceptGroupRequest(int groupId);  // an invitation; a refusal shows in a toast
    Response<> IgnoreGroupRequest(int groupId);
    /// Joins an open group, or asks to join another. A refusal shows in a toast.
    engine::Task<bool> JoinGroup(int groupId, GroupAccessibilityType type);
    Response<GetGroupJoinRequestsRespone> ReceivedJoinRequests(int groupId);
    Response<> AcceptGroupjoinRequest(int groupId, int playerId);
    Response<> DeclineGroupjoinRequest(int groupId, int playerId);

    // Despite their names, these two are about friend requests.
    Response<> AddGroupMember(const FriendAddress& to);
    Response<SocialUsers> GetGroupJoinRequests();

    Response<RetrieveGroupChatListResponse> ListChats(const RequestToLoadOlderMessagesGroup& query);
    Response<GroupChatSummaryResponse> GetGroupChatSummary();
    Response<> ReportMessageGroup(const std::string& messageId);
    Response<> DeleteMessageGroup(const std::string& messageId, const std::string& groupId);

    /// Gathers all pages, and stores the thresholds and the highest level. Nothing after a failure.
    engine::Task<std::optional<GroupLevels>> RetrieveGroupLevels();
    Response<RetrieveGroupLevelsConfigurationsResponse> RetrieveLevelsConfiguration();

    engine::Task<std::optional<std::vector<Donation>>> GetDonations();  // of all pages
    Response<> BuyGroupDonationItems(int groupId, int itemId);
    Response<GetGroupMembersLeaderboardResponse> GetDonationLeaderboard(int groupId);
    Response<DonationHistoryResponse> GetDonationHistory(int groupId, int page);

    Response<GroupShopPackageRespone> RetrieveGroupShopPackages(ShopPackageType type);
    /// `assetId` is what the package brings. A refusal shows in a toast.
    Response<BuyGroupShopPackageResponse> BuyGroupShopPackage(int groupId, int packageId, int assetId);

    /// Fetches the player's own wallet, after the server has charged it.
    engine::Task<> UpdateWallet();
};

}  // namespace social::groups

/*
 * Sends the group requests and turns their replies into results, shared data and toasts. A
 * changing call usually goes through a helper that settles a lost answer, either by reading the
 * server's state and judging it with a check defined here or by repeating the request; wrappers
 * then log or show the outcome. Retrieving a group stores its roles, wallet and discount for other
 * code and then raises an event. Loading the levels stores their thresholds, which the reading of
 * a group needs to work out its level, so retrieval loads them first when there are none.
 */
#include "social/groups/api/group_server_manager.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "rewards/result/wallet_refresh.h"
#include "social/api/social_server_manager.h"
#include "social/groups/api/group_requests.h"
#include "social/groups/group_static_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/late_outcome.h"

using namespace engine;
using foundation::SetData;

namespace social::groups {
namespace {

template <class T = net::NoData> using Replied = GroupServerManager::Response<T>;

// Replaces the shared role data with that of this group. A reply without members changes nothing:
// `OwnRole()` would be Guest, and both flags and the owner would be wiped.
void StoreRoles(const GroupResponse& group) {
    if (group.Members.empty()) return;
    std::vector<std::string> admins;
    std::string owner;
    for (const Member& member : group.Members) {
        if (member.Role == "admin") admins.push_back(std::to_string(member.User.ID));
        // Only the first owner in the list counts. If none is listed, the stored owner becomes
        // empty text.
        if (member.Role == "owner" && owner.empty()) owner = std::to_string(member.User.ID);
    }
    // `RoleOf` gives one role, so the flags exclude each other: an owner is stored as admin 0 and
    // owner 1. The list of admins leaves the owner out as well.
    SetData<foundation::IsGroupAdmin>(int(group.OwnRole() == GroupRole::Admin));
    SetData<foundation::IsGroupOwner>(int(group.OwnRole() == GroupRole::Owner));
    SetData<foundation::GroupOwner>(owner);
    foundation::ReplaceData<foundation::GroupAdmins>(admins);
}

// An empty wallet keeps the amount stored before, where `Gems()` would have put 0 in its place.
void StoreWalletAndDiscount(const GroupResponse& group) {
    if (!group.wallet.empty()) SetData<foundation::GroupWallet>(group.Gems());
    SetData<foundation::GroupHasLobbyDiscount>(group.HasDiscount);
    // Without a discount, the values of the last one stay stored, so a reader has to look at
    // `GroupHasLobbyDiscount` before using them.
    if (!group.HasDiscount) return;
    SetData<foundation::LastGroupLobbyDiscount>(Json(group.CurrentLevel.Discount).Text());
    SetData<foundation::LastGroupLobbyDiscountDuration>(group.CurrentLevel.DiscountDuration);
    SetData<foundation::LastGroupLobbyDiscountExpirationTime>(group.DiscountExpirationTime);
}

/// Logs a failure after that text.
template <class T> Replied<T> Logged(Replied<T> request, std::string failure) {
    auto response = co_await request;
    if (!response) foundation::LogWarning("{}{}", failure, response.text);
    co_return response;
}

// The action is the end of a text key: "join" looks up "action.join".
template <class T> Replied<T> ToastWhenLate(Replied<T> sent, const std::string& action) {
    return ui::ToastWhenLate(std::move(sent), GroupStaticTexts::Get("action." + action));
}

// Reduces a reply to success or failure and shows a toast for either. It doesn't look at `isLate`,
// so a request already wrapped in `ToastWhenLate` shouldn't be passed in: the player could get two
// toasts for one failure.
Task<bool> ToastOutcome(Replied<> request, std::string done) {
    const auto reply = co_await request;
    if (!reply) ui::ToastFailure(reply);
    if (reply) GroupStaticTexts::Toast(done);
    co_return bool(reply);
}

// Loads the pages one after another and joins their results. If a page fails, the ones before it
// are dropped and the result is `nullopt`, so a caller can't mistake a part for the whole. At the
// page limit, though, it returns what it has so far. `Item` can't be deduced, so callers name both
// types.
template <class Request, class Item> Task<std::optional<std::vector<Item>>> GatherPages(std::string failure) {
    constexpr int kMaxPages = 100;
    std::vector<Item> items;
    for (int page = 1; page <= kMaxPages; ++page) {
        auto response = co_await Logged(Request(page).Send(), failure);
        if (!response) co_return std::nullopt;
        items.insert(items.end(), response->Results.begin(), response->Results.end());
        // An empty page ends the loop even when another is announced, which avoids pointless
        // requests up to the limit. Pages of 10, 10 and 3 items, the third without a next one,
        // give 23 items in three requests.
        if (!response->HasNext() || response->Results.empty()) break;
    }
    co_return items;
}

// What the server shows once a change is made. They judge it after a lost answer.

bool IsListed(const MyGroupsResponse& own, int group) { return std::ranges::count(own, group, &GroupData::Id) > 0; }
// These checks take the state read from the server first and the wanted value second, the form
// `SendOnce` is given throughout.
constexpr auto kIsMember = [](const MyGroupsResponse& own, int group) { return IsListed(own, group); };
constexpr auto kIsNoMember = [](const MyGroupsResponse& own, int group) { return !IsListed(own, group); };

// The role a player should have once a change has worked. Guest stands for not being in the group
// at all.
struct Standing {
    int player = 0;
    GroupRole role{};
};
constexpr auto kHasRole = [](const GroupResponse& group, const Standing& wanted) {
    return group.RoleOf(wanted.player) == wanted.role;
};

// Kicking, promoting and demoting differ only in the request and the role expected afterwards.
// Promoting player 42 expects {42, Admin}; kicking expects {42, Guest}, which `RoleOf` returns for
// a player who is no longer listed.
Replied<> ChangeRole(const GroupActionRequest& request, int groupId, Standing wanted) {
    return net::SendOnce(request, RetrieveGroupRequestAndResponse(groupId), wanted, kHasRole);
}

/// A player may have groups of one name, so the new one is known by its id, too.
constexpr auto kFindNew = [](const MyGroupsResponse& now, const MyGroupsResponse& before,
                             const std::string& name) -> std::optional<GroupResponse> {
    // If the player had groups 3 and 5 and now has 3, 5 and 9, only 9 can match, and only if its
    // name does. The name passed in has to be trimmed already. The response carries nothing but
    // the id, so a caller needing more has to retrieve the group.
    for (const GroupData& group : now)
        if (!IsListed(before, group.Id) && Trimmed(group.Name) == name) return GroupResponse{.Id = group.Id};
    return std::nullopt;
};

/// A new name has a price, so the name alone decides. Without one, all else has to be as it was wanted.
constexpr auto kFindChanges = [](const GroupResponse& group,
                                 const UpdateGroupRequestDto& wanted) -> std::optional<UpdateGroupResponse> {
    // A field that wasn't asked for matches any value, so only the wanted changes are compared.
    const auto is = [](const auto& wish, const auto& value) { return !wish || *wish == value; };
    const auto info = wanted.Info ? std::optional(Trimmed(*wanted.Info)) : std::nullopt;
    // For the banner, the check goes by `wanted.Banner` against the group's image. The request
    // itself sends `BannerInventoryId`, which isn't compared here.
    const bool isDone =
        wanted.Name
            ? Trimmed(*wanted.Name) == Trimmed(group.Name)
            : (is(wanted.Image, group.Image) && is(wanted.Banner, group.BannerImage) && is(info, Trimmed(group.Info)) &&
               is(wanted.IsSearchable, group.IsSearchable) && is(wanted.HideMembers, group.HideMembers) &&
               is(wanted.MinimumCup, group.MinimumCup) && is(wanted.JoinMemberState, group.Accessibility()));
    if (!isDone) return std::nullopt;
    // Filled from the group as just read, so the caller gets the values the server holds, in the
    // form of an ordinary answer.
    return UpdateGroupResponse{.Group = {.Name = group.Name,
                                         .Avatar = group.Image,
                                         .Info = group.Info,
                                         .Banner = group.BannerImage,
                                         .JoinMemberState = group.JoinMemberState,
                                         .IsSearchable = group.IsSearchable,
                                         .HideMembers = group.HideMembers,
                                         .MinimumCup = group.MinimumCup}};
};

/// The same gift may be given twice, so a new entry of the history tells of this one.
constexpr auto kIsGiven = [](const DonationHistoryResponse& now, const DonationHistoryResponse& before, int item) {
    // All three conditions are needed. If the history held entries 11 and 12 before and now holds
    // 13 too, only 13 can count, and only if this player gave it and it's the same item. An older
    // gift of that item doesn't count.
    return std::ranges::any_of(now.Results, [&](const DonationHistoryModel& gift) {
        return gift.IsForThisPlayer() && gift.Package.Id == item &&
               !std::ranges::count(before.Results, gift.Id, &DonationHistoryModel::Id);
    });
};

}  // namespace

// Returns the zero-based index of the level reached, or -1 without thresholds. They have to be in
// ascending order for the binary search. With 0, 100 and 250, an xp of 100 gives 1, 180 also gives
// 1, and 300 gives 2. An xp below the first threshold gives 0.
int SetLevel(int currentXp, const std::vector<int>& thresholds) {
    if (thresholds.empty()) return -1;
    const auto reached = std::ranges::lower_bound(thresholds, currentXp);
    const int index = int(reached - thresholds.begin());
    // `lower_bound` finds the first threshold not below the xp. On an exact hit that level is
    // reached; otherwise it's the one before. The test against `end()` has to come first, as an xp
    // above the last threshold leaves nothing to dereference.
    return reached != thresholds.end() && *reached == currentXp ? index : std::max(0, index - 1);
}

// Works on the thresholds last stored by `RetrieveGroupLevels`, in the order of the levels. The
// call needs the `groups::` prefix, since this member hides the free function of the same name.
int GroupResponseDeseializer::SetLevel(int currentXp) {
    std::vector<int> thresholds;
    for (const Json& level : foundation::Data<foundation::groupThresholds>())
        thresholds.push_back(level.Get("Threshold", 0));
    return groups::SetLevel(currentXp, thresholds);
}

// The share of the way to the next level, from 0 to 1. With thresholds 100 and 250, an xp of 160
// gives 60 / 150 = 0.4. On the last level the level's own threshold serves as the span: at 250, an
// xp of 300 gives 50 / 250 = 0.2. A span of zero or less gives 0 and so avoids the division.
double LevelProgress(int xp, const GroupLevelModel& current, const std::optional<GroupLevelModel>& next) {
    const double span = next ? double(next->Threshold) - current.Threshold : current.Threshold;
    return span > 0 ? std::clamp((double(xp) - current.Threshold) / span, 0.0, 1.0) : 0;
}

// The data may arrive as JSON or as text that contains JSON. Text that can't be parsed becomes an
// empty value and doesn't make the whole asset fail.
void Asset::AfterRead(const Json& from) {
    const Json& data = from["data"];
    Data = data.IsString() ? Json::TryParse(data.String()).value_or(Json()) : data;
}

void Member::AfterRead(const Json& from) { User = SocialProfilesDeserializer::GetDeserializedProfile(from["user"]); }

void GroupResponse::AfterRead(const Json& from) { GroupResponseDeseializer::Complete(*this, from); }

// Fills in what needs more than a plain copy of a field: the owner's profile, values with a
// fallback, and the level. The xp is taken from `level_score` and, where that's absent, from `xp`.
void GroupResponseDeseializer::Complete(GroupResponse& group, const Json& from) {
    constexpr int kDefaultAdditionalMembers = 10;
    group.Owner = SocialProfilesDeserializer::GetDeserializedProfile(from["owner"]);
    group.CurrentXp = from.Get("level_score", from.Get("xp", 0));
    GroupLevelModel& level = group.CurrentLevel;
    level.AdditionalMemberReward = from["level"].Get("additional_member_reward", kDefaultAdditionalMembers);
    level.Discount = from["discount"].Get("discount", 0.0);
    // Until the thresholds are known, the server's id of the level stands.
    if (const int index = SetLevel(from.Get("xp", 0)); index >= 0) level.ID = index + 1;
}

// Turns the server's level ids, which count from 1, into list positions. A missing id becomes -1,
// which matches no level in `GroupLevelsResponseDeserializer::Complete`.
void RetrieveGroupLevelsConfigurationsResponse::AfterRead(const Json& from) {
    IsSearchableOptionOnLevel = from["searchable_option"].Get("id", 0) - 1;
    MemberHideOptionOnLevel = from["hide_members"].Get("id", 0) - 1;
    NicknameOptionOnLevel = from["nickname_level"].Get("id", 0) - 1;
}

// Marks each option only on the level that brings it, not on those above. An option with id 3 was
// stored as 2, so the third level gets the mark. Ids are rewritten by position, so the list has to
// be whole and in order; the index may only rise after the comparisons.
void GroupLevelsResponseDeserializer::Complete(GroupLevels& levels,
                                               const RetrieveGroupLevelsConfigurationsResponse& options) {
    int index = 0;
    for (GroupChunckResponse& level : levels) {
        level.HasSearchable = options.IsSearchableOptionOnLevel == index;
        level.HasNickname = options.NicknameOptionOnLevel == index;
        level.HasHiddenMember = options.MemberHideOptionOnLevel == index;
        level.Id = ++index;
    }
}

bool DonationHistoryModel::IsForThisPlayer() const { return Player.id == OwnPlayerId(); }

// The server's text is compared with the names of the enumerators, and the update request sends
// those names back. Renaming one would break both. Unknown or empty text counts as `close`.
GroupAccessibilityType GroupResponse::Accessibility() const {
    for (const auto type : EnumAll<GroupAccessibilityType>())
        if (EnumName(type) == JoinMemberState) return type;
    return GroupAccessibilityType::close;
}

// A player who isn't listed is a Guest, and a listed one whose role is neither "owner" nor "admin"
// is a plain Member. The checks on lost answers rely on this difference.
GroupRole GroupResponse::RoleOf(int playerId) const {
    const auto member = std::ranges::find(Members, playerId, [](const Member& member) { return member.User.ID; });
    if (member == Members.end()) return GroupRole::Guest;
    if (member->Role == "owner") return GroupRole::Owner;
    return member->Role == "admin" ? GroupRole::Admin : GroupRole::Member;
}

GroupRole GroupResponse::OwnRole() const { return RoleOf(OwnPlayerId()); }

// The last entry of the wallet is the one that counts.
int GroupResponse::Gems() const { return wallet.empty() ? 0 : wallet.back().Amount; }

// Only fields that are set enter the body, so the rest isn't mentioned to the server. An empty
// image is skipped as well, whereas an empty info text is sent and can clear the old one.
UpdateGroupRequestAndResponse::UpdateGroupRequestAndResponse(const UpdateGroupRequestDto& changes)
    : Request(POST, Path("/api/social/group/{}/update_settings/", changes.GroupId)) {
    Json& body = Body();
    if (changes.Name) body.Set("name", *changes.Name);
    if (changes.Image && !changes.Image->empty()) body.Set("image", {{"current", *changes.Image}});
    if (changes.Info) body.Set("info", *changes.Info);
    if (changes.IsSearchable) body.Set("is_searchable", *changes.IsSearchable);
    if (changes.HideMembers) body.Set("hide_members", *changes.HideMembers);
    if (changes.BannerInventoryId) body.Set("banner", *changes.BannerInventoryId);
    if (changes.MinimumCup) body.Set("minimum_cup", *changes.MinimumCup);
    if (changes.JoinMemberState) body.Set("join_member_state", EnumName(*changes.JoinMemberState));
}

// Parts of the address that are empty are left out of the body; if both are given, both are sent.
GroupActionRequest SendGroupInvitesToPlayersRequest(int groupId, const FriendAddress& to) {
    GroupActionRequest request(groupId, "invite");
    if (!to.zolvaneId.empty()) request.Body().Set("zolvane_id", to.zolvaneId);
    if (!to.mobileNumber.empty()) request.Body().Set("mobile_number", to.mobileNumber);
    return request;
}

Replied<MyGroupsResponse> GroupServerManager::MyGroups() { return MyGroupsRequestAndResponse().Send(); }

Replied<GroupResponse> GroupServerManager::RetrieveGroup(int groupId) {
    // The level id is worked out while the reply is being read, so the thresholds have to be there
    // before the request. If loading them fails, the group is still retrieved and keeps the id
    // from the server.
    if (foundation::Data<foundation::groupThresholds>().empty()) {
        co_await RetrieveGroupLevels();
    }
    auto response =
        co_await Logged(RetrieveGroupRequestAndResponse(groupId).Send(), "Can't Retrieve Group Because of + ");
    if (!response) co_return response;
    StoreRoles(*response);
    StoreWalletAndDiscount(*response);
    // Raised last, so that listeners already find the new roles and wallet in the shared data. A
    // failed retrieval raises nothing and leaves that data alone.
    retrieved.Raise(*response);
    co_return response;
}

Replied<GetGroupTypeResponse> GroupServerManager::GetGroupTypes() {
    return Logged(GetGroupTypeRequest().Send(), "Can't Get Group Types ");
}

Replied<GroupResponse> GroupServerManager::CreateGroup(const GroupCreationDto& group) {
    // `kFindNew` compares with trimmed names, so the wanted one is trimmed here; otherwise a stray
    // space would hide a group that was created.
    auto sent =
        net::SendOnce(CreateGroupRequest(group), MyGroupsRequestAndResponse(), Trimmed(group.GroupName), kFindNew);
    return Logged(ToastWhenLate(sent, "create"), "Can't Create Group + ");
}

// Neither logs nor shows a failure, so the caller has to deal with it.
Replied<UpdateGroupResponse> GroupServerManager::UpdateGroup(const UpdateGroupRequestDto& changes) {
    return net::SendOnce(UpdateGroupRequestAndResponse(changes), RetrieveGroupRequestAndResponse(changes.GroupId),
                         changes, kFindChanges);
}

// After a lost answer, the deletion counts as done once the group is gone from the player's own
// groups. Leaving is judged in the same way.
Replied<> GroupServerManager::DeleteGroup(int groupId) {
    return Logged(
        net::SendOnce(DeleteGroupRequestAndResponse(groupId), MyGroupsRequestAndResponse(), groupId, kIsNoMember),
        "Can't Update Group because of ");
}

Replied<> GroupServerManager::LeaveGroup(int groupId) {
    auto sent = net::SendOnce(LeaveGroupRequest(groupId), MyGroupsRequestAndResponse(), groupId, kIsNoMember);
    return Logged(ToastWhenLate(sent, "leave"), "Can't Leave Group  ");
}

Replied<SearchForGroupResponse> GroupServerManager::SearchByName(const std::string& groupName) {
    return Logged(SearchForGroupRequestAndResponse(groupName).Send(), "Search group failed  + ");
}

Task<bool> GroupServerManager::KickMemberRole(int groupId, int playerId) {
    auto sent = ChangeRole(KickMemberRequest(groupId, playerId), groupId, {playerId, GroupRole::Guest});
    return ToastOutcome(Logged(sent, "Can't Kick Member  "), "KickedMember");
}

Task<bool> GroupServerManager::PromoteMemberRole(int groupId, int playerId) {
    auto sent = ChangeRole(PromoteMemberRoleRequest(groupId, playerId), groupId, {playerId, GroupRole::Admin});
    return ToastOutcome(Logged(sent, "Can't Promote Member  "), "PromotedMember");
}

Task<bool> GroupServerManager::DemoteMemberRole(int groupId, int playerId) {
    auto sent = ChangeRole(DemoteMemberRoleRequest(groupId, playerId), groupId, {playerId, GroupRole::Member});
    return ToastOutcome(Logged(sent, "Can't Demote Member  "), "DemotedMember");
}

Replied<> GroupServerManager::GiveNickName(const std::string& nickname, int playerId, int groupId) {
    using Wanted = std::pair<int, std::string>;
    // Both nicknames are trimmed, so spaces at the ends don't make a nickname that was set look
    // missing.
    const auto hasNickname = [](const GroupResponse& group, const Wanted& wanted) {
        return std::ranges::any_of(group.Members, [&](const Member& member) {
            return member.User.ID == wanted.first && Trimmed(member.Nickname) == Trimmed(wanted.second);
        });
    };
    return Logged(net::SendOnce(SetNicknameRequestAndResponse(nickname, playerId, groupId),
                                RetrieveGroupRequestAndResponse(groupId), Wanted(playerId, nickname), hasNickname),
                  "Can't Give nickname ");
}

// This path has no read that would show whether the invitation went out, so it repeats the request
// where others check the state.
Replied<> GroupServerManager::SendInviteToPlayer(int groupId, const FriendAddress& to) {
    auto sent = net::RepeatUntilKnown(SendGroupInvitesToPlayersRequest(groupId, to), "already_member");
    return Logged(ToastWhenLate(sent, "invite"), "Sending invite to player failed.");
}

Replied<ReceivedInvitationsResponse> GroupServerManager::ReceivedInvitations() {
    return ReceivedInvitationsRequestAndResponse().Send();
}

Replied<> GroupServerManager::AcceptGroupRequest(int groupId) {
    auto sent = net::SendOnce(AcceptInvitationRequest(groupId), MyGroupsRequestAndResponse(), groupId, kIsMember);
    const auto response = co_await Logged(ToastWhenLate(sent, "join"), "AcceptInvitation Failed.");
    // A late failure is left to `ToastWhenLate`; a second toast here would repeat it.
    if (!response && !response.isLate) ui::ToastFailure(response);
    co_return response;
}

Replied<> GroupServerManager::IgnoreGroupRequest(int groupId) {
    // Declining has worked when the player's received invitations hold none for this group.
    const auto isGone = [](const ReceivedInvitationsResponse& invitations, int group) {
        return std::ranges::none_of(invitations, [group](const auto& each) { return each.Group.Id == group; });
    };
    auto sent =
        net::SendOnce(DeclineGroupRequestRequest(groupId), ReceivedInvitationsRequestAndResponse(), groupId, isGone);
    return Logged(ToastWhenLate(sent, "decline"), "AcceptInvitation Failed.");
}

// An open group takes the player in at once, so the list of own groups can settle a lost answer.
// For the other types the player only asks, which that list can't show, so the request is repeated
// instead. The two cases have different toast texts, "join" and "ask".
Task<bool> GroupServerManager::JoinGroup(int groupId, GroupAccessibilityType type) {
    const SendGroupJoinRequestRequest request(groupId);
    // The join request answers with a `GroupResponse`, so this check has to supply one and not
    // just a yes or no as `kIsMember` does. Only the id is filled in.
    const auto findOwn = [](const MyGroupsResponse& own, int group) {
        return IsListed(own, group) ? std::optional(GroupResponse{.Id = group}) : std::nullopt;
    };
    auto sent = type == GroupAccessibilityType::open
                    ? ToastWhenLate(net::SendOnce(request, MyGroupsRequestAndResponse(), groupId, findOwn), "join")
                    : ToastWhenLate(net::RepeatUntilKnown(request, "already_member"), "ask");
    const auto response = co_await Logged(sent, "Can't Join Group");
    if (!response && !response.isLate) ui::ToastFailure(response);
    co_return bool(response);
}

Replied<GetGroupJoinRequestsRespone> GroupServerManager::ReceivedJoinRequests(int groupId) {
    return GetGroupJoinRequestsRequest(groupId).Send();
}

Replied<> GroupServerManager::AcceptGroupjoinRequest(int groupId, int playerId) {
    // Any role but Guest will do, since a player who was accepted may have been promoted by the
    // time the group is read.
    const auto isMember = [](const GroupResponse& group, int player) {
        return group.RoleOf(player) != GroupRole::Guest;
    };
    return ToastWhenLate(net::SendOnce(AcceptGroupJoinRequestRequest(groupId, playerId),
                                       RetrieveGroupRequestAndResponse(groupId), playerId, isMember),
                         "answer");
}

Replied<> GroupServerManager::DeclineGroupjoinRequest(int groupId, int playerId) {
    // Shows only that the request is no longer waiting, which is enough for an answer of no.
    // Accepting checks the members instead.
    const auto isGone = [](const GetGroupJoinRequestsRespone& requests, int player) {
        return std::ranges::none_of(requests, [player](const auto& each) { return each.user.id == player; });
    };
    return ToastWhenLate(net::SendOnce(DeclineGroupJoinRequestRequest(groupId, playerId),
                                       GetGroupJoinRequestsRequest(groupId), playerId, isGone),
                         "answer");
}

Replied<> GroupServerManager::AddGroupMember(const FriendAddress& to) { return FindPlayerRequest(to).Send(); }

// Returns the player's friend requests. Those who ask to join a group come from
// `ReceivedJoinRequests`.
Replied<SocialUsers> GroupServerManager::GetGroupJoinRequests() { return GetFriendRequestListRequest().Send(); }

Replied<RetrieveGroupChatListResponse> GroupServerManager::ListChats(const RequestToLoadOlderMessagesGroup& query) {
    return RetrieveGroupChatListRequest(query).Send();
}

Replied<GroupChatSummaryResponse> GroupServerManager::GetGroupChatSummary() { return GroupChatSummaryRequest().Send(); }

Replied<> GroupServerManager::ReportMessageGroup(const std::string& messageId) {
    return Logged(net::RepeatUntilKnown(ReportGroupChatRequest(messageId)), "Report Message Faild");
}

Replied<> GroupServerManager::DeleteMessageGroup(const std::string& messageId, const std::string& groupId) {
    return Logged(net::RepeatUntilKnown(DeleteGroupChatsRequest(messageId, groupId)), "Report Message Faild");
}

// Loads all levels with their options and stores the thresholds for `SetLevel`. Failed options
// aren't fatal: the levels are completed with a default set. Failed levels end the call before
// anything is stored, so earlier thresholds stay in use.
Task<std::optional<GroupLevels>> GroupServerManager::RetrieveGroupLevels() {
    auto optionsRequest = RetrieveLevelsConfiguration();
    auto pages = GatherPages<RetrieveGroupLevelsRequest, GroupChunckResponse>("Retrieve Group Levels Failed\n");
    auto options = co_await optionsRequest;
    auto levels = co_await pages;
    if (!levels) {
        foundation::LogInfo("Failed to get levels");
        co_return std::nullopt;
    }
    GroupLevelsResponseDeserializer::Complete(*levels,
                                              options ? *options : RetrieveGroupLevelsConfigurationsResponse());
    std::vector<Json> thresholds;
    for (const GroupChunckResponse& level : *levels)
        thresholds.push_back(Json{{"Threshold", level.Threshold}});
    foundation::ReplaceData<foundation::groupThresholds>(thresholds);
    // The limit is the last zero-based index, not the number of levels: 30 levels give 29, and an
    // empty list gives -1.
    SetData<foundation::LevelsLimit>(int(thresholds.size()) - 1);
    co_return levels;
}

Replied<RetrieveGroupLevelsConfigurationsResponse> GroupServerManager::RetrieveLevelsConfiguration() {
    return Logged(RetrieveGroupLevelsConfigurationsRequest().Send(), "RetrieveLevelsConfiguration Failed:  ");
}

Task<std::optional<std::vector<Donation>>> GroupServerManager::GetDonations() {
    return GatherPages<GetDonationsRequestAndResponse, Donation>("Get donations error \n");
}

// Only the first page of the history is compared, so the check depends on a new gift appearing
// there.
Replied<> GroupServerManager::BuyGroupDonationItems(int groupId, int itemId) {
    return Logged(net::SendOnce(BuyGroupDonationRequestAndResponse(groupId, itemId), DonationHistoryRequest(groupId, 1),
                                itemId, kIsGiven),
                  "BuyGroupDonationItems Faild");
}

Replied<GetGroupMembersLeaderboardResponse> GroupServerManager::GetDonationLeaderboard(int groupId) {
    return Logged(GetGroupMembersLeaderboardRequest(groupId).Send(), "Get leaderboard donations error \n");
}

Replied<DonationHistoryResponse> GroupServerManager::GetDonationHistory(int groupId, int page) {
    return Logged(DonationHistoryRequest(groupId, page).Send(), "Failed To get donation history items");
}

Replied<GroupShopPackageRespone> GroupServerManager::RetrieveGroupShopPackages(ShopPackageType type) {
    return Logged(GroupShopPackageRequest(type).Send(), "Get Group Shop Packages error \n");
}

// `assetId` isn't sent; it only serves to find the bought asset in the group's inventory when the
// answer is lost. That inventory is then returned as the response.
Replied<BuyGroupShopPackageResponse> GroupServerManager::BuyGroupShopPackage(int groupId, int packageId, int assetId) {
    constexpr int kPaymentRequired = 402, kForbidden = 403;
    const auto findOwned = [](const GroupResponse& group, int asset) {
        const bool isOwned =
            std::ranges::any_of(group.Inventory, [asset](const auto& owned) { return owned.Type.Id == asset; });
        return isOwned ? std::optional(group.Inventory) : std::nullopt;
    };
    auto sent = net::SendOnce(BuyGroupShopPackageRequest(groupId, packageId), RetrieveGroupRequestAndResponse(groupId),
                              assetId, findOwned);
    auto response =
        co_await Logged(ToastWhenLate(sent, "buy"), "Faild To Buy Group Shop Package Group Shop Packages error \n");
    if (response || response.isLate) co_return response;
    // The status decides only when the reply has no code of its own. A 402 without a code shows
    // the toast about funds; a 402 with one sets the status to 0 here and so goes to
    // `ToastFailure`, which gets the whole response.
    const int status = response.code.empty() ? response.status : 0;
    if (status == kPaymentRequired)
        GroupStaticTexts::Toast("GroupInsufficienFunds");
    else if (status == kForbidden)
        GroupStaticTexts::Toast("GroupPrivilegesNeeded");
    else
        ui::ToastFailure(response);
    co_return response;
}

// The event is raised only after a successful refresh, so listeners aren't told of an update that
// didn't happen.
Task<> GroupServerManager::UpdateWallet() {
    if (!co_await rewards::RefreshWalletAndHud()) co_return foundation::LogWarning("Failed T Get Wallet Datas");
    foundation::Raise(foundation::UserProfileWasUpdated(), this);
}

}  // namespace social::groups

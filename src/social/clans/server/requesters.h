/*
 * Lets clan code call the server through static functions in structs without state, so no instance
 * is needed and the awaited task brings the result. Changes with nothing to tell yield
 * std::monostate, and lists yield one page together with the number of the next. Submitting,
 * extending and renewing tags need the ids in ServerClanDataContainerService, so they have to come
 * after its load.
 */
#pragma once
#include "engine/kernel/task.h"
#include "social/clans/model/results.h"

// Each requester sends one request, or a short chain of them. When the answer to a change is lost, it asks the server
// whether the change was made. Only here do the server's error codes become failure results.
namespace social::clans {

// The default std::monostate is a real value, so a change without data can still fill
// responseData.
template <class Data = std::monostate> using Requested = engine::Task<RequesterResult<Data>>;
template <class Item> using RequestedPage = Requested<PaginatedData<Item>>;

/// Gives the new clan's id. The loading overlay is shown meanwhile.
struct ClanCreateRequester {
    static Requested<int> RequestToCreateClan(Clan clan, ClanMemberAdditionPolicy policy);
};
struct ClanJoinRequester {
    static Requested<> RequestToJoinClan(int clanId);
};
struct ClanCreateJoiningRequestRequester {
    static Requested<> RequestToCreateJoinRequest(int clanId);
};
struct ClanLeaveRequester {
    static Requested<> RequestToLeaveClan(int clanId);
};
struct ClanKickMemberRequester {
    // memberId is the id of the entry in the clan's member list, not that of the user in it.
    static Requested<> RequestToKickMember(int memberId);
};
struct ClanTransferOwnershipRequester {
    static Requested<> RequestToTransferOwnership(int clanId, int memberId);
};
struct ClanDisbandRequester {
    static Requested<> RequestToDisbandClan(int clanId);
};
struct ClanAcceptJoinRequestRequester {
    // playerId is not part of the accept request; it serves to find the new member in the clan
    // afterwards.
    static Requested<Member> RequestToAcceptJoinRequest(int joinRequestId, int playerId);
};
struct ClanDeclineJoinRequestRequester {
    static Requested<> RequestToDeclineJoinRequest(int joinRequestId);
};
struct ClanEditNameRequester {
    static Requested<> RequestToEditClanName(int clanId, const std::string& newClanName);
};
struct ClanChangeMemberAdditionPolicyRequester {
    static Requested<> RequestToChangeMemberAdditionPolicy(int clanId, ClanMemberAdditionPolicy newPolicy);
};
/// The loading overlay is shown meanwhile.
struct ClanEditCosmeticRequester {
    // Takes the asset's own id and looks up the inventory entry itself. An asset that is not in
    // the inventory changes nothing.
    static Requested<> RequestToChangeClanCosmetics(int assetId);
};

struct ClanSubmitTagRequester {
    // The number of letters chooses the tag type, and a length without a type sends no request.
    static Requested<ClanTag> RequestToSubmitTag(std::string tagName);
};
struct ClanExtendTagRequester {
    // Pass the tag as it stands before the call, since its expirationTime is what the new one is
    // measured against.
    static Requested<> RequestToExtendTag(ClanTag clanTag);
};
struct ClanRenewTagRequester {
    static Requested<> RequestToRenewTag(ClanTag clanTag);
};
struct ClanRelinquishTagRequester {
    static Requested<> RequestToRelinquishTag(int tagId);
};
struct TagAppearanceChangerRequester {
    // Takes the wanted state, not the present one: true hides the tag.
    static Requested<> RequestToChangeTagAppearance(bool isTagHidden);
};
struct ClanTagDataGetterRequester {
    static Requested<ClanTag> RequestGetPlayerTag();
    static Requested<bool> RequestIsPlayerTagHidden();
};

struct OthersClanGetterRequester {
    static Requested<ClanData> RequestToGetOthersClan(int clanId);
};
struct SearchedClanGetterRequester {
    static RequestedPage<ClanData> RequestToGetSearchedClans(const std::string& query, int pageNumber);
};
struct SuggestedClanGetterRequester {
    static RequestedPage<ClanData> RequestToGetSuggestedClans(int pageNumber);
};
struct ReleasedTagsGetterRequester {
    static RequestedPage<ClanTagData> RequestToGetReleasedTags(const std::string& searchQuery, int pageNumber);
};
struct ClanActionsHistoryGetterRequester {
    static RequestedPage<ClanAction> RequestToGetClanActionsHistory(int pageNumber);
};
struct ClanJoinRequestsGetterRequester {
    static RequestedPage<ClanJoinRequest> RequestToGetClanJoinRequests(int pageNumber);
};

}  // namespace social::clans

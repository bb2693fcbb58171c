#pragma once
#include "social/clans/model/entities.h"

// What the screens are given to show. Each record is a copy, which its reader may change.
namespace social::clans {

enum class TagState {
    NoneTag,          // there is none, or its time to be taken back has passed too
    ActiveTag,        // expires after the alarm period
    CloseToDeadline,  // expires within the alarm period
    InPenaltyTime,    // has expired, and may still be renewed
};

/// In search results and suggestions the members are empty records, which stand only for their count.
struct MemberData {
    int memberId = 0;
    ClanRole clanRole = ClanRole::NoneRole;
    account::UserModel userModel;
};

struct ClanNameData {
    std::string name;
};
struct ClanIdentificationData {
    int id = 0;
    std::string organizationId;
};
/// The first asset is the avatar in use.
using ClanCosmeticsData = ClanCosmeticModel;
struct ClanMemberAdditionPolicyData {
    std::optional<ClanMemberAdditionPolicy> memberAdditionPolicy;  // none for one that this version doesn't know
};
struct ClanMembersData {
    std::vector<MemberData> members;
    int maxMembersCapacity = 0;
};
struct ClanTagData {
    int id = 0;
    std::string tagPlate;  // the picture's id; empty for the tags of other clans
    std::string tagName;
    DateTime tagExpirationDate, tagReservationEndDate;
};

/// Any clan: the player's, another one, or a search result.
struct ClanData {
    ClanMemberAdditionPolicyData policy;
    ClanCosmeticsData cosmetics;
    ClanNameData name;
    std::optional<ClanTagData> tag;
    ClanIdentificationData identification;
    std::optional<ClanMembersData> members;
};

struct ClanMainData {
    ClanData clanData;
    TagState tagState = TagState::NoneTag;
    std::vector<ClanAction> clanActionsHistory;     // the first page
    std::vector<ClanJoinRequest> clanJoinRequests;  // the first page
    ClanRole userClanRole = ClanRole::NoneRole;
    int totalNumberOfJoinRequests = 0;  // as of the last load
};

struct CreateClanData {
    Cost cost;
};
struct EditClanData {
    std::optional<Cost> editNameCost;
    ClanData clanData;  // without tag and members
};
struct SubmitTagData {
    std::vector<Cost> costs;  // one for each letter count: FindCost(costs, SubmitTagCost.ForLetters(2))
    TimeSpan tagDurationAfterSubmition{};
};
struct ExtendTagData {
    std::optional<Cost> cost;
    TimeSpan tagExtensionDuration{};
    DateTime tagExpireDate;
    ClanTagData clanTagData;
    TagState tagState = TagState::NoneTag;
};
struct ReacquireTagData {
    std::optional<Cost> cost;
    TimeSpan tagExtensionDuration{};
    DateTime tagReleaseDate;
    ClanTagData clanTagData;
};
using PlayerTagProfileData = account::UserTag;

/// One page of a list of the server.
template <class Item> struct PaginatedData {
    std::vector<Item> data;
    std::optional<int> nextPageNumber;  // none on the last page
};

}  // namespace social::clans

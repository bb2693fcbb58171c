#pragma once
#include "account/user/user_model.h"
#include "foundation/util/date_time.h"

// A clan as the device knows it. All of these are plain values.
namespace social::clans {

using foundation::DateTime;
using foundation::TimeSpan;

/// The time by which tags expire.
DateTime ClanTimeNow();

enum class ClanRole { NoneRole, NormalMember, Leader };
enum class ClanMemberAdditionPolicy { AddEveryonePolicy, CloseToJoinPolicy, RequestOnlyPolicy };

struct Member {
    int id = 0;  // of the membership; the player's id is in the user model
    account::UserModel userModel;
    ClanRole clanRole = ClanRole::NoneRole;

    /// The crown on the member's tag follows the role.
    void ChangeClanRole(ClanRole newRole);
};

struct ClanAvatarAsset {
    int id = 0;
    std::string name, imageUrl;
};
/// Avatars are the only assets that a clan has.
using ClanAsset = ClanAvatarAsset;

struct ClanCosmeticModel {
    std::vector<ClanAsset> clanAssets;

    std::optional<ClanAsset> FetchClanAsset() const;
    /// Removes the first asset and appends this one.
    void ChangeClanAsset(ClanAsset clanAsset);
};

struct Clan {
    int id = 0;
    std::string clanName;
    std::vector<Member> members;
    ClanCosmeticModel clanCosmeticModel;
    std::string organizationId;  // the ID that players give each other

    Member* FindMember(int memberId);
    void AddMemberToClan(Member member) { members.push_back(std::move(member)); }
    void RemoveMemberFromClan(int memberId);
};

/// The letters that a clan's members wear beside their names.
struct ClanTag {
    int id = 0;
    std::string name;
    DateTime expirationTime;
    account::TagCosmetic tagCosmetic;
    DateTime reservationEnd;  // kEarliestTime when the server names none

    void ExtendTime(TimeSpan duration) { expirationTime += duration; }
};
int LetterCount(std::string_view tagName);

inline constexpr DateTime kEarliestTime = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);
inline constexpr DateTime kLatestTime = std::chrono::sys_days(std::chrono::year(9999) / 12 / 31);

struct ClanJoinRequest {
    int id = 0;
    account::UserModel userModel;
};

enum class ClanActionKind {
    CreateClanAction,
    JoinClanAction,
    LeaveClanAction,
    DeleteClanAction,
    EditClanNameAction,
    EditCosmeticClanAction,
    ChangeMemberAdditionPolicyClanAction,
    KickMemberClanAction,
    PromoteMemberClanAction,
    AcceptJoinClanRequestAction,
    DeclineJoinClanRequestAction,
    SubmitClanTagAction,
    RenewClanTagAction,
    RelinquishClanTagAction,
    ExtendClanTagAction,
    TagExpiredClanAction,
    OwnershipTrensferredClanAction,
};

/// Who did what in a clan, and when.
struct ClanAction {
    ClanActionKind kind{};
    DateTime executionDateTime;
    std::optional<Member> actor;
    std::optional<Member> target;  // who was kicked, promoted, accepted, declined or made the leader
    TimeSpan extendDuration{};     // of an ExtendClanTagAction
};

struct MemberCapacityAbility {
    int capacity = 0;
};
/// What a level gives its clan. Room for members is all that there is.
using ClanAbility = MemberCapacityAbility;

struct ClanLevel {
    int level = 1;
    std::vector<ClanAbility> clanAbilities;
};

enum class CostKind {
    CreateClanCost,
    EditClanNameCost,
    SubmitTwoLetterClanTagCost,
    SubmitThreeLetterClanTagCost,
    ExtendTwoLetterClanTagCost,
    ExtendThreeLetterClanTagCost,
    ReacquireTwoLetterClanTagCost,
    ReacquireThreeLetterClanTagCost,
};
struct Cost {
    CostKind kind{};
    std::string currencyName;
    int amount = 0;
};
/// The first cost of that kind.
std::optional<Cost> FindCost(const std::vector<Cost>& costs, std::optional<CostKind> kind);

/// A price that depends on the length of the tag.
struct TagCostKinds {
    CostKind twoLetters, threeLetters;
    std::optional<CostKind> ForLetters(int letterCount) const;
    bool Has(CostKind kind) const { return kind == twoLetters || kind == threeLetters; }
};
inline constexpr TagCostKinds SubmitTagCost{CostKind::SubmitTwoLetterClanTagCost,
                                            CostKind::SubmitThreeLetterClanTagCost};
inline constexpr TagCostKinds ExtendTagCost{CostKind::ExtendTwoLetterClanTagCost,
                                            CostKind::ExtendThreeLetterClanTagCost};
inline constexpr TagCostKinds ReacquireTagCost{CostKind::ReacquireTwoLetterClanTagCost,
                                               CostKind::ReacquireThreeLetterClanTagCost};

}  // namespace social::clans

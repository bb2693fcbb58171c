#pragma once
#include "social/clans/model/records.h"
#include "social/clans/server/api.h"

namespace social::clans {

/// Turns the server's objects into entities and records. Roles, policies, assets and notifications that this version
/// doesn't know become none, or are left out.
struct ClanDataAdapter {
    static Clan CreateClan(const ClanDto& clanDto, const std::vector<ClanInventoryAssetDto>& clanInventory);
    static Member CreateMember(const ClanMemberWrapperDto& memberDto, const std::optional<TagDto>& tagDto);
    static std::optional<Member> CreateUserMembership(const ClanDto& clanDto);
    static TagAppreanceState ExtractUserTagState(const ClanDto& clanDto);
    static ClanRole CreateClanRole(std::string_view roleName);
    static std::optional<ClanMemberAdditionPolicy> CreateMemberAdditionPolicy(const ClanHeadDto& clanDto);
    static std::string JoinStateOf(ClanMemberAdditionPolicy policy);
    static std::vector<ClanJoinRequest> CreateJoinRequests(const ClanJoinRequestsResponseDto& page);
    static std::vector<ClanAction> CreateClanActionHistory(const NotificationListDto& page);

    static ClanData CreateClanData(const ClanDto& clanDto, int capacity);
    static ClanData CreateClanData(const ClanResultDto& clanDto, int capacity);

    /// With an empty cosmetic.
    static ClanTag CreateTag(const TagDto& tagDto);
    static ClanTag CreateTag(const TagDto& tagDto, ClanRole userClanRole);
    static account::TagCosmetic CreateTagCosmetic(ClanRole userClanRole);
    static ClanTagData CreateClanTagData(const TagDto& tag);

    static std::vector<ClanAsset> CreateInitialClanAssets(const std::vector<ClanAssetDto>& initialAssets);
    /// The selected ones first.
    static std::vector<ClanAsset> CreateInventoryAssets(std::vector<ClanInventoryAssetDto> inventoryAssets);

    static std::vector<Cost> CreateClanCosts(const ClanTypeDto& clanTypeDto);
    static ClanLevel CreateClanLevel(const ClanTypeDto& clanTypeDto);
    static std::vector<Cost> CreateTagCosts(const std::vector<SingleTagTypeDto>& tagTypes);
    static std::vector<Cost> CreateExtendTagCosts(const std::vector<SingleTagTypeExtenstionDto>& extensions,
                                                  int charactersCount);

    static DateTime TimeOf(std::int64_t unixSeconds);
    static TimeSpan DurationOf(double seconds);
};

}  // namespace social::clans

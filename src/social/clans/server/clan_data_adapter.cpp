#include "social/clans/server/clan_data_adapter.h"

#include "account/user/user_model_container.h"
#include "social/clans/server/clan_notification_action_factory.h"

namespace social::clans {
namespace {

constexpr std::pair<ClanMemberAdditionPolicy, std::string_view> kJoinStates[] = {
    {ClanMemberAdditionPolicy::AddEveryonePolicy, "open"},
    {ClanMemberAdditionPolicy::CloseToJoinPolicy, "close"},
    {ClanMemberAdditionPolicy::RequestOnlyPolicy, "request_only"},
};

account::UserModel UserModelOf(const engine::Json& player) {
    return player.IsMap() ? account::GenerateUserModel(player) : account::UserModel();
}

const ClanMemberWrapperDto* FindOwnEntry(const ClanDto& clanDto) {
    const int ownId = foundation::ServiceLocator::Find<account::UserModelAttributeFetcherService>().User().id;
    for (const auto& entry : clanDto.Members)
        if (UserModelOf(entry.User).id == ownId) return &entry;
    return nullptr;
}

std::optional<ClanAsset> CreateClanAsset(const ClanAssetDto& asset) {
    if (!engine::EqualsIgnoringCase(asset.AssetType, "avatar")) return std::nullopt;
    return ClanAvatarAsset{asset.ID, asset.Name, asset.ImageUrl};
}

void AddCost(std::vector<Cost>& costs, std::optional<CostKind> kind, const CostDto& cost) {
    if (kind) costs.push_back({*kind, cost.Currency.Name, cost.Amount});
}

ClanData CreateHeadData(const ClanHeadDto& clanDto, int capacity) {
    ClanData data{.policy = {ClanDataAdapter::CreateMemberAdditionPolicy(clanDto)},
                  .cosmetics = {ClanDataAdapter::CreateInventoryAssets(clanDto.inventoryAssets)},
                  .name = {clanDto.Name},
                  .identification = {clanDto.Id, clanDto.ClanId},
                  .members = ClanMembersData{.maxMembersCapacity = capacity}};
    if (clanDto.Tag) data.tag = ClanDataAdapter::CreateClanTagData(*clanDto.Tag);
    return data;
}

}  // namespace

// Clans and members

Clan ClanDataAdapter::CreateClan(const ClanDto& clanDto, const std::vector<ClanInventoryAssetDto>& clanInventory) {
    Clan clan{.id = clanDto.Id, .clanName = clanDto.Name, .organizationId = clanDto.ClanId};
    for (const auto& entry : clanDto.Members)
        clan.AddMemberToClan(CreateMember(entry, clanDto.Tag));
    for (const auto& entry : clanInventory)
        if (const auto asset = CreateClanAsset(entry.ClanAsset); asset && entry.IsSelected)
            clan.clanCosmeticModel.clanAssets.push_back(*asset);
    return clan;
}

Member ClanDataAdapter::CreateMember(const ClanMemberWrapperDto& memberDto, const std::optional<TagDto>& tagDto) {
    Member member{memberDto.Id, UserModelOf(memberDto.User), CreateClanRole(memberDto.Role)};
    if (tagDto) member.userModel.tag = {.tagName = tagDto->Tag, .tagCosmetic = CreateTagCosmetic(member.clanRole)};
    return member;
}

std::optional<Member> ClanDataAdapter::CreateUserMembership(const ClanDto& clanDto) {
    const auto* own = FindOwnEntry(clanDto);
    if (!own) return std::nullopt;
    return CreateMember(*own, std::nullopt);
}

TagAppreanceState ClanDataAdapter::ExtractUserTagState(const ClanDto& clanDto) {
    const auto* own = FindOwnEntry(clanDto);
    return !own || own->TagState == "show" ? TagAppreanceState::Show : TagAppreanceState::Hidden;
}

ClanRole ClanDataAdapter::CreateClanRole(std::string_view roleName) {
    if (roleName == "owner") return ClanRole::Leader;
    return roleName == "member" ? ClanRole::NormalMember : ClanRole::NoneRole;
}

std::optional<ClanMemberAdditionPolicy> ClanDataAdapter::CreateMemberAdditionPolicy(const ClanHeadDto& clanDto) {
    for (const auto& [policy, state] : kJoinStates)
        if (state == clanDto.ClanJoinState) return policy;
    return std::nullopt;
}

std::string ClanDataAdapter::JoinStateOf(ClanMemberAdditionPolicy wanted) {
    for (const auto& [policy, state] : kJoinStates)
        if (policy == wanted) return std::string(state);
    return "open";
}

std::vector<ClanJoinRequest> ClanDataAdapter::CreateJoinRequests(const ClanJoinRequestsResponseDto& page) {
    std::vector<ClanJoinRequest> requests;
    for (const auto& request : page.Results)
        requests.push_back({request.Id, UserModelOf(request.Player)});
    return requests;
}

std::vector<ClanAction> ClanDataAdapter::CreateClanActionHistory(const NotificationListDto& page) {
    std::vector<ClanAction> history;
    for (const auto& entry : page.Results) {
        auto action = ClanNotificationActionFactory::Create(entry.NotificationType, entry.Initiator, entry.Target,
                                                            entry.Metadata.ExtendDuration, entry.CreatedTime);
        if (action) history.push_back(std::move(*action));
    }
    return history;
}

ClanData ClanDataAdapter::CreateClanData(const ClanDto& clanDto, int capacity) {
    ClanData data = CreateHeadData(clanDto, capacity);
    for (const auto& entry : clanDto.Members) {
        Member member = CreateMember(entry, clanDto.Tag);
        data.members->members.push_back({member.id, member.clanRole, std::move(member.userModel)});
    }
    return data;
}

ClanData ClanDataAdapter::CreateClanData(const ClanResultDto& clanDto, int capacity) {
    constexpr int kMostMembers = 1000;  // a wild count must not exhaust the memory
    ClanData data = CreateHeadData(clanDto, capacity);
    data.members->members.resize(std::size_t(std::clamp(clanDto.Members, 0, kMostMembers)));
    return data;
}

// Tags

ClanTag ClanDataAdapter::CreateTag(const TagDto& tagDto) {
    return {.id = tagDto.Id,
            .name = tagDto.Tag,
            .expirationTime = TimeOf(tagDto.Expiration),
            .reservationEnd = tagDto.ReservationEnd ? TimeOf(*tagDto.ReservationEnd) : kEarliestTime};
}

ClanTag ClanDataAdapter::CreateTag(const TagDto& tagDto, ClanRole userClanRole) {
    ClanTag tag = CreateTag(tagDto);
    tag.tagCosmetic = CreateTagCosmetic(userClanRole);
    return tag;
}

account::TagCosmetic ClanDataAdapter::CreateTagCosmetic(ClanRole userClanRole) {
    using enum account::TagTopAsset;
    constexpr const char* kDefaultPlate = "1";
    return {kDefaultPlate, userClanRole == ClanRole::Leader ? Crown : None};
}

ClanTagData ClanDataAdapter::CreateClanTagData(const TagDto& tagDto) {
    const ClanTag tag = CreateTag(tagDto);
    return {tag.id, "", tag.name, tag.expirationTime, tag.reservationEnd};
}

// Assets and prices

std::vector<ClanAsset> ClanDataAdapter::CreateInitialClanAssets(const std::vector<ClanAssetDto>& initialAssets) {
    std::vector<ClanAsset> assets;
    for (const auto& dto : initialAssets)
        if (auto asset = CreateClanAsset(dto)) assets.push_back(std::move(*asset));
    return assets;
}

std::vector<ClanAsset> ClanDataAdapter::CreateInventoryAssets(std::vector<ClanInventoryAssetDto> inventoryAssets) {
    std::ranges::stable_partition(inventoryAssets, &ClanInventoryAssetDto::IsSelected);
    std::vector<ClanAsset> assets;
    for (const auto& entry : inventoryAssets)
        if (auto asset = CreateClanAsset(entry.ClanAsset)) assets.push_back(std::move(*asset));
    return assets;
}

std::vector<Cost> ClanDataAdapter::CreateClanCosts(const ClanTypeDto& clanTypeDto) {
    std::vector<Cost> costs;
    AddCost(costs, CostKind::CreateClanCost, clanTypeDto.CreateCost);
    AddCost(costs, CostKind::EditClanNameCost, clanTypeDto.ChangeNameCost);
    return costs;
}

ClanLevel ClanDataAdapter::CreateClanLevel(const ClanTypeDto& clanTypeDto) {
    return {.level = 1, .clanAbilities = {{clanTypeDto.MaxMemberCount}}};
}

std::vector<Cost> ClanDataAdapter::CreateTagCosts(const std::vector<SingleTagTypeDto>& tagTypes) {
    std::vector<Cost> costs;
    for (const auto& type : tagTypes) {
        AddCost(costs, SubmitTagCost.ForLetters(type.CharactersCount), type.SubmitCost);
        AddCost(costs, ReacquireTagCost.ForLetters(type.CharactersCount), type.RefreshCostAfterExpiration);
    }
    return costs;
}

std::vector<Cost> ClanDataAdapter::CreateExtendTagCosts(const std::vector<SingleTagTypeExtenstionDto>& extensions,
                                                        int charactersCount) {
    std::vector<Cost> costs;
    for (const auto& extension : extensions)
        AddCost(costs, ExtendTagCost.ForLetters(charactersCount), extension.Cost);
    return costs;
}

// Times are kept within the calendar, so that no sum of them overflows.

DateTime ClanDataAdapter::TimeOf(std::int64_t unixSeconds) {
    return std::clamp(DateTime(DurationOf(double(unixSeconds))), kEarliestTime, kLatestTime);
}

TimeSpan ClanDataAdapter::DurationOf(double seconds) {
    const double longest = foundation::ToSeconds(kLatestTime - kEarliestTime);
    return std::chrono::round<TimeSpan>(std::chrono::duration<double>(std::clamp(seconds, -longest, longest)));
}

}  // namespace social::clans

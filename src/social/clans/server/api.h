/*
 * Describes the clan calls as types. A request struct names its response type in its base, and its
 * constructor fixes the method, the path and, where needed, the JSON body. The response structs
 * list in FIELDS what is read and under which key, with options that apply to the members after
 * them. Ids link the calls: one read from a response, such as that of an inventory entry or a tag
 * extension, is what a later request sends back.
 */
#pragma once
#include "engine/kernel/strings.h"
#include "net/http/main_server_request.h"

// The clan calls of the main server, and their responses. Times are seconds since 1970, durations seconds. Players are
// kept as JSON, for account::GenerateUserModel. The members after kLenient are not used yet: they are read, but can't
// make a response unreadable.
namespace social::clans {

enum class TagAppreanceState { Show, Hidden };

// A pair in FIELDS gives a member a key of its own: ImageUrl is read from "image".
struct ClanAssetDto {
    int ID = 0;
    std::string Name, ImageUrl, AssetType;
    FIELDS(kSnakeCase, kIgnoreCase, ID, Name, (ImageUrl, "image"), AssetType)
};
// ClanAssetsSetterRequest takes this entry's ID. ClanAsset.ID is also an int, so mixing the two up
// would compile.
struct ClanInventoryAssetDto {
    int ID = 0;  // of the entry, not of its asset
    ClanAssetDto ClanAsset;
    bool IsSelected = false;
    FIELDS(kSnakeCase, kIgnoreCase, ID, (ClanAsset, "asset"), IsSelected)
};
/// A tag names its type by the id. A released one comes with the whole type.
template <class Type> struct TagDtoWith {
    int Id = 0;
    std::string Tag, Status;
    // A missing expiration reads as 0, while a missing ReservationEnd stays empty and can be told
    // from a real time.
    std::int64_t Expiration = 0;
    std::optional<std::int64_t> ReservationEnd;
    // The braces matter when Type is int: without them a missing type would leave the id
    // uninitialized.
    Type TagType{};
    FIELDS(kSnakeCase, Id, Tag, Expiration, ReservationEnd, kLenient, Status, TagType)
};
using TagDto = TagDtoWith<int>;

// The player's own data is under "member" and stays raw JSON, while role and tag state belong to
// the membership and are kept beside it.
struct ClanMemberWrapperDto {
    int Id = 0;
    engine::Json User;
    std::string Role, TagState;
    FIELDS(kSnakeCase, Id, (User, "member"), Role, TagState)
};
/// What a clan and an entry of a list of clans have in common.
struct ClanHeadDto {
    // Only Id is required. The other members keep their defaults when absent, so a clan without a
    // tag has an empty Tag.
    int Id = 0, ClanType = 0;
    std::string Name, ClanId, ClanJoinState;
    std::vector<ClanInventoryAssetDto> inventoryAssets;
    std::optional<TagDto> Tag;
    FIELDS(kSnakeCase, kRequired, Id, kOptional, Name, ClanId, ClanJoinState, (inventoryAssets, "inventory"),
           kIgnoreCase, Tag, kLenient, ClanType)
};
// Members is a list here but a number in ClanResultDto, which is why it is not part of the shared
// head.
struct ClanDto : ClanHeadDto {
    std::vector<ClanMemberWrapperDto> Members;
    std::string Description, UserRole;
    int MinXp = 0;
    DERIVED_FIELDS(ClanHeadDto, kSnakeCase, Members, kLenient, Description, UserRole, MinXp)
};
// An entry of a list of clans carries the number of members, not the members themselves.
struct ClanResultDto : ClanHeadDto {
    int Members = 0;
    DERIVED_FIELDS(ClanHeadDto, kSnakeCase, Members)
};

/// A request to join.
struct ResultDto {
    int Id = 0;
    engine::Json Player;
    FIELDS(kSnakeCase, Id, Player)
};
// Member is required, so an answer without it counts as unreadable instead of yielding a member
// with id 0.
struct JoinRequestAcceptDto {
    ClanMemberWrapperDto Member;
    FIELDS(kIgnoreCase, kRequired, Member)
};
struct AssetDto {
    int Id = 0;
    std::string Name, Image, AssetType;
    engine::Json Config;
    FIELDS(kSnakeCase, kLenient, Id, Name, Image, AssetType, Config)
};
// The optional durations and times keep "not sent" apart from 0. ExtendDuration stands before
// kLenient, so a malformed value there does make the response unreadable.
struct NotificationMetadataDto {
    std::optional<std::int64_t> ExtendDuration, Expiration;
    std::string ClanJoinState;
    AssetDto Asset;
    FIELDS(kSnakeCase, ExtendDuration, kLenient, Expiration, ClanJoinState, Asset)
};
struct NotificationDto {
    int Id = 0;
    std::string NotificationType;
    engine::Json Initiator, Target;
    NotificationMetadataDto Metadata;
    std::int64_t CreatedTime = 0;
    FIELDS(kSnakeCase, NotificationType, Initiator, Target, Metadata, CreatedTime, kLenient, Id)
};

// Name is the one member before kLenient, so it alone can make a currency unreadable.
struct CurrencyDto {
    std::string Name;
    int Id = 0, Type = 0, Priority = 0, ImageId = 0;
    FIELDS(kSnakeCase, Name, kLenient, Id, Type, Priority, (ImageId, "image.id"))
};
struct CostDto {
    int Amount = 0;
    CurrencyDto Currency;
    FIELDS(kSnakeCase, Amount, Currency)
};
struct ClanTypeDto {
    int Id = 0;
    std::string Name;
    CostDto CreateCost, ChangeNameCost;
    int MaxMemberCount = 0, MaxOfficerCount = 0;
    FIELDS(kSnakeCase, Id, Name, CreateCost, ChangeNameCost, MaxMemberCount, kLenient, MaxOfficerCount)
};
// Durations are doubles here, unlike the whole seconds in TagDto, so mixing them needs a
// conversion. SubmitCost is read from "cost".
struct SingleTagTypeDto {
    int Id = 0, ClanType = 0, CharactersCount = 0;
    double InitialExpiration = 0, MaxExpirationDuration = 0, ReliefePeriod = 0;
    CostDto SubmitCost, RefreshCostAfterExpiration;
    FIELDS(kSnakeCase, Id, CharactersCount, InitialExpiration, MaxExpirationDuration, ReliefePeriod,
           (SubmitCost, "cost"), RefreshCostAfterExpiration, kLenient, ClanType)
};
using ReleasedTagDto = TagDtoWith<SingleTagTypeDto>;

// Id is the extension type that ExtendTagRequest and RenewTagRequest send, not the id of a tag or
// of a tag type.
struct SingleTagTypeExtenstionDto {
    int Id = 0;
    CostDto Cost;
    double ExtendDuration = 0;
    FIELDS(kSnakeCase, Id, Cost, ExtendDuration)
};
struct ClanConfig {
    struct Info {
        std::string SubmitTagInfo, ExtendTagInfo, ReleasedTagInfo, CancelTagInfo, RequestClanInfo, ClanTagStateInfo;
        FIELDS(kSnakeCase, SubmitTagInfo, ExtendTagInfo, ReleasedTagInfo, CancelTagInfo, RequestClanInfo,
               ClanTagStateInfo)
    } info;
    // Stays 0 when the server doesn't send it.
    int DaysBeforeTagExpirationToShowAlarm = 0;
    FIELDS(kSnakeCase, kIgnoreCase, info, DaysBeforeTagExpirationToShowAlarm)
};
struct ClanConfigurationDto {
    std::vector<ClanAssetDto> InitialAssets;
    ClanConfig Config;
    FIELDS(kSnakeCase, kIgnoreCase, InitialAssets, Config)
};

using SuggestedClanData = net::Paged<ClanResultDto>;
using SearchClanData = net::Paged<ClanResultDto>;
using ClanJoinRequestsResponseDto = net::Paged<ResultDto>;
using NotificationListDto = net::Paged<NotificationDto>;
using ReleasedTagsDto = net::Paged<ReleasedTagDto>;
using TagTypeDto = net::Paged<SingleTagTypeDto>;
using TagTypeExtensionDto = net::Paged<SingleTagTypeExtenstionDto>;

// Clans and their members

struct CreateClanRequest : net::Request<ClanDto> {
    // The clan type is always sent as 1; callers can't choose another.
    CreateClanRequest(const std::string& name, const std::string& description, int minXp, const std::string& joinState)
        : Request(POST, "/v1/api/clan/",
                  {{"clan_type", 1},
                   {"name", name},
                   {"description", description},
                   {"min_xp", minXp},
                   {"clan_join_state", joinState}}) {}
};
// Needs no id, as the path stands for the player's own clan. GetClanRequest fetches a clan by its
// id.
struct GetMyClanRequest : net::Request<ClanDto> {
    GetMyClanRequest() : Request(GET, "/v1/api/clan/me/") {}
};
struct GetClanRequest : net::Request<ClanDto> {
    explicit GetClanRequest(int clanId) : Request(GET, Path("/v1/api/clan/{}/", clanId)) {}
};
struct SuggestedClansGetterRequest : net::Request<SuggestedClanData> {
    explicit SuggestedClansGetterRequest(int page) : Request(GET, Path("/v1/api/clan/?page={}", page)) {}
};
// Shares its path with the suggestions and differs by the search parameter. Path fills the braces
// in order: the name "ab" and page 2 give "/v1/api/clan/?search=ab&page=2".
struct SearchClanRequest : net::Request<SearchClanData> {
    SearchClanRequest(const std::string& name, int page)
        : Request(GET, Path("/v1/api/clan/?search={}&page={}", name, page)) {}
};
struct JoinOpenClanRequest : net::Request<> {
    explicit JoinOpenClanRequest(int clanId) : Request(POST, Path("/v1/api/clan/{}/join/", clanId)) {}
};
// Asks to be let in, where JoinOpenClanRequest joins directly. The answer to it is given with the
// accept or decline request below.
struct JoinRequestClanRequest : net::Request<> {
    explicit JoinRequestClanRequest(int clanId) : Request(POST, Path("/v1/api/clan/{}/join_request/", clanId)) {}
};
struct LeaveClanRequest : net::Request<> {
    explicit LeaveClanRequest(int clanId) : Request(POST, Path("/v1/api/clan/{}/leave/", clanId)) {}
};
struct ClanDisbanderRequest : net::Request<> {
    explicit ClanDisbanderRequest(int clanId) : Request(POST, Path("/v1/api/clan/{}/disband/", clanId)) {}
};
// Both arguments are ints, so a swapped pair would compile: the clan goes into the path, the new
// owner into the body.
struct TransferOwnershipRequest : net::Request<> {
    TransferOwnershipRequest(int clanId, int memberId)
        : Request(POST, Path("/v1/api/clan/{}/transfer_ownership/", clanId), {{"new_owner", memberId}}) {}
};
struct KickClanMemberRequest : net::Request<> {
    explicit KickClanMemberRequest(int memberId) : Request(POST, Path("/v1/api/clan/member/{}/kick/", memberId)) {}
};
struct GetJoinRequestsClanRequest : net::Request<ClanJoinRequestsResponseDto> {
    explicit GetJoinRequestsClanRequest(int page) : Request(GET, Path("/v1/api/clan/requests/?page={}", page)) {}
};
// Takes the id of the request to join, not of the player, and returns the member that came of it.
struct AcceptJoinRequestClanRequest : net::Request<JoinRequestAcceptDto> {
    explicit AcceptJoinRequestClanRequest(int requestId)
        : Request(POST, Path("/v1/api/clan/requests/{}/accept/", requestId)) {}
};
struct DeclineJoinRequestClanRequest : net::Request<> {
    explicit DeclineJoinRequestClanRequest(int requestId)
        : Request(POST, Path("/v1/api/clan/requests/{}/decline/", requestId)) {}
};
struct ClanJoinStateChangerRequest : net::Request<> {
    ClanJoinStateChangerRequest(int clanId, const std::string& newState)
        : Request(POST, Path("/v1/api/clan/{}/change_join_state/", clanId), {{"new_state", newState}}) {}
};
struct ClanNameChangerRequest : net::Request<> {
    ClanNameChangerRequest(int clanId, const std::string& newName)
        : Request(POST, Path("/v1/api/clan/{}/change_name/", clanId), {{"new_name", newName}}) {}
};
// The inventory comes as a plain list, not in pages, so one call brings all of it.
struct GetClanInventoryRequest : net::Request<std::vector<ClanInventoryAssetDto>> {
    GetClanInventoryRequest() : Request(GET, "/v1/api/clan/inventory/") {}
};
// Names the inventory entry, not the asset in it, and sends no body.
struct ClanAssetsSetterRequest : net::Request<> {
    explicit ClanAssetsSetterRequest(int entryId) : Request(POST, Path("/v1/api/clan/inventory/{}/set/", entryId)) {}
};
struct GetClanNotificationsRequest : net::Request<NotificationListDto> {
    explicit GetClanNotificationsRequest(int page) : Request(GET, Path("/v1/api/clan/notifications/?page={}", page)) {}
};

// What holds for all clans

struct GetClanConfigurationRequest : net::Request<ClanConfigurationDto> {
    GetClanConfigurationRequest() : Request(GET, "/v1/api/clan/configuration/") {}
};
struct GetClanTypeRequest : net::Request<std::vector<ClanTypeDto>> {
    GetClanTypeRequest() : Request(GET, "/v1/api/clan/type/") {}
};
// The tag types come wrapped in a page although no page number is sent, unlike the clan types
// above, which are a plain list.
struct GetTagTypeRequest : net::Request<TagTypeDto> {
    GetTagTypeRequest() : Request(GET, "/v1/api/clan/tag/type/") {}
};
// Extensions are offered per tag type, so this takes the type's id and not that of the clan's tag.
struct GetTagTypeExtensionsRequest : net::Request<TagTypeExtensionDto> {
    explicit GetTagTypeExtensionsRequest(int tagTypeId)
        : Request(GET, Path("/v1/api/clan/tag/type/{}/extension/", tagTypeId)) {}
};

// Tags

struct GetMyTagRequest : net::Request<TagDto> {
    GetMyTagRequest() : Request(GET, "/v1/api/clan/tag/") {}
};
// Capitals are made here, so "abc" is sent as "ABC" whichever screen the name comes from. The type
// is an id and has to be found from the length beforehand.
struct SubmitTagRequest : net::Request<TagDto> {
    SubmitTagRequest(int tagType, const std::string& name)
        : Request(POST, "/v1/api/clan/tag/buy/", {{"tag_type", tagType}, {"tag", engine::Upper(name)}}) {}
};
// The extension type comes first and the tag second, the reverse of their order in the path and
// body: (2, 7) posts to "/v1/api/clan/tag/7/extend/" with extension_type 2.
struct ExtendTagRequest : net::Request<> {
    ExtendTagRequest(int extensionType, int tagId)
        : Request(POST, Path("/v1/api/clan/tag/{}/extend/", tagId), {{"extension_type", extensionType}}) {}
};
// Takes the same arguments as ExtendTagRequest, and the path alone tells them apart, so the caller
// has to pick the call that fits the tag's state.
struct RenewTagRequest : net::Request<> {
    RenewTagRequest(int extensionType, int tagId)
        : Request(POST, Path("/v1/api/clan/tag/{}/renew/", tagId), {{"extension_type", extensionType}}) {}
};
struct TagRelinquisherRequest : net::Request<> {
    explicit TagRelinquisherRequest(int tagId) : Request(POST, Path("/v1/api/clan/tag/{}/relinquish/", tagId)) {}
};
// An empty query is sent as "search=", which the search tab relies on to list all released tags.
struct ReleasedTagsGetterRequest : net::Request<ReleasedTagsDto> {
    ReleasedTagsGetterRequest(const std::string& query, int page)
        : Request(GET, Path("/v1/api/clan/tag/released/?search={}&page={}", query, page)) {}
};
// Carries no member id: the change concerns the player who sends it, not the tag of the whole
// clan.
struct TagAppearanceChangerRequest : net::Request<> {
    explicit TagAppearanceChangerRequest(const std::string& status)
        : Request(POST, "/v1/api/clan/member/change_tag_status/", {{"new_status", status}}) {}
};

}  // namespace social::clans

#pragma once
#include "net/http/paged.h"
#include "social/api/friendship_requests.h"

/// The groups' records, as the main server sends them.
namespace social::groups {

enum class GroupAccessibilityType { close, open, request_only };
enum class GroupRole { Guest, Member, Admin, Owner };
enum class ShopPackageType { Avatar, Sticker, Banner, Frame };
enum class GroupShopItemTypes { Avatar, Sticker, Frame, Banner, Vip };

/// The index of the level that so much experience has reached, among ascending thresholds. -1 without any.
int SetLevel(int currentXp, const std::vector<int>& thresholds);

struct GroupLevelModel {
    int ID = 0;  // the level's index plus one; players are shown the index
    int Threshold = 0, AdditionalMemberReward = 0;
    std::string Name, DiscountDuration;
    double Discount = 0;
    FIELDS(kSnakeCase, kLenient, (ID, "id"), Threshold, AdditionalMemberReward, Name, DiscountDuration, Discount)
};

/// How far the experience has come from one level to the next, from 0 to 1.
double LevelProgress(int xp, const GroupLevelModel& current, const std::optional<GroupLevelModel>& next);

struct Member {
    PlayerProfile User;
    std::string Role, Nickname;
    int Status = 0, XP = 0;
    GroupLevelModel CurrentLevel;
    std::optional<GroupLevelModel> NextLevel;
    FIELDS(kSnakeCase, kLenient, Role, Nickname, Status, (XP, "xp"), (CurrentLevel, "level"), NextLevel)
    void AfterRead(const engine::Json& from);
};

struct Asset {
    int Id = 0, Priority = 0;
    GroupShopItemTypes Type = {};
    std::string Name;
    engine::Json Data;  // an object, also where the server sends it as a text
    FIELDS(kSnakeCase, kLenient, Id, Priority, Type, Name)
    void AfterRead(const engine::Json& from);
};

/// Something that a group owns.
struct Inventory {
    int Id = 0, Amount = 0;
    Asset Type;
    FIELDS(kSnakeCase, kLenient, Id, Amount, (Type, "asset"))
};
using Inventories = std::vector<Inventory>;

struct Cost {
    int Amount = 0, Currency = 0, Id = 0;
    FIELDS(kSnakeCase, kLenient, Amount, Currency, Id)
};

struct GroupType {
    int Id = 0, MembersLimit = 0, AdminLimit = 0, PinnedMessagesLimit = 0, OwnerMinimumCup = 0;
    std::string Type, Name, InvitationLink;
    bool IsSearchable = false;
    Cost GroupCreationCost, Change_Name_Cost;
    FIELDS(kSnakeCase, kLenient, Id, MembersLimit, AdminLimit, PinnedMessagesLimit, OwnerMinimumCup, Type, Name,
           InvitationLink, IsSearchable, (GroupCreationCost, "cost"), (Change_Name_Cost, "change_name_cost"))
};

struct CurrencyModel {
    int Type = 0, Priority = 0;
    std::string Name, Image;
    FIELDS(kSnakeCase, kLenient, Type, Priority, Name, (Image, "image.id"))
};

/// An amount of a currency, in a group's wallet or in a level's reward.
struct PackageItem {
    int Amount = 0;
    CurrencyModel Currency;
    FIELDS(kSnakeCase, kLenient, Amount, Currency)
};
using Wallet = std::vector<PackageItem>;

struct GroupResponse {
    int Id = 0, Capacity = 0, MembersCount = 0, MinimumCup = 0, CurrentXp = 0;
    std::string Name, Info, InviteLink, Image, BannerImage = "1", PinnedMessages, JoinMemberState;
    bool AllowMembersAddUser = false, IsSearchable = false, HideMembers = false, HasDiscount = false;
    std::string DiscountExpirationTime;
    foundation::DateTime CreatedTime;
    GroupType Type;
    PlayerProfile Owner;
    std::vector<Member> Members;  // empty for a guest when they are hidden
    Inventories Inventory;
    Wallet wallet;
    GroupLevelModel CurrentLevel;
    std::optional<GroupLevelModel> NextLevel;
    FIELDS(kSnakeCase, kLenient, Id, Capacity, MembersCount, MinimumCup, Name, Info, InviteLink,
           (Image, "image.current"), (BannerImage, "banner.data.image.current"), PinnedMessages, JoinMemberState,
           AllowMembersAddUser, IsSearchable, HideMembers, HasDiscount,
           (DiscountExpirationTime, "discount.expiration_time"), CreatedTime, Type, Members, Inventory, wallet,
           (CurrentLevel, "level"), NextLevel)
    void AfterRead(const engine::Json& from);

    GroupAccessibilityType Accessibility() const;
    GroupRole RoleOf(int playerId) const;
    GroupRole OwnRole() const;
    bool IsLedByPlayer() const { return OwnRole() >= GroupRole::Admin; }
    /// The last entry of the wallet, whatever the server calls that currency.
    int Gems() const;
    int Level() const { return CurrentLevel.ID - 1; }
};

/// What the reading of a group needs beyond its plain members.
struct GroupResponseDeseializer {
    /// The index of the level among the stored thresholds.
    static int SetLevel(int currentXp);
    static void Complete(GroupResponse& group, const engine::Json& from);
};

/// An entry of the player's list of groups.
struct GroupData {
    int Id = 0, Status = 0, Level = 0, Active_matches = 0;
    std::string Name, Image, Info;
    FIELDS(kSnakeCase, kLenient, Id, Status, (Level, "level.id"), (Active_matches, "active_matches"), Name,
           (Image, "image.current"), Info)
};

using MyGroupsResponse = std::vector<GroupData>;
using GetGroupTypeResponse = std::vector<GroupType>;
using SearchGroupDto = GroupResponse;
using SearchForGroupResponse = net::Paged<SearchGroupDto>;

struct GroupProfiles {
    int id = 0;
    std::string profile_name, avatar;
    FIELDS(kLenient, id, profile_name, (avatar, "avatar.current"))
};
using InviterData = GroupProfiles;

struct ReceivedInvitaitionDto {
    GroupData Group;
    InviterData Inviter;
    foundation::DateTime CreatedTime;
    FIELDS(kSnakeCase, kLenient, Group, Inviter, CreatedTime)
};

struct GroupJoinRequest {
    GroupProfiles user;
    FIELDS(kLenient, user)
};

using ReceivedInvitationsResponse = std::vector<ReceivedInvitaitionDto>;
using GetGroupJoinRequestsRespone = std::vector<GroupJoinRequest>;

struct IgnoreGroupRequestResponse {
    std::string detail, code;
    FIELDS(kLenient, detail, code)
};
using AddGroupMemberResponse = IgnoreGroupRequestResponse;

struct GroupCreationDto {
    std::string GroupName, Info, AvatarId;
    std::vector<int> PlayerIds;
    FIELDS(kSnakeCase, (GroupName, "name"), Info, AvatarId, PlayerIds)
};

/// Only what has a value is sent. `Banner`, the picture of the banner, is never sent.
struct UpdateGroupRequestDto {
    int GroupId = 0;
    std::optional<std::string> Name = {}, Image = {}, Banner = {}, Info = {};
    std::optional<bool> IsSearchable = {}, HideMembers = {};
    std::optional<int> BannerInventoryId = {}, MinimumCup = {};
    std::optional<GroupAccessibilityType> JoinMemberState = {};
};

/// A group after its settings were changed.
struct UpdateGroupDto {
    std::string Name, Avatar, Info, Banner = "1", JoinMemberState;
    bool IsSearchable = false, HideMembers = false;
    int MinimumCup = 0;
    FIELDS(kSnakeCase, kLenient, Name, (Avatar, "image.current"), Info, (Banner, "banner.data.image.current"),
           JoinMemberState, IsSearchable, HideMembers, MinimumCup)
};
struct UpdateGroupResponse {
    std::string Code;
    UpdateGroupDto Group;
    FIELDS(kSnakeCase, kLenient, Code, Group)
};

/// A level with its rewards.
struct GroupChunckResponse {
    int Id = 0, Threshold = 0, AdditionalMemberReward = 0;
    double Discount = 0;
    foundation::DateTime DiscountDuration;
    std::string Name;
    std::vector<PackageItem> RewardPackage;
    bool HasSearchable = false, HasNickname = false, HasHiddenMember = false;  // the options that it unlocks
    FIELDS(kSnakeCase, kLenient, Threshold, AdditionalMemberReward, Discount, DiscountDuration, Name,
           (RewardPackage, "reward_package.items"))
};
using GroupLevels = std::vector<GroupChunckResponse>;

using GroupChunkModel = net::Paged<GroupChunckResponse>;

/// Where a group's options unlock: the experience, and the index of the level.
struct RetrieveGroupLevelsConfigurationsResponse {
    int IsSearchableOptionOnThreshold = 0, MemberHideOptionOnThreshold = 0, NicknameOptionOnThreshold = 0;
    int IsSearchableOptionOnLevel = -1, MemberHideOptionOnLevel = -1, NicknameOptionOnLevel = -1;
    FIELDS(kLenient, (IsSearchableOptionOnThreshold, "searchable_option.threshold"),
           (MemberHideOptionOnThreshold, "hide_members.threshold"),
           (NicknameOptionOnThreshold, "nickname_level.threshold"))
    void AfterRead(const engine::Json& from);
};

/// Numbers the levels of all pages, and marks those that unlock an option.
struct GroupLevelsResponseDeserializer {
    static void Complete(GroupLevels& levels, const RetrieveGroupLevelsConfigurationsResponse& options);
};

struct RequestToLoadOlderMessagesGroup {
    std::string group_id;
    std::string offset = {};  // the oldest message that is known; empty for the newest page
    int limit = 20;
};

struct RetrieveGroupChatListResponse {
    struct Message {
        std::string id, message, type, image, senderName;
        GroupProfiles sender;
        foundation::DateTime created_time, client_sent_time;
        FIELDS(kLenient, id, message, type, senderName, sender, created_time, client_sent_time,
               (image, "config.package.config.image"))
    };
    std::vector<Message> chat_messages;  // newest first
    FIELDS(kLenient, chat_messages)
};

struct GroupChatSummaryDto {
    int GroupId = 0, Count = 0;
    FIELDS(kSnakeCase, kLenient, GroupId, Count)
};

using GroupChatSummaryResponse = std::vector<GroupChatSummaryDto>;

struct DonationConfigItem {
    std::string image;
    FIELDS(kLenient, image)
};

struct Donation {
    int Id = 0, Amount = 0;
    double XpFactor = 0;
    std::string Name;
    CurrencyModel Currency;
    DonationConfigItem config;
    FIELDS(kSnakeCase, kLenient, Id, Amount, XpFactor, Name, Currency, config)
};
using GetDonationsResponse = net::Paged<Donation>;

struct DonationHistoryModel {
    int Id = 0;
    Donation Package;
    GroupProfiles Player;
    foundation::DateTime CreatedTime;
    FIELDS(kSnakeCase, kLenient, Id, Package, Player, CreatedTime)

    bool IsForThisPlayer() const;
};
using DonationHistoryResponse = net::Paged<DonationHistoryModel>;

struct GroupMemberLeaderboardDto : Member {
    int Rank = 0;
    DERIVED_FIELDS(Member, kSnakeCase, kLenient, Rank)
};
using GetGroupMembersLeaderboardResponse = std::vector<GroupMemberLeaderboardDto>;

struct groupShopPackageItem {
    int Id = 0;  // of the asset
    GroupShopItemTypes Type = {};
    int Priority = 0, Amount = 0;
    std::string PackageName, AssetName;
    FIELDS(kLenient, (Id, "asset.id"), (Type, "asset.type"), (Priority, "asset.priority"), (Amount, "amount"),
           (PackageName, "name"), (AssetName, "asset.name"))
};

struct GroupShopPackageModel {
    int Id = 0, Priority = 0, MinimumXp = 0;
    double Price = 0, DisplayPrice = 0, Discount = 0;
    ShopPackageType Type = {};
    std::string Name, Image;
    std::vector<groupShopPackageItem> package_items;
    FIELDS(kSnakeCase, kLenient, Id, Priority, (MinimumXp, "minimum_level.threshold"), Price, DisplayPrice, Discount,
           Type, Name, (Image, "image.current"), (package_items, "package_items"))

    int UnlockLevel() const { return std::max(0, GroupResponseDeseializer::SetLevel(MinimumXp)); }
};
using GroupShopPackageRespone = std::vector<GroupShopPackageModel>;
using BuyGroupShopPackageResponse = Inventories;

}  // namespace social::groups

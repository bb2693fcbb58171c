#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/event_manager.h"
#include "social/clans/model/entities.h"
#include "social/clans/registries.h"

// What is known of the player's clan. The loader fills the containers, and the actors change them after a success:
//
//     if (auto& clan = Container<ClanContainer>().RetrieveClan()) Show(clan->clanName);
namespace social::clans {

/// Raised when a load has found out whether the player has a clan, and by the chat when the player is removed.
struct UserClanState : foundation::GameEvent {
    explicit UserClanState(bool doesUserHaveClan) : doesUserHaveClan(doesUserHaveClan) {}
    bool DoesUserHaveClan() const { return doesUserHaveClan; }
    bool doesUserHaveClan;
};

class ClanContainer final : public ClanInitializer {
public:
    void SetClan(std::optional<Clan> clan) { *clan_ = std::move(clan); }
    std::optional<Clan>& RetrieveClan() { return *clan_; }

private:
    foundation::PerAccount<std::optional<Clan>> clan_;
};

class ClanMemberPolicyContainer final : public ClanInitializer {
public:
    void SetClanMemberAdditionPolicy(std::optional<ClanMemberAdditionPolicy> policy) { *policy_ = policy; }
    std::optional<ClanMemberAdditionPolicy> RetrieveClanMemberAdditionPolicy() const { return *policy_; }

private:
    foundation::PerAccount<std::optional<ClanMemberAdditionPolicy>> policy_;
};

/// None before the first load, and between leaving and the next one.
class UserMembershipContainer final : public ClanInitializer {
public:
    void Initialize(std::optional<Member> member) { *member_ = std::move(member); }
    const std::optional<Member>& Retrieve() const { return *member_; }
    ClanRole Role() const { return *member_ ? (*member_)->clanRole : ClanRole::NoneRole; }
    /// Without a membership, one is made for the signed-in player.
    const Member& ChangeClanRole(ClanRole role);

private:
    foundation::PerAccount<std::optional<Member>> member_;
};

class ClanActionsHistoryContainer final : public ClanInitializer {
public:
    void Initialize(std::vector<ClanAction> clanActions) { *history_ = std::move(clanActions); }
    const std::vector<ClanAction>& RetrieveHistory() const { return *history_; }

private:
    foundation::PerAccount<std::vector<ClanAction>> history_;
};

class JoinRequestsContainer final : public ClanInitializer {
public:
    void Initialize(std::vector<ClanJoinRequest> clanJoinRequests, int totalNumberOfJoinRequests);
    const std::vector<ClanJoinRequest>& RetrieveAllRequests() const { return *requests_; }
    /// Over all pages, as of the last load.
    int GetAllRequestsCount() const { return *total_; }
    void Remove(int requestId);

private:
    foundation::PerAccount<std::vector<ClanJoinRequest>> requests_;
    foundation::PerAccount<int> total_;
};

class CostContainer final : public ClanInitializer {
public:
    void Initialize(std::vector<Cost> costs) { costs_ = std::move(costs); }
    std::optional<Cost> RetrieveCost(std::optional<CostKind> kind) const { return FindCost(costs_, kind); }
    const std::vector<Cost>& RetrieveCosts() const { return costs_; }

private:
    std::vector<Cost> costs_;
};

class ClanLevelContainer final : public ClanInitializer {
public:
    using AbilitiesByLevel = std::map<int, std::vector<ClanAbility>>;

    void Initialize(std::optional<ClanLevel> clanLevel) { level_ = std::move(clanLevel); }
    const std::optional<ClanLevel>& RetrieveCurrentLevel() const { return level_; }

    /// For clans that rise from level to level. The server has only one level so far, so this is not called yet.
    void Initialize(AbilitiesByLevel clanLevelAbilities) { abilities_ = std::move(clanLevelAbilities); }
    const AbilitiesByLevel& RetrieveClanAbilities() const { return abilities_; }

private:
    std::optional<ClanLevel> level_;
    AbilitiesByLevel abilities_;
};

/// The times that hold for all tags.
struct TagRules {
    TimeSpan activationDuration{};               // how long a new tag lasts
    TimeSpan reacquiringOpportunityDuration{};   // how long an expired one may be renewed
    std::map<int, TimeSpan> extensionDurations;  // by letter count
    int daysBeforeTagExpirationToShowAlarm = 0;
};

class ClanTagContainer final : public ClanInitializer {
public:
    void InitializeTag(std::optional<ClanTag> clanTag) {
        *tag_ = std::move(clanTag);
        *isTagKnown_ = true;
    }
    void ForgetTag() {
        tag_->reset();
        *isTagKnown_ = false;
    }
    /// False until it is loaded: the clan may have one all the same.
    bool IsTagKnown() const { return *isTagKnown_; }
    bool IsThereAnyTag() const { return tag_->has_value(); }
    std::optional<ClanTag>& GetClanTag() { return *tag_; }

    void InitializeRules(TagRules rules) { rules_ = std::move(rules); }
    const TagRules& Rules() const { return rules_; }
    /// What one extension adds to the clan's tag; zero without a tag.
    TimeSpan GetTagExtensionDuration() const;

    void InitializePlayerTagState(bool isTagHidden) { *isMyTagHidden_ = isTagHidden; }
    bool IsPlayerTagStateKnown() const { return isMyTagHidden_->has_value(); }
    bool IsMyTagHidden() const { return isMyTagHidden_->value_or(false); }

private:
    foundation::PerAccount<std::optional<ClanTag>> tag_;
    foundation::PerAccount<bool> isTagKnown_;
    foundation::PerAccount<std::optional<bool>> isMyTagHidden_;
    TagRules rules_;
};

/// The signed-in player as a member without an id.
Member OwnMember(ClanRole role);
/// Empties all containers that tell of the player's clan.
void ForgetClan();

/// The text of an info button, from the server's configuration: `UIData<SubmitTagUIDataContainer>().GetUIData()`.
template <class Data> class InfoTextContainer final : public ClanUIDataContainer {
public:
    void Initialize(Data data) { data_ = std::move(data); }
    /// None until the configuration has arrived.
    const std::optional<Data>& GetUIData() const { return data_; }

private:
    std::optional<Data> data_;
};
template <class Screen> struct InfoTextData {
    std::string InfoText;
};
using SubmitTagUIData = InfoTextData<struct SubmitTagInfo>;
using ExtendTagUIData = InfoTextData<struct ExtendTagInfo>;
using ReleasedTagUIData = InfoTextData<struct ReleasedTagInfo>;
using CancelTagUIData = InfoTextData<struct CancelTagInfo>;
using RequestClanUIData = InfoTextData<struct RequestClanInfo>;
using ClanTagStateUIData = InfoTextData<struct ClanTagStateInfo>;
using SubmitTagUIDataContainer = InfoTextContainer<SubmitTagUIData>;
using ExtendTagUIDataContainer = InfoTextContainer<ExtendTagUIData>;
using ReleasedTagUIDataContainer = InfoTextContainer<ReleasedTagUIData>;
using CancelTagUIDataContainer = InfoTextContainer<CancelTagUIData>;
using RequestClanUIDataContainer = InfoTextContainer<RequestClanUIData>;
using ClanTagStateUIDataContainer = InfoTextContainer<ClanTagStateUIData>;

/// The avatars among which a clan's is chosen. Empty until the configuration has arrived.
class ClanAssetManager final : public engine::Object, public foundation::Service {
public:
    void SetInitialAvatarAssets(std::vector<ClanAsset> clanAssets) { initialAssets_ = std::move(clanAssets); }
    std::vector<ClanAvatarAsset> GetInitialAssets() const { return initialAssets_; }

private:
    std::vector<ClanAsset> initialAssets_;
};

}  // namespace social::clans

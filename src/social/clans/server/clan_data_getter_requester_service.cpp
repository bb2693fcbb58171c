#include "social/clans/server/clan_data_getter_requester_service.h"

#include "engine/device/texts.h"
#include "foundation/settings/feature_switches.h"
#include "net/cache/feature_version_container_service.h"
#include "net/http/refusal.h"
#include "social/clans/server/clan_data_adapter.h"
#include "social/clans/server/request_queue.h"
#include "social/clans/server/server_clan_data_container_service.h"
#include "ui/toasts/toasts.h"

namespace social::clans {

using engine::Task;
using foundation::LoadOutcome;
using foundation::ServiceLocator;
using net::FeatureConfigType;

namespace {

bool AreClansActive() { return ServiceLocator::Find<foundation::ClanActivationService>().IsActive(); }

template <class Item> bool IsUsable(const std::vector<Item>& list) { return !list.empty(); }
template <class Item> bool IsUsable(const net::Paged<Item>& page) { return !page.Results.empty(); }
bool IsUsable(const ClanConfigurationDto&) { return true; }

/// From the cache while its version is current, else from the server.
template <class Data> Task<net::Reply<Data>> LoadCached(FeatureConfigType type, net::Request<Data> request) {
    using Cache = net::FeatureVersionContainerService;
    if (!ServiceLocator::Find<Cache>().IsCachedFeatureConfigDeprecated(type))
        if (auto copy = ServiceLocator::Find<Cache>().GetLastCachedFeatureConfigData<Data>(type))
            co_return net::Reply<Data>{{.success = true}, std::move(copy)};

    auto reply = co_await request.Send();
    if (reply && !IsUsable(*reply)) reply.data.reset();
    if (reply) ServiceLocator::Find<Cache>().CacheFeatureConfig(type, *reply);
    co_return reply;
}

}  // namespace

ClanDataGetterRequesterService& ClanDataGetterRequesterService::Get() {
    return ServiceLocator::Find<ClanDataGetterRequesterService>();
}

// The player's clan

/// What one load has received so far.
struct ClanDataGetterRequesterService::Snapshot {
    std::vector<ClanInventoryAssetDto> inventory;
    std::optional<ClanDto> clan;
    std::optional<ClanJoinRequestsResponseDto> joinRequests;
    std::optional<NotificationListDto> history;
    std::optional<TagDto> tag;
    bool isTagKnown = false;
    bool isRefused = false;

    /// For the steps whose refusal means that there is no clan.
    bool Check(const net::RawReply& reply) {
        isRefused = net::IsReasonedRefusal(reply);
        return reply.success;
    }
};

Task<ClanLoadResult> ClanDataGetterRequesterService::LoadClan() {
    if (!AreClansActive()) co_return ClanLoadResult::Loaded;
    const int number = ++lastStartedLoad_;
    if (!hasConfiguration_ || !hasPrices_) co_await SendClanBaseDataRequest();
    if (!clanLevel_) co_return ClanLoadResult::Failed;  // no clan can be shown without its type

    const auto loaded = std::make_shared<Snapshot>();
    RequestQueue<> queue;
    for (auto step : {&ClanDataGetterRequesterService::SendClanInventoryDataGetterRequest,
                      &ClanDataGetterRequesterService::SendClanMainDataGetterRequest,
                      &ClanDataGetterRequesterService::SendJoinRequestsDataGetterRequest,
                      &ClanDataGetterRequesterService::SendClanActionHistoryDataGetterRequest,
                      &ClanDataGetterRequesterService::SendTagDataGetterRequest})
        queue.Add({this, [this, step, loaded] { return (this->*step)(loaded); }});
    const bool isComplete = co_await queue.Start();
    if (number <= overtakenLoad_) co_return co_await LoadClan();

    PublishBaseData();
    const bool isAnswered = loaded->isRefused || loaded->clan;
    if (isAnswered && number > lastPublishedLoad_) {  // a slow load must not undo a later one
        lastPublishedLoad_ = number;
        if (loaded->isRefused)
            LeaveClan();
        else
            InitializeClan(*loaded);
        foundation::Raise(UserClanState(!loaded->isRefused), this);
    }
    if (loaded->isRefused) co_return ClanLoadResult::NoClan;
    co_return isComplete ? ClanLoadResult::Loaded : ClanLoadResult::Failed;
}

void ClanDataGetterRequesterService::AnnounceNoClan() {
    OvertakeLoads();
    ResetClanData();
    foundation::Raise(UserClanState(false), this);
}

void ClanDataGetterRequesterService::SendClanDataRequest(engine::Callback<void()> onComplete,
                                                         engine::Callback<void()> onFailure) {
    LoadAndCall(std::move(onComplete), std::move(onFailure)).Forget();
}

Task<> ClanDataGetterRequesterService::LoadAndCall(engine::Callback<void()> onComplete,
                                                   engine::Callback<void()> onFailure) {
    if (co_await LoadClan() == ClanLoadResult::Loaded)
        onComplete();
    else
        onFailure();
}

Task<bool> ClanDataGetterRequesterService::SendClanInventoryDataGetterRequest(SharedSnapshot loaded) {
    auto reply = co_await GetClanInventoryRequest().Send();
    if (reply) loaded->inventory = std::move(*reply);
    co_return loaded->Check(reply);
}

Task<bool> ClanDataGetterRequesterService::SendClanMainDataGetterRequest(SharedSnapshot loaded) {
    auto reply = co_await GetMyClanRequest().Send();
    loaded->clan = std::move(reply.data);
    co_return loaded->Check(reply);
}

Task<bool> ClanDataGetterRequesterService::SendJoinRequestsDataGetterRequest(SharedSnapshot loaded) {
    auto reply = co_await GetJoinRequestsClanRequest(1).Send();
    loaded->joinRequests = std::move(reply.data);
    co_return loaded->Check(reply);
}

Task<bool> ClanDataGetterRequesterService::SendClanActionHistoryDataGetterRequest(SharedSnapshot loaded) {
    auto reply = co_await GetClanNotificationsRequest(1).Send();
    loaded->history = std::move(reply.data);
    co_return true;  // the clan is shown without its history too
}

Task<bool> ClanDataGetterRequesterService::SendTagDataGetterRequest(SharedSnapshot loaded) {
    auto reply = co_await GetMyTagRequest().Send();
    loaded->isTagKnown = reply.success || IsReasonedRefusal(reply);
    loaded->tag = std::move(reply.data);
    co_return loaded->isTagKnown;
}

void ClanDataGetterRequesterService::PublishBaseData() const {
    std::vector<Cost> costs = clanCosts_;
    costs.insert(costs.end(), tagCosts_.begin(), tagCosts_.end());
    for (const auto& [letterCount, extensions] : extensionCosts_)
        costs.insert(costs.end(), extensions.begin(), extensions.end());
    Container<CostContainer>().Initialize(std::move(costs));
    Container<ClanLevelContainer>().Initialize(clanLevel_);
    Container<ClanTagContainer>().InitializeRules(tagRules_);
}

void ClanDataGetterRequesterService::InitializeClan(const Snapshot& loaded) {
    const ClanDto& clan = *loaded.clan;
    auto& clans = Container<ClanContainer>();
    auto& membership = Container<UserMembershipContainer>();
    auto& tags = Container<ClanTagContainer>();
    if (clans.RetrieveClan() && clans.RetrieveClan()->id != clan.Id) ForgetClan();

    clans.SetClan(ClanDataAdapter::CreateClan(clan, loaded.inventory));
    Container<ClanMemberPolicyContainer>().SetClanMemberAdditionPolicy(
        ClanDataAdapter::CreateMemberAdditionPolicy(clan));
    membership.Initialize(ClanDataAdapter::CreateUserMembership(clan));
    tags.InitializePlayerTagState(ClanDataAdapter::ExtractUserTagState(clan) == TagAppreanceState::Hidden);
    if (loaded.tag)
        tags.InitializeTag(ClanDataAdapter::CreateTag(*loaded.tag, membership.Role()));
    else if (loaded.isTagKnown)
        tags.InitializeTag(std::nullopt);
    if (const auto& page = loaded.joinRequests)
        Container<JoinRequestsContainer>().Initialize(ClanDataAdapter::CreateJoinRequests(*page), page->Count);
    if (const auto& page = loaded.history)
        Container<ClanActionsHistoryContainer>().Initialize(ClanDataAdapter::CreateClanActionHistory(*page));
}

/// What this device hasn't heard of: the player was removed while the game slept, or has left on another device.
void ClanDataGetterRequesterService::LeaveClan() {
    if (const auto& clan = Container<ClanContainer>().RetrieveClan())
        ui::Toast(engine::Texts::Get("clans.no_longer_member", {clan->clanName}));
    ResetClanData();
}

void ClanDataGetterRequesterService::ResetClanData() {
    ForgetClan();
    Container<UserMembershipContainer>().Initialize(OwnMember(ClanRole::NoneRole));
}

// What holds for all clans

Task<LoadOutcome> ClanDataGetterRequesterService::SendClanBaseDataRequest() {
    if (!AreClansActive()) co_return true;
    RequestQueue<LoadOutcome> queue;
    queue.Add({this, &ClanDataGetterRequesterService::SendClanConfigurationDataGetterRequest});
    queue.Add({this, &ClanDataGetterRequesterService::SendClanTypeDataRequest});
    queue.Add({this, &ClanDataGetterRequesterService::SendTagTypeDataRequest});
    for (int letterCount : {2, 3})
        queue.Add({this, [this, letterCount] { return SendTagTypeExtensionDataRequest(letterCount); }});
    const LoadOutcome outcome = co_await queue.Start();
    if (outcome) hasPrices_ = true;
    co_return outcome;
}

Task<LoadOutcome> ClanDataGetterRequesterService::SendClanConfigurationDataGetterRequest() {
    auto loaded = co_await LoadCached(FeatureConfigType::ClanConfigurationData, GetClanConfigurationRequest());
    if (!loaded) co_return true;  // the clans work without their avatars and texts

    hasConfiguration_ = true;
    ServiceLocator::Find<ClanAssetManager>().SetInitialAvatarAssets(
        ClanDataAdapter::CreateInitialClanAssets(loaded->InitialAssets));
    tagRules_.daysBeforeTagExpirationToShowAlarm = loaded->Config.DaysBeforeTagExpirationToShowAlarm;
    const auto& info = loaded->Config.info;
    UIData<SubmitTagUIDataContainer>().Initialize({info.SubmitTagInfo});
    UIData<ExtendTagUIDataContainer>().Initialize({info.ExtendTagInfo});
    UIData<ReleasedTagUIDataContainer>().Initialize({info.ReleasedTagInfo});
    UIData<CancelTagUIDataContainer>().Initialize({info.CancelTagInfo});
    UIData<RequestClanUIDataContainer>().Initialize({info.RequestClanInfo});
    UIData<ClanTagStateUIDataContainer>().Initialize({info.ClanTagStateInfo});
    co_return true;
}

Task<LoadOutcome> ClanDataGetterRequesterService::SendClanTypeDataRequest() {
    auto types = co_await LoadCached(FeatureConfigType::ClanTypeData, GetClanTypeRequest());
    if (!types) co_return net::OutcomeOf(types);
    clanCosts_ = ClanDataAdapter::CreateClanCosts(types->at(0));
    clanLevel_ = ClanDataAdapter::CreateClanLevel(types->at(0));
    ServiceLocator::Find<ServerClanDataContainerService>().InitializeClanTypes(*types);
    co_return true;
}

Task<LoadOutcome> ClanDataGetterRequesterService::SendTagTypeDataRequest() {
    auto types = co_await LoadCached(FeatureConfigType::TagTypeData, GetTagTypeRequest());
    if (!types) co_return net::OutcomeOf(types);
    const SingleTagTypeDto& first = types->Results.at(0);
    tagRules_.activationDuration = ClanDataAdapter::DurationOf(first.InitialExpiration);
    tagRules_.reacquiringOpportunityDuration = ClanDataAdapter::DurationOf(first.ReliefePeriod);
    tagCosts_ = ClanDataAdapter::CreateTagCosts(types->Results);
    ServiceLocator::Find<ServerClanDataContainerService>().InitializeTagTypes(types->Results);
    co_return true;
}

Task<LoadOutcome> ClanDataGetterRequesterService::SendTagTypeExtensionDataRequest(int letterCount) {
    const auto tagType = ServiceLocator::Find<ServerClanDataContainerService>().RetrieveTagTypeID(letterCount);
    if (!tagType) co_return true;  // tags of this length are not on sale
    const auto document = letterCount == 2 ? FeatureConfigType::TwoLetterTagTypeExtensionData
                                           : FeatureConfigType::ThreeLetterTagTypeExtensionData;
    auto extensions = co_await LoadCached(document, GetTagTypeExtensionsRequest(*tagType));
    if (!extensions) co_return net::OutcomeOf(extensions);

    const SingleTagTypeExtenstionDto& first = extensions->Results.at(0);
    tagRules_.extensionDurations[letterCount] = ClanDataAdapter::DurationOf(first.ExtendDuration);
    extensionCosts_[letterCount] = ClanDataAdapter::CreateExtendTagCosts(extensions->Results, letterCount);
    ServiceLocator::Find<ServerClanDataContainerService>().AddClanTagTypeExtensions(letterCount, first.Id);
    co_return true;
}

}  // namespace social::clans

#include "rewards/ads/advertisement_handler.h"

#include "engine/kernel/chance.h"
#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/ad_policy_response.h"
#include "foundation/util/log.h"
#include "net/cache/common_configuration_provider.h"
#include "rewards/ads/video_network.h"

namespace rewards {

using namespace foundation;
using AdServiceType = AdvertisementHandler::AdServiceType;

namespace {

/// What both networks keep: for each kind of ad a placement, and the ad that is loaded for it.
class PlacementAdService : public IAdManagerService {
public:
    void PrepareAd(AdType adType) override { RequestAd(adType, SlotOf(adType).placementId); }
    void RequestAd(AdType adType, const std::string& placementId) override {
        if (!SlotOf(adType).isLoading) Load(adType, placementId).Forget();
    }

protected:
    struct Slot {
        std::string placementId, loadedAdId;
        bool isLoading = false;
    };

    explicit PlacementAdService(AdServiceType network) {
        const engine::Json ids = ConfigurationFile("video_networks")[engine::EnumName(network)];
        for (AdType adType : engine::EnumAll<AdType>())
            SlotOf(adType).placementId = ids.Get(engine::EnumName(adType), "");
    }
    Slot& SlotOf(AdType adType) { return slots_[std::size_t(adType)]; }
    const Slot& SlotOf(AdType adType) const { return slots_[std::size_t(adType)]; }
    bool IsLoaded(AdType adType) const { return !SlotOf(adType).loadedAdId.empty(); }
    virtual void LogLoad(AdType adType) const = 0;

    engine::Task<> Show(AdType adType, AdCallbacks callbacks) {
        switch (co_await VideoNetwork::Get().Show(std::exchange(SlotOf(adType).loadedAdId, ""))) {
        case VideoOutcome::Watched: co_return callbacks.onAdSeenCompletely();
        case VideoOutcome::Skipped: co_return callbacks.onAdSeenNotCompletely();
        case VideoOutcome::Failed: co_return callbacks.onAdNotAvailable();
        }
    }

private:
    engine::Task<> Load(AdType adType, std::string placementId) {
        SlotOf(adType).isLoading = true;
        SlotOf(adType).loadedAdId = co_await VideoNetwork::Get().Load(placementId);
        SlotOf(adType).isLoading = false;
        LogLoad(adType);
    }

    std::array<Slot, 2> slots_;
};

/// Has an ad only once it is loaded. The lucky wheel's ad may stand in for the shop's.
class AdiveryAdService final : public PlacementAdService {
public:
    AdiveryAdService() : PlacementAdService(AdServiceType::Adivery) {}
    bool IsAdAvailable(AdType adType) const override { return IsLoaded(adType); }
    void ShowAdIfAvailable(AdType adType, AdCallbacks callbacks) override {
        const AdType shown = IsLoaded(adType) ? adType : AdType::LuckyWheel;
        if (!IsLoaded(shown)) return callbacks.onAdNotAvailable();
        Show(shown, std::move(callbacks)).Forget();
    }

private:
    void LogLoad(AdType adType) const override {
        if (IsLoaded(adType)) return;
        LogWarning("[AdvertisementService]: Placement error: {} ~  Reason: no ad", SlotOf(adType).placementId);
    }
};

/// Counts an ad that is still loading as available, and waits for it.
class TapsellAdService final : public PlacementAdService {
public:
    TapsellAdService() : PlacementAdService(AdServiceType::Tapsell) {}
    bool IsAdAvailable(AdType adType) const override { return SlotOf(adType).isLoading || IsLoaded(adType); }
    void ShowAdIfAvailable(AdType adType, AdCallbacks callbacks) override {
        ShowWhenLoaded(adType, std::move(callbacks)).Forget();
    }

private:
    static constexpr double kLoadWaitSeconds = 5;

    engine::Task<> ShowWhenLoaded(AdType adType, AdCallbacks callbacks) {
        const auto timeout = engine::Seconds(kLoadWaitSeconds);
        while (SlotOf(adType).isLoading && !timeout.Done())
            co_await engine::NextFrame();
        if (IsLoaded(adType)) co_return Show(adType, callbacks).Forget();
        PrepareAd(adType);
        callbacks.onAdNotAvailable();
    }
    void LogLoad(AdType adType) const override {
        const std::string request = adType == AdType::Shop ? "PrepareRewardedAd" : "PrepareLuckyWheelAd";
        LogInfo("{}{}", request,
                IsLoaded(adType) ? " Request Succeed = " + SlotOf(adType).loadedAdId
                                 : " Request Failed TapSell , Error: no ad");
    }
};

std::vector<AdServiceType> NetworksNamed(const std::vector<std::string>& names) {
    std::vector<AdServiceType> networks;
    for (const std::string& name : names)
        networks.push_back(engine::EnumValue<AdServiceType>(name).value_or(AdServiceType::Adivery));
    if (networks.empty()) networks.push_back(AdServiceType::Adivery);
    return networks;
}

/// The data store neither saves nor loads these by itself.
std::array<DataField*, 3> AdPolicyFields() {
    auto& data = ServiceLocator::Find<DataManager>();
    return {&data.GetFieldOfType<AdPolicyConfig>(), &data.GetFieldOfType<AdServicesConfig>(),
            &data.GetFieldOfType<AdServicesPriorityConfig>()};
}

}  // namespace

void AdvertisementHandler::Initialize() {
    if (!isHaveConfig_) return GetAdNetworkPolicy().Forget();
    SetupAdvertisementHandler(
        {.ServiceTypes = NetworksNamed(Data<AdServicesConfig>()),
         .PriorityList = NetworksNamed(Data<AdServicesPriorityConfig>()),
         .Policy = engine::EnumValue<AdServicePolicy>(Data<AdPolicyConfig>()).value_or(AdServicePolicy::Failover)});
    for (auto& [type, service] : adServices_)
        service->Initialize();
}

engine::Task<> AdvertisementHandler::GetAdNetworkPolicy() {
    auto document = co_await ServiceLocator::Find<net::CommonConfigurationProvider>().Get();
    for (DataField* field : AdPolicyFields())
        field->ReadPersistentData();
    if (!document) {
        engine::errorLog("Couldn't Get Ad Network Policy !");
    } else if (const auto model = AdPolicyResponse(*document).adPolicyConfigModel) {
        if (!model->policy.empty()) SetData<AdPolicyConfig>(model->policy);
        if (!model->serviceTypes.empty()) ReplaceData<AdServicesConfig>(model->serviceTypes);
        if (!model->priorityList.empty()) ReplaceData<AdServicesPriorityConfig>(model->priorityList);
        for (DataField* field : AdPolicyFields())
            field->WritePersistentData();
    }
    isHaveConfig_ = true;
    Initialize();
}

void AdvertisementHandler::SetupAdvertisementHandler(const AdServiceConfig& config) {
    adServices_.clear();
    for (AdServiceType type : config.ServiceTypes) {
        if (type == AdServiceType::Tapsell)
            adServices_[type] = engine::Make<TapsellAdService>();
        else
            adServices_[type] = engine::Make<AdiveryAdService>();
    }
    // The server's priorities may name a network that it didn't ask for.
    prioritizedServices_ = config.PriorityList;
    std::erase_if(prioritizedServices_, [&](AdServiceType type) { return !adServices_.contains(type); });
    if (prioritizedServices_.empty()) prioritizedServices_ = {config.ServiceTypes.front()};
    policy_ = config.Policy;
    currentServiceIndex_ = 0;
    for (AdType adType : engine::EnumAll<AdType>())
        PrepareAd(adType);
}

IAdManagerService& AdvertisementHandler::Current() const {
    return *adServices_.at(prioritizedServices_[currentServiceIndex_]);
}

void AdvertisementHandler::PrepareAd(AdType adType) {
    LogInfo("PrepareAd {}", engine::EnumName(adType));
    if (IsAdReady(adType)) return;
    for (auto& [type, service] : adServices_)
        if (!service->IsAdAvailable(adType)) service->PrepareAd(adType);
}

bool AdvertisementHandler::IsAdReady(AdType adType) const {
    return !adServices_.empty() && Current().IsAdAvailable(adType);
}

bool AdvertisementHandler::IsAdAvailable(AdType adType) {
    if (adServices_.empty()) return false;
    if (!IsAdReady(adType)) SwitchAdService(adType);
    return IsAdReady(adType);
}

void AdvertisementHandler::SwitchAdService(AdType adType) {
    const std::size_t count = prioritizedServices_.size();
    if (policy_ == AdServicePolicy::Random)
        currentServiceIndex_ = std::uniform_int_distribution<std::size_t>(0, count - 1)(engine::Chance());
    else if (policy_ == AdServicePolicy::Sequential || !IsAdReady(adType))
        currentServiceIndex_ = (currentServiceIndex_ + 1) % count;
    PrepareAd(adType);
}

void AdvertisementHandler::ShowAdIfAvailable(AdType adType, AdCallbacks callbacks) {
    if (adServices_.empty()) return callbacks.onAdNotAvailable();
    if (IsAdAvailable(adType))
        Current().ShowAdIfAvailable(adType, std::move(callbacks));
    else
        callbacks.onAdNotAvailable();
    SwitchAdService(adType);
}

}  // namespace rewards

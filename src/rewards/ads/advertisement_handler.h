#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace rewards {

enum class AdType { Shop, LuckyWheel };
enum class AdServicePolicy { Failover, Sequential, Random };

/// Exactly one of them reports how a show ended.
struct AdCallbacks {
    engine::Callback<void()> onAdSeenCompletely, onAdSeenNotCompletely, onAdNotAvailable;
};

/// One video network.
class IAdManagerService : public engine::Object {
public:
    virtual void Initialize() {}
    virtual void PrepareAd(AdType adType) = 0;
    virtual bool IsAdAvailable(AdType adType) const = 0;
    virtual void ShowAdIfAvailable(AdType adType, AdCallbacks callbacks) = 0;
    virtual void RequestAd(AdType adType, const std::string& placementId) = 0;
};

/// Keeps ads loaded on the video networks, and chooses the network of the next one by the server's policy.
class AdvertisementHandler final : public engine::Object, public foundation::Service {
public:
    enum class AdServiceType { Adivery, Tapsell };
    struct AdServiceConfig {
        std::vector<AdServiceType> ServiceTypes, PriorityList;
        AdServicePolicy Policy = AdServicePolicy::Failover;
    };

    /// Fetches the policy, once in a run, and sets the networks up.
    void Initialize();
    void PrepareAd(AdType adType);
    /// Moves on to another network when the current one has no ad.
    bool IsAdAvailable(AdType adType);
    void ShowAdIfAvailable(AdType adType, AdCallbacks callbacks);

private:
    engine::Task<> GetAdNetworkPolicy();
    void SetupAdvertisementHandler(const AdServiceConfig& config);
    bool IsAdReady(AdType adType) const;
    void SwitchAdService(AdType adType);
    IAdManagerService& Current() const;

    bool isHaveConfig_ = false;
    std::map<AdServiceType, engine::Own<IAdManagerService>> adServices_;
    std::vector<AdServiceType> prioritizedServices_;
    AdServicePolicy policy_ = AdServicePolicy::Failover;
    std::size_t currentServiceIndex_ = 0;
};

}  // namespace rewards

#include "app/config/common_config_data_collector.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "net/cache/common_configuration_provider.h"
#include "net/cache/feature_version_container_service.h"

namespace app {

using engine::Json;
using engine::Task;
using foundation::ServiceLocator;

constexpr auto kKind = net::FeatureConfigType::CommonConfig;

/// Much of the configuration is stored among the account's data, so the next account needs it handed out again.
CommonConfigDataCollector::CommonConfigDataCollector() {
    foundation::WhenAccountEnds({this, [this] {
                                     if (auto config = current_) ProcessCommonData(*config);
                                 }});
}

Task<net::RawReply> CommonConfigDataCollector::Load() {
    if (!request_ || request_->Done()) request_ = GetCommonServerConfig();
    return *request_;
}

Task<net::RawReply> CommonConfigDataCollector::GetCommonServerConfig() {
    if (ProcessCachedCopy()) co_return net::RawReply{.success = true};
    auto& provider = ServiceLocator::Find<net::CommonConfigurationProvider>();
    const bool held = provider.HasCachedResponse();  // from earlier in this run, and maybe of an earlier version
    auto reply = co_await provider.Get();
    if (!reply) co_return reply;
    try {
        const auto config = GetCommonConfigsResponseData(*reply);
        if (!held) ServiceLocator::Find<net::FeatureVersionContainerService>().CacheFeatureConfig(kKind, *reply);
        ProcessCommonData(config);
    } catch (const std::exception&) {
        engine::LogException("the server's configuration");
        provider.Invalidate();  // the next attempt may bring a better one
        reply.success = false;
    }
    co_return reply;
}

bool CommonConfigDataCollector::ProcessCachedCopy() {
    auto& cache = ServiceLocator::Find<net::FeatureVersionContainerService>();
    if (cache.IsCachedFeatureConfigDeprecated(kKind)) return false;
    auto copy = cache.GetLastCachedFeatureConfigData<Json>(kKind);
    if (!copy) return false;
    ProcessCommonData(GetCommonConfigsResponseData(*copy));
    foundation::LogInfo("[CommonConfigDataCollector] common/configuration served from cache");
    return true;
}

}  // namespace app

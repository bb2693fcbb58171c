#include "app/config/common_config_data_collector.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/util/log.h"
#include "net/cache/common_configuration_provider.h"
#include "net/cache/feature_version_container_service.h"
#include "net/http/request_log.h"

namespace app {

using engine::Json;
using engine::Task;
using foundation::ServiceLocator;

namespace {

constexpr auto kKind = net::FeatureConfigType::CommonConfig;
const std::string kLogPrefix = "[CommonConfigDataCollector] common/configuration ";

double Now() { return engine::Loop::Get().real.now; }

}  // namespace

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
    const double start = Now();
    auto reply = co_await provider.Get();
    if (!reply) {
        foundation::LogWarning("{}failed after {} -> {}", kLogPrefix, net::Elapsed(Now() - start), reply.text);
        co_return reply;
    }
    foundation::LogInfo("{}succeeded in {}", kLogPrefix, net::Elapsed(Now() - start));
    if (!reply->IsList() || !(*reply)[0].IsMap()) {
        foundation::LogWarning("{}holds no configuration", kLogPrefix);
        provider.Invalidate();
        reply.success = false;
        co_return reply;
    }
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
    const double start = Now();
    auto& cache = ServiceLocator::Find<net::FeatureVersionContainerService>();
    if (cache.IsCachedFeatureConfigDeprecated(kKind)) return false;
    auto copy = cache.GetLastCachedFeatureConfigData<Json>(kKind);
    if (!copy) return false;
    ProcessCommonData(GetCommonConfigsResponseData(*copy));
    foundation::LogInfo("{}served from cache in {}", kLogPrefix, net::Elapsed(Now() - start));
    return true;
}

}  // namespace app

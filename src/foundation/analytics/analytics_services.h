#pragma once
#include <deque>
#include <optional>

#include "engine/kernel/callback.h"
#include "engine/kernel/json.h"
#include "foundation/services/service_locator.h"

namespace analytics {

enum class AnalyticsService { Adjust, AdTrace, Firebase, GameAnalytics, Metrix, Flurry };

struct AnalyticsCall {
    AnalyticsService service;
    std::string operation;  // "DesignEvent"
    engine::Json arguments;
    std::int64_t unixMillis = 0;
};

/// Stands where the clients of the analytics services would: it keeps the latest calls in memory, for tests. Nothing
/// leaves the device.
class AnalyticsServices final : public engine::Object, public foundation::Service {
public:
    static constexpr std::size_t kKeptCalls = 500;

    void Call(AnalyticsService service, std::string operation, engine::Json arguments);
    /// The credential is not kept: the call only tells whether the build has one.
    void Start(AnalyticsService service, const std::string& credential, engine::Json settings);

    const std::deque<AnalyticsCall>& Calls() const { return calls_; }  // oldest first
    engine::Event<const AnalyticsCall&> called;

private:
    std::deque<AnalyticsCall> calls_;
};

// For features that talk to a service directly; most raise a micro-event instead. Without the layer they do nothing.
void CallService(AnalyticsService service, std::string operation, engine::Json arguments);
void SendDesignEvent(const std::string& name, std::optional<float> value = {});
void SendFlurryEvent(const std::string& name, engine::Json parameters = engine::Json::Object());

}  // namespace analytics

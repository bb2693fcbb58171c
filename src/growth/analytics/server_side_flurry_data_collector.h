#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace growth {

/// Currency that a player gained or spent on the server's side. A member that the server leaves out reads "NaN".
struct SinkAndSourceData {
    std::string Currency = "NaN";
    std::string Amount = "NaN";
    std::string ResourceZone = "NaN";
    std::string CreatedAt = "NaN";
    std::string SessionNumber = "NaN";
    std::string TotalAmount = "NaN";
    FIELDS(kLenient, kIgnoreCase, Currency, Amount, ResourceZone, CreatedAt, SessionNumber, TotalAmount)
};

/// Forwards the server's records of currency to Flurry: once in a run, when the home page has started, and only in
/// every fifth session.
class ServerSideFlurryDataCollector final : public engine::Object, public foundation::Service {
public:
    ServerSideFlurryDataCollector();

    engine::Task<> CollectData();
    /// The parameters of one event for each record.
    static std::vector<engine::Json> ProcessRawData(const std::vector<SinkAndSourceData>& records);
};

}  // namespace growth

#pragma once
#include "engine/kernel/task.h"
#include "matchside/items/match_item_consumer.h"
#include "matchside/items/match_item_purchasing_data.h"

namespace matchside {

/// Knows the id of the running client-hosted match, or an empty one.
struct RelayMatchIdSource : foundation::Service {
    virtual std::string GetCleanedMatchID() const = 0;
};

/// Reports each use to the analytics and to the main server. The use stays paid whatever the server answers.
class MatchItemConsumerRequestHandler final : public engine::Object, public MatchItemConsumeNotifierOutputPort {
public:
    void NotifyConsumingMatchItem(const ConsumableMatchItem& matchItem, const inventory::Currency& paid) override;
    /// The server's receipt; nothing after a failure.
    engine::Task<std::optional<MatchItemPurchasingData>> SendMatchItemConsumerRequest(std::string matchUuid,
                                                                                      int matchItemId, int currencyId);
};

/// Only logs.
class MockedMatchItemConsumerRequestHandler final : public engine::Object, public MatchItemConsumeNotifierOutputPort {
public:
    void NotifyConsumingMatchItem(const ConsumableMatchItem& matchItem, const inventory::Currency& paid) override;
};

}  // namespace matchside

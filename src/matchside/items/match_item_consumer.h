#pragma once
#include "matchside/items/match_item_container.h"

namespace matchside {

/// Hears of each use, after its price was taken.
struct MatchItemConsumeNotifierOutputPort : foundation::Service {
    virtual void NotifyConsumingMatchItem(const ConsumableMatchItem& matchItem, const inventory::Currency& paid) = 0;
};

/// Looks at an item's usage limit, not at the wallet.
struct MatchItemConsumeFeasibilityChecker final : engine::Object, foundation::Service {
    bool CanConsume(const std::string& matchItemName) const;
};

/// Pays for one use of an item and counts it. A coupon goes before any currency. Nothing happens for an item that is
/// unknown, used up or without a price. For one that is too dear the wallet shows its message, and the use counts: the
/// screens offer only what can be paid, and an emote that the game server reports has been thrown.
class MatchItemConsumer final : public engine::Object, public foundation::Service {
public:
    void Consume(const std::string& matchItemName);
    void Consume(const std::string& matchItemName, const std::string& currencyName);

    /// What `Consume(name)` would take now.
    static std::optional<inventory::Currency> PriceOf(const ConsumableMatchItem& item);

private:
    static bool DoIHaveMatchItemCoupon(const ConsumableMatchItem& item);
    static std::optional<inventory::Currency> GetCurrencyForWithdraw(
        const ConsumableMatchItem& item, const std::optional<ConsumableMatchItemCost>& cost);
    static void PayAndConsume(ConsumableMatchItem& item, const std::optional<inventory::Currency>& price);
};

using MatchItemConsumeService = MatchItemConsumer;
using MatchItemConsumeFeasibilityCheckerService = MatchItemConsumeFeasibilityChecker;

}  // namespace matchside

#pragma once
#include <optional>

#include "inventory/wallet/inventory_wallet_container.h"

namespace matchside {

enum class MatchItemType { ExtraSpeechTime, Emote };

/// One price of an item. Costs with the same index are alternatives in different currencies.
struct ConsumableMatchItemCost {
    inventory::Currency currency;  // its amount is the price
    int index = 0;                 // the price step, from 1
};

/// Something that a player pays for each time it is used in a match.
class ConsumableMatchItem {
public:
    using Costs = std::vector<ConsumableMatchItemCost>;
    struct Terms {
        int id = 0;
        std::string name;
        Costs costs;
        int usageLimitationCount = 0;               // 0 is unlimited
        std::optional<inventory::Currency> coupon;  // pays for one use
    };

    explicit ConsumableMatchItem(Terms terms) : terms_(std::move(terms)) {}
    virtual ~ConsumableMatchItem() = default;

    int GetID() const { return terms_.id; }
    const std::string& GetName() const { return terms_.name; }
    virtual MatchItemType GetMatchItemType() const = 0;
    virtual int GetAmount() const { return 0; }
    const std::optional<inventory::Currency>& GetCouponCurrencyReadAccess() const { return terms_.coupon; }

    virtual Costs GetCosts(int costIndex) const;
    /// Of the next use.
    Costs GetCurrentCosts() const { return GetCosts(usageCount_ + 1); }
    std::optional<ConsumableMatchItemCost> GetCurrentBaseCost() const;
    std::optional<ConsumableMatchItemCost> GetCurrentCost(const std::string& currencyName) const;

    /// In one match.
    int GetUsageCount() const { return usageCount_; }
    int GetConsumeLimitationCount() const { return terms_.usageLimitationCount; }
    bool CanConsume() const { return IsUnlimited() || usageCount_ < terms_.usageLimitationCount; }
    void Consume() { ++usageCount_; }
    void BeginMatch() { usageCount_ = 0; }

protected:
    bool IsUnlimited() const { return terms_.usageLimitationCount == 0; }
    int CalculateLastCostIndex() const;
    virtual bool IsSameCurrency(const std::string& a, const std::string& b) const { return a == b; }

private:
    Terms terms_;
    int usageCount_ = 0;
};

/// Stays valid when another list of items is loaded.
using ConsumableMatchItemReadAccess = std::shared_ptr<const ConsumableMatchItem>;
using ConsumableMatchItemWriteAccess = std::shared_ptr<ConsumableMatchItem>;

class EmoteImplementation final : public ConsumableMatchItem {
public:
    using ConsumableMatchItem::ConsumableMatchItem;
    MatchItemType GetMatchItemType() const override { return MatchItemType::Emote; }
    /// An unlimited emote always costs its last step.
    Costs GetCosts(int costIndex) const override;

private:
    bool IsSameCurrency(const std::string& a, const std::string& b) const override;
};

class ExtraSpeechTimeImplementation final : public ConsumableMatchItem {
public:
    ExtraSpeechTimeImplementation(Terms terms, int extraTimeAmount)
        : ConsumableMatchItem(std::move(terms)), extraTimeAmount_(extraTimeAmount) {}
    MatchItemType GetMatchItemType() const override { return MatchItemType::ExtraSpeechTime; }
    int GetAmount() const override { return extraTimeAmount_; }

private:
    int extraTimeAmount_;
};

}  // namespace matchside

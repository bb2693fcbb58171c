/*
 * Works out what the next use of an item costs. The usage count selects a price step, GetCosts
 * filters the costs to that step, and the other getters pick one currency from the result.
 */
#include "matchside/items/consumable_match_item.h"

#include "engine/kernel/strings.h"

namespace matchside {

ConsumableMatchItem::Costs ConsumableMatchItem::GetCosts(int costIndex) const {
    Costs costs = terms_.costs;
    std::erase_if(costs, [&](auto& cost) { return cost.index != costIndex; });
    return costs;
}

// The first listed cost of the step counts as the base, so the order in the terms matters.
std::optional<ConsumableMatchItemCost> ConsumableMatchItem::GetCurrentBaseCost() const {
    const Costs costs = GetCurrentCosts();
    if (costs.empty()) return std::nullopt;
    return costs.front();
}

std::optional<ConsumableMatchItemCost> ConsumableMatchItem::GetCurrentCost(const std::string& currencyName) const {
    for (auto& cost : GetCurrentCosts())
        if (IsSameCurrency(cost.currency.name, currencyName)) return cost;
    return std::nullopt;
}

int ConsumableMatchItem::CalculateLastCostIndex() const {
    // `max` needs a non-empty range, hence the 0 for an item without costs.
    return terms_.costs.empty() ? 0 : std::ranges::max(terms_.costs, {}, &ConsumableMatchItemCost::index).index;
}

ConsumableMatchItem::Costs EmoteImplementation::GetCosts(int costIndex) const {
    // With steps 1 to 3, an unlimited emote costs step 3 even on its first use.
    return ConsumableMatchItem::GetCosts(IsUnlimited() ? CalculateLastCostIndex() : costIndex);
}

bool EmoteImplementation::IsSameCurrency(const std::string& a, const std::string& b) const {
    return engine::EqualsIgnoringCase(a, b);
}

}  // namespace matchside

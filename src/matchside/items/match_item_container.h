#pragma once
#include "matchside/items/consumable_match_item.h"

namespace matchside {

/// All items, in the server's order. Names match in any letter case; an unknown one gives null.
class MatchItemContainer final : public engine::Object, public foundation::Service {
public:
    MatchItemContainer();
    void InitializeMatchItems(std::vector<ConsumableMatchItemWriteAccess> items) { items_ = std::move(items); }

    ConsumableMatchItemWriteAccess RetrieveMatchItemWithWriteAccess(const std::string& matchItemName) const;
    ConsumableMatchItemReadAccess RetrieveMatchItemWithReadAccess(const std::string& matchItemName) const {
        return RetrieveMatchItemWithWriteAccess(matchItemName);
    }
    std::vector<ConsumableMatchItemReadAccess> RetrieveMatchItemsWithReadAccess(MatchItemType matchItemType) const;

private:
    /// Another match counts the uses anew.
    const std::vector<ConsumableMatchItemWriteAccess>& ItemsOfMatch() const;

    std::vector<ConsumableMatchItemWriteAccess> items_;
    mutable std::string match_;
};

/// Its sides, as their users know them.
using MatchItemRetrieverService = MatchItemContainer;
using MatchItemInitializerService = MatchItemContainer;

}  // namespace matchside

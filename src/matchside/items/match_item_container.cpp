#include "matchside/items/match_item_container.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"

namespace matchside {

MatchItemContainer::MatchItemContainer() {
    foundation::WhenAccountEnds({this, [this] { items_.clear(); }});
}

ConsumableMatchItemWriteAccess MatchItemContainer::RetrieveMatchItemWithWriteAccess(
    const std::string& matchItemName) const {
    for (auto& item : items_)
        if (engine::EqualsIgnoringCase(item->GetName(), matchItemName)) return item;
    return nullptr;
}

std::vector<ConsumableMatchItemReadAccess> MatchItemContainer::RetrieveMatchItemsWithReadAccess(
    MatchItemType matchItemType) const {
    std::vector<ConsumableMatchItemReadAccess> found;
    for (auto& item : items_)
        if (item->GetMatchItemType() == matchItemType) found.push_back(item);
    return found;
}

}  // namespace matchside

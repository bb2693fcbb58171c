/*
 * Holds the items of the match and looks them up by name or type; each lookup goes through
 * ItemsOfMatch, which notices a change of match and resets the items first.
 */
#include "matchside/items/match_item_container.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"

namespace matchside {

MatchItemContainer::MatchItemContainer() {
    // Later lookups find nothing until InitializeMatchItems brings a new list.
    foundation::WhenAccountEnds({this, [this] { items_.clear(); }});
}

const std::vector<ConsumableMatchItemWriteAccess>& MatchItemContainer::ItemsOfMatch() const {
    using namespace foundation;
    const std::string match = Data<RiziMatchId>() + Data<LastMatchID>() + Data<LastFriendlyMatchID>();
    // std::exchange stores the new key and yields the old one, so BeginMatch runs once per change
    // of match and not at each lookup.
    if (std::exchange(match_, match) != match)
        for (auto& item : items_)
            item->BeginMatch();
    return items_;
}

ConsumableMatchItemWriteAccess MatchItemContainer::RetrieveMatchItemWithWriteAccess(
    const std::string& matchItemName) const {
    for (auto& item : ItemsOfMatch())
        if (engine::EqualsIgnoringCase(item->GetName(), matchItemName)) return item;
    return nullptr;
}

std::vector<ConsumableMatchItemReadAccess> MatchItemContainer::RetrieveMatchItemsWithReadAccess(
    MatchItemType matchItemType) const {
    std::vector<ConsumableMatchItemReadAccess> found;
    for (auto& item : ItemsOfMatch())
        if (item->GetMatchItemType() == matchItemType) found.push_back(item);
    return found;
}

}  // namespace matchside

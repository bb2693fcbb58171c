/*
 * Looks up and edits clan values in memory. A miss is an ordinary outcome here: lookups return
 * null or nullopt, and removing an absent member does nothing.
 */
#include "social/clans/model/entities.h"

#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"

namespace social::clans {

DateTime ClanTimeNow() { return foundation::Utility::GetDateTimeUtc(); }

void Member::ChangeClanRole(ClanRole newRole) {
    using enum account::TagTopAsset;
    clanRole = newRole;
    // Any role but Leader takes the crown off, so a demotion needs no extra step. Without a tag
    // only the role changes.
    if (userModel.tag) userModel.tag->tagCosmetic.top = newRole == ClanRole::Leader ? Crown : None;
}

std::optional<ClanAsset> ClanCosmeticModel::FetchClanAsset() const {
    if (clanAssets.empty()) return std::nullopt;
    return clanAssets.front();
}

void ClanCosmeticModel::ChangeClanAsset(ClanAsset clanAsset) {
    // With one asset or none, the new one ends up alone, and FetchClanAsset returns it.
    if (!clanAssets.empty()) clanAssets.erase(clanAssets.begin());
    clanAssets.push_back(std::move(clanAsset));
}

Member* Clan::FindMember(int memberId) {
    const auto found = std::ranges::find(members, memberId, &Member::id);
    // Points into the vector, so adding or removing members can leave it dangling.
    return found == members.end() ? nullptr : &*found;
}

void Clan::RemoveMemberFromClan(int memberId) {
    const auto found = std::ranges::find(members, memberId, &Member::id);
    if (found != members.end()) members.erase(found);
}

int LetterCount(std::string_view tagName) { return engine::utf8::Units(tagName); }

// An empty kind equals no cost's kind, so the result of ForLetters can be passed on unchecked: 4
// letters give nullopt there and nullopt here.
std::optional<Cost> FindCost(const std::vector<Cost>& costs, std::optional<CostKind> kind) {
    for (const Cost& cost : costs)
        if (cost.kind == kind) return cost;
    return std::nullopt;
}

std::optional<CostKind> TagCostKinds::ForLetters(int letterCount) const {
    if (letterCount == 2) return twoLetters;
    if (letterCount == 3) return threeLetters;
    return std::nullopt;
}

}  // namespace social::clans

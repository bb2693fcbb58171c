/*
 * Fetches the packages granted to the player, holds them per account and claims them one at a
 * time. The replies are read in two stages: declared fields first, then AfterRead for the nested
 * lists, where PackageItem::Read sorts each entry into a drawable resource or a special type with
 * an amount. The list request serves twice, to fill the held list and to find out whether a claim
 * went through.
 */
#include "rewards/packages/package_claimer_service.h"

#include "engine/kernel/strings.h"
#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;

namespace rewards {
namespace {

struct GetRewardPackagesRequest : net::Request<std::vector<BasePackageType>> {
    GetRewardPackagesRequest() : Request(GET, "/api/player/reward/package/") {}
};
struct ClaimRewardRequest : net::Request<ClaimRewardResponseData> {
    explicit ClaimRewardRequest(int packageId)
        : Request(POST, "/api/player/claim/reward/", {{"player_reward_id", packageId}}) {}
};

/// The type of the first name part that the currency's name holds.
std::optional<RewardType> TypeByNamePart(const std::string& name,
                                         std::initializer_list<std::pair<const char*, RewardType>> parts) {
    // The order of the parts decides when a name holds several. They must be in lower case, as
    // only the name is lowered.
    for (auto [part, type] : parts)
        if (Lower(name).find(part) != std::string::npos) return type;
    return std::nullopt;
}

}  // namespace

PackageItem PackageItem::Read(const Json& item) {
    using enum RewardType;
    using inventory::CurrencyType;
    using inventory::player_assets::Asset;
    using Kind = inventory::player_assets::AssetType;
    const auto entry = FromJson<inventory::WalletCurrencyDto>(item);
    // The name is checked before the entry's currency type, so a countable entry called
    // "nickname_change" becomes a Nickname item without a resource.
    const auto special = TypeByNamePart(entry.Name, {{"searchable", Searchable},
                                                     {"banner", Banner},
                                                     {"nickname", Nickname},
                                                     {"discount", Discount},
                                                     {"has_supporter", Supporter}});
    if (special) return {.itemType = *special, .Amount = entry.Amount};
    switch (entry.Type) {
    case CurrencyType::Countable:
    case CurrencyType::Token: return {inventory::Currency{entry.ID, entry.Name, entry.Amount}};
    case CurrencyType::Avatar: return {Asset{entry.ID, entry.Name, entry.ImageID, Kind::Avatar}};
    case CurrencyType::Sticker: return {Asset{entry.ID, entry.Name, entry.ImageID, Kind::Sticker}};
    // An unhandled type still yields an item: no resource, type Coin and amount 0.
    default: return {};
    }
}

void BasePackageType::AfterRead(const Json& from) {
    // A package without a list of items stays valid and has none.
    if (!from["package"]["items"].IsList()) return;
    for (auto& item : from["package"]["items"].Items())
        items.push_back(PackageItem::Read(item));
}

void ClaimRewardResponseData::AfterRead(const Json& from) {
    using enum RewardType;
    if (!from["updated_wallet"].IsList()) return;
    for (auto& entry : from["updated_wallet"].Items()) {
        const std::string name = Lower(entry["currency"].Get("name", ""));
        if (name == "coin" || name == "gem") {
            (name == "coin" ? newCoinAmount : newGemAmount) = entry.Get("amount", 0);
            rewardType = name == "coin" ? Coin : Gem;
        }
        // A named part overrides the type, and a name without one keeps the type so far. The
        // entries "coin" with 500 and then "sticker_cat" give newCoinAmount 500 and type Sticker;
        // in the reverse order the type ends as Coin.
        rewardType =
            TypeByNamePart(name, {{"sticker", Sticker}, {"searchable", Searchable}, {"has_supporter", Supporter}})
                .value_or(rewardType);
    }
}

Task<bool> PackageClaimerService::GetRewardPackages() {
    // Cleared before the wait, so callers see an empty list, not an old one, during the fetch and
    // after a failure.
    allOfPlayerPackages_->clear();
    auto response = co_await GetRewardPackagesRequest().Send();
    if (!response) co_return false;
    // Claimed packages stay in the held list; GetAllUnclaimedPackages filters them out.
    std::erase_if(*response, [](auto& package) { return !package.isClaimable; });
    *allOfPlayerPackages_ = std::move(*response);
    co_return true;
}

Task<net::RawReply> PackageClaimerService::ClaimPackageOfId(int id) {
    // Lives in the coroutine's frame, so it lasts through the wait until the claim returns.
    ui::Loading loading(ui::LoadingOverlayMessages::ClaimingPackageInProgress);
    // Judges from a fresh list whether the claim took effect. If package 7 is listed as unclaimed,
    // the answer is nothing; if it is listed as claimed or is absent, it counts as claimed. The
    // response made here is a default one, so its amounts of 0 are not balances.
    const auto findClaimed = [](const std::vector<BasePackageType>& packages, int wanted) {
        const auto isUnclaimed = [&](auto& package) { return package.packageId == wanted && !package.isClaimed; };
        return std::ranges::any_of(packages, isUnclaimed) ? std::nullopt : std::optional(ClaimRewardResponseData());
    };
    const auto claim = co_await net::SendOnce(ClaimRewardRequest(id), GetRewardPackagesRequest(), id, findClaimed);
    // The refresh is skipped when ToldLateClaim returns true. It is started without waiting, so
    // the caller may go on before the wallet is up to date.
    if (!ToldLateClaim(claim)) RefreshWalletAndHud().Forget();
    if (claim) foundation::Raise(foundation::UserProfileWasUpdated(), this);
    co_return claim;
}

// Returns a copy, filtered by the state at the last fetch. Claiming doesn't alter the held list,
// so call GetRewardPackages again to see its effect.
std::vector<BasePackageType> PackageClaimerService::GetAllUnclaimedPackages() const {
    auto packages = *allOfPlayerPackages_;
    std::erase_if(packages, [](auto& package) { return package.isClaimed; });
    return packages;
}

}  // namespace rewards

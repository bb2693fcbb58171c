#pragma once
#include "foundation/application/account_lifetime.h"
#include "rewards/items/item_presentation.h"

namespace rewards {

enum class RewardType { Coin, Gem, Sticker, Searchable, Banner, Nickname, Discount, Supporter, Avatar, Coupon };

/// A resource, or else a special item that only has a type and an amount.
struct PackageItem {
    std::optional<PlayerResource> Resource;
    RewardType itemType = RewardType::Coin;
    int Amount = 0;

    /// From an entry of a package's "items".
    static PackageItem Read(const engine::Json& item);
};

/// A package that the server has granted, to be claimed.
struct BasePackageType {
    int typeCode = 123;  // all packages have this one
    int packageId = 0;
    bool isClaimed = false;
    bool isClaimable = false;
    std::string displayName;
    std::vector<PackageItem> items;
    FIELDS((packageId, "id"), (isClaimed, "is_claimed"), (isClaimable, "package.is_claimable"),
           (displayName, "package.type_display_value"))
    void AfterRead(const engine::Json& from);
};

/// A spin of the wheel that was granted. It lists no items.
struct LuckyWheelPackage : BasePackageType {
    LuckyWheelPackage(bool claimed, int id) {
        isClaimed = claimed;
        packageId = id;
    }
};

struct ClaimRewardResponseData {
    int newCoinAmount = 0, newGemAmount = 0;
    RewardType rewardType = RewardType::Coin;  // of the last entry that has one
    FIELDS()
    void AfterRead(const engine::Json& from);
};

class PackageClaimerService final : public engine::Object, public foundation::Service {
public:
    /// After a failure no packages are held.
    engine::Task<bool> GetRewardPackages();
    /// Behind the loading overlay. A late outcome has been told by a toast.
    engine::Task<net::RawReply> ClaimPackageOfId(int id);
    std::vector<BasePackageType> GetAllUnclaimedPackages() const;

private:
    foundation::PerAccount<std::vector<BasePackageType>> allOfPlayerPackages_;
};

}  // namespace rewards

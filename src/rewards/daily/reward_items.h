#pragma once
#include <variant>

#include "inventory/assets/player_assets/inventory_container.h"

/// The items of a daily reward, which are also what Popup_RewardResult shows. Not the reward receiver's RewardItem.
namespace rewards::daily {

enum class RewardItemType { CoinReward, GemReward, AvatarReward, FrameReward, PlaqueReward, CouponReward };

struct RewardCurrencyItemImplementation {
    int id = 0;
    std::string name;
    int amount = 0;
    RewardItemType type = RewardItemType::CoinReward;
};

struct RewardCouponItemImplementation {
    int id = 0;
    std::string name;
    int amount = 0;
    int imageId = 0;
    RewardItemType type = RewardItemType::CouponReward;
};

struct RewardAssetItemImplementation {
    int id = 0;
    std::string name;
    inventory::player_assets::AssetType assetType = inventory::player_assets::AssetType::None;
    std::string imageId;  // a URL for table items and decorative ones
    RewardItemType type = RewardItemType::AvatarReward;
};

using RewardItem =
    std::variant<RewardCurrencyItemImplementation, RewardCouponItemImplementation, RewardAssetItemImplementation>;

inline RewardItemType GetRewardItemType(const RewardItem& item) {
    return std::visit([](auto& any) { return any.type; }, item);
}

}  // namespace rewards::daily

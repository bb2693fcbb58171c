#pragma once
#include "rewards/receiver/reward_receiver_service.h"
#include "rewards/receiver/view/reward_animation_timings.h"
#include "rewards/receiver/view/reward_item_view_manager.h"
#include "rewards/receiver/view/reward_overlay.h"

namespace rewards {

struct CurrencyPrefabBinding {
    std::string identifier, prefab;
    FIELDS(identifier, prefab)
};

struct AssetPrefabBinding {
    std::string assetType, prefab;
    FIELDS(assetType, prefab)
};

struct RewardDestinationBinding {
    std::string destinationId, hudItemName;
    FIELDS(destinationId, hudItemName)
};

/// configuration/RewardReceiver/RewardReceiverServiceConfig.json. A prefab is the name of a template.
struct RewardReceiverServiceConfig {
    std::string presentationRootPrefab;
    std::vector<CurrencyPrefabBinding> currencyRewardPrefabs;
    std::vector<AssetPrefabBinding> assetRewardPrefabs;
    std::string supporterRewardPrefab;
    std::string supporterBadgeSprite;
    std::string fallbackSprite;
    std::optional<RewardAnimationTimings> timings;
    RewardSoundSettings sound;
    std::vector<RewardDestinationBinding> destinationBindings;
    FIELDS(presentationRootPrefab, currencyRewardPrefabs, assetRewardPrefabs, supporterRewardPrefab,
           supporterBadgeSprite, fallbackSprite, timings, sound, destinationBindings)

    /// Throws RewardReceiverConfigurationException for the first fault.
    void Validate() const;
    HudItemNamesByDestination BuildDestinationMap() const;
    /// Throws when a template lacks the view of its kind.
    VornRewardItemViewFactory BuildItemViewFactory() const;
};

/// Puts the receiver together. A faulty configuration gives no receiver rather than half of one.
struct RewardReceiverServiceInstaller {
    static void Install();
};

}  // namespace rewards

#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "engine/motion/skeleton_data.h"
#include "foundation/services/service_locator.h"
#include "rewards/receiver/reward_item.h"

namespace rewards {

// The kinds of picture that an item view can show.
struct SpriteRewardVisualAsset {
    engine::Sprite Sprite;
};
struct SpineRewardVisualAsset {
    std::shared_ptr<const engine::SkeletonData> SkeletonDataAsset;
    std::string StartingAnimation;
};
struct StickerRewardVisualAsset {
    std::string StickerId;
};
struct HandRewardVisualAsset {
    std::string HandId;
};
struct EmoteCouponRewardVisualAsset {
    std::string EmoteId;
};
using RewardVisualAsset = std::variant<SpriteRewardVisualAsset, SpineRewardVisualAsset, StickerRewardVisualAsset,
                                       HandRewardVisualAsset, EmoteCouponRewardVisualAsset>;

struct RewardVisualData {
    RewardVisualAsset Asset;
    std::string DisplayName;
    std::optional<engine::Task<engine::Sprite>> LatePicture;  // takes the place of the asset when it comes
};

struct RewardVisualNotFoundException : std::runtime_error {
    explicit RewardVisualNotFoundException(const std::string& identifier)
        : std::runtime_error("No visual could be resolved for reward '" + identifier + "'.") {}
};

/// The badges of the supporter types. The feature that knows the types registers it.
struct SupporterBadgeSource : foundation::Service {
    virtual engine::Task<engine::Sprite> GetBadge(std::string supporterType) = 0;
};

/// Finds the picture of a reward: a download that the reward names, else the catalogue of its kind, else the fallback.
class ProjectRewardVisualAssetProvider final : public engine::Object {
public:
    /// By their names in the game's art; each may be empty.
    struct Defaults {
        std::string fallbackSprite;
        std::string supporterBadge;  // while there is no SupporterBadgeSource
    };
    explicit ProjectRewardVisualAssetProvider(Defaults defaults) : defaults_(std::move(defaults)) {}

    /// Throws RewardVisualNotFoundException when there is neither a picture nor a fallback.
    engine::Task<RewardVisualData> GetVisualAsync(RewardItem reward);

private:
    using Found = std::optional<RewardVisualAsset>;
    /// Gets the first download that took too long.
    using Late = std::shared_ptr<std::optional<engine::Task<engine::Sprite>>>;
    static engine::Task<engine::Sprite> UnlessTooSlow(engine::Task<engine::Sprite> download, Late late);
    template <class Item> static engine::Task<Found> ResolveRemote(Item reward, Late late);
    static engine::Task<Found> ResolveAvatar(std::string id, Late late);
    engine::Task<Found> Resolve(CurrencyRewardItem currency, Late late);
    engine::Task<Found> Resolve(AssetRewardItem asset, Late late);
    engine::Task<Found> Resolve(SupporterRewardItem supporter, Late late);
    RewardVisualAsset Fallback(const std::string& identifier) const;

    Defaults defaults_;
};

}  // namespace rewards

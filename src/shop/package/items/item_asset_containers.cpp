#include "shop/package/items/item_asset_containers.h"

#include "assets/avatars/avatar_image.h"
#include "assets/emotes/emote_asset_service.h"
#include "assets/loaders/asset_manager_service.h"
#include "assets/loaders/local_asset_loader.h"
#include "engine/kernel/strings.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "inventory/cosmetics/cosmetic_views.h"

using assets::AssetKind;
using assets::BaseAsset;
using inventory::StickerView;

namespace shop {
namespace {

struct ReportedBrokenAvatars final : foundation::StateService<ReportedBrokenAvatars> {
    std::set<std::string> ids;
};

BaseAsset BundledArt(AssetKind kind, const std::string& id) {
    return assets::GetLoader("local").GetAssetOfType(kind, id);
}

std::optional<SpineAsset> SkeletonOf(const std::string& id, const BaseAsset& source, const std::string& animation) {
    if (!source.SkeletonDataAsset) return std::nullopt;
    return SpineAsset{id, source.SkeletonDataAsset, animation, source.SpineMaterial};
}

std::string PreviewAnimationOf(const BaseAsset& hand) {
    for (auto& [gesture, animation] : hand.Hand.Gestures)  // Like comes first
        if (!animation.empty()) return animation;
    return hand.StartingAnimation;
}

}  // namespace

engine::Task<std::optional<SpineAsset>> StickerAnimationVornAssetContainer::GetAsset(std::string id) {
    if (auto cached = cachedStickerAnimationAssets_.find(id); cached != cachedStickerAnimationAssets_.end())
        co_return cached->second;

    auto& loader = assets::GetLoader("local_then_online");
    BaseAsset sticker = loader.GetAssetOfType(AssetKind::Sticker, id);
    if (!sticker.SkeletonDataAsset) {
        sticker = co_await loader.GetAssetAsync(id);
    }
    const auto animation = SkeletonOf(id, sticker, sticker.StartingAnimation);
    if (animation) cachedStickerAnimationAssets_[id] = *animation;
    co_return animation;
}

ImageAsset StickerImageVornAssetContainer::GetAsset(const std::string& id) {
    if (auto cached = cachedStickerImageAssets_.find(id); cached != cachedStickerImageAssets_.end())
        return cached->second;

    const assets::CosmeticVisual ready = StickerView::TryGetReady(id);
    const bool isReady = ready.Sprite && !ready.IsSpine();
    const ImageAsset picture{id, isReady ? ready.Sprite : BundledArt(AssetKind::Sticker, id).Sprite};
    if (!picture.Icon) {
        const bool isUnknown = !id.empty() && StickerView::KindOf(id) == assets::StickerKind::Unknown;
        if (isUnknown && reportedIds_.insert(id).second)
            foundation::LogWarning(
                "[CosmeticFallback] Sticker '{}' is using fallback art. No bundled art or catalog URL for this item.",
                id);
        return {id, BundledArt(AssetKind::Sticker, assets::LocalAssetLoader::DefaultId).Sprite};
    }
    // Online art may still come and replace the bundled picture.
    if (isReady || !StickerView::IsOnline(id)) {
        reportedIds_.erase(id);
        cachedStickerImageAssets_[id] = picture;
    }
    return picture;
}

const ItemArt& VornDecorativeAssetContainer::GetAsset(const std::string& id) {
    auto [entry, isNew] = cachedDecorativeAssets_.try_emplace(id);
    if (isNew) {
        const BaseAsset hand = BundledArt(AssetKind::Hand, id);
        entry->second = {{id, hand.Sprite}, SkeletonOf(id, hand, PreviewAnimationOf(hand))};
    }
    return entry->second;
}

std::optional<SpineAsset> CouponAnimationVornAssetContainer::GetAsset(const std::string& id) const {
    auto& emotes = foundation::ServiceLocator::Find<assets::EmoteAssetService>();
    if (const auto hit = emotes.Previews().TryGetReady(id); hit.IsSpine())
        return SpineAsset{id, hit.SkeletonDataAsset, hit.Animation, {}};
    if (emotes.IsKnown(id)) emotes.Load(id).Forget();
    return std::nullopt;
}

ImageAsset LocalCouponImageVornAssetContainer::GetAsset(const std::string& id) const {
    auto& emotes = foundation::ServiceLocator::Find<assets::EmoteAssetService>();
    std::string key = engine::Trimmed(id);
    if (!emotes.IsKnown(key)) key = inventory::EmoteArt::TryGetCouponEmote(key).value_or("");
    if (key.empty()) return {id, defaultSprite_};

    if (const engine::Sprite ready = emotes.Coupons().TryGetReady(key).Sprite) return {id, ready};
    emotes.PrefetchCoupon(key, assets::DownloadPriority::Visible).Forget();
    return {id, emotes.Coupons().Missing().Sprite};
}

ItemArt VornAvatarAssetContainer::GetAsset(const std::string& id) const {
    const BaseAsset avatar = BundledArt(AssetKind::Avatar, id);
    if (!avatar) {
        const BaseAsset standard = BundledArt(AssetKind::Avatar, assets::LocalAssetLoader::DefaultId);
        return {{id, assets::AvatarImage::GetReadyOrDefault(id)}, SkeletonOf(id, standard, standard.StartingAnimation)};
    }
    if (!avatar.Sprite && ReportedBrokenAvatars::Get().ids.insert(id).second)
        engine::errorLog("[CosmeticFallback] Avatar '" + id + "' (icon) is using fallback art. Bundled avatar '" +
                         avatar.AssetId + "' has no icon.");
    return {{id, avatar.Sprite ? avatar.Sprite : brokenIcon_}, SkeletonOf(id, avatar, avatar.StartingAnimation)};
}

}  // namespace shop

/*
 * Finds the picture for a reward. GetVisualAsync sends the reward to the Resolve overload of its
 * kind: currencies and assets try a remote picture before local art, supporters ask for a badge.
 * An empty result means that nothing was found and leads to the configured fallback sprite, or to
 * an exception without one. Downloads share one slot for a late picture: one that takes too long
 * is left running there and goes out with the result, so that the view can swap it in afterwards.
 */
#include "rewards/receiver/view/reward_visuals.h"

#include "assets/avatars/avatar_image.h"
#include "assets/images/image_downloader.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/wallet/currencies_image_config.h"
#include "ui/loading/decoration.h"

using namespace engine;
using assets::AssetKind;
using foundation::ServiceLocator;
using inventory::EmoteArt;

namespace rewards {
namespace {

using Found = std::optional<RewardVisualAsset>;

// Turns an empty sprite into "nothing found", so the resolvers can pass it on and their callers
// try the next source.
Found SpriteVisual(const Sprite& sprite) { return sprite ? Found(SpriteRewardVisualAsset{sprite}) : std::nullopt; }

assets::BaseAsset LocalAsset(AssetKind kind, const std::string& id) {
    return assets::GetLoader("local").GetAssetOfType(kind, id);
}

// The identifier may be an emote's own, checked without surrounding blanks, or that of a coupon
// that stands for an emote.
Found EmoteCouponVisual(const std::string& identifier) {
    if (EmoteArt::IsEmote(Trimmed(identifier))) return EmoteCouponRewardVisualAsset{Trimmed(identifier)};
    if (auto emote = EmoteArt::TryGetCouponEmote(identifier)) return EmoteCouponRewardVisualAsset{*emote};
    return std::nullopt;
}

/// The entry of that name, else the first whose name contains it.
Found ResolveCurrency(const std::string& identifier) {
    // Emote coupons can come as plain currencies, so they are recognised before the list of
    // currency images is searched.
    if (EmoteArt::TryGetCouponEmote(identifier)) return EmoteCouponVisual(identifier);
    auto& images = ServiceLocator::Find<inventory::CurrenciesImageConfig>().CurrencyImages;
    const std::string wanted = Lower(identifier);
    const auto lowerName = [](auto& image) { return Lower(image.Name); };
    const auto containsWanted = [&](const std::string& name) { return name.find(wanted) != std::string::npos; };
    // The exact match has to come first. With "GemPack" listed before "Gem", a search for "gem" by
    // containment alone would stop at "GemPack". Both sides are lowered, so case doesn't matter.
    auto found = std::ranges::find(images, wanted, lowerName);
    if (found == images.end()) found = std::ranges::find_if(images, containsWanted, lowerName);
    // An entry whose sprite can't be had still counts as nothing found.
    return found == images.end() ? std::nullopt : SpriteVisual(Sprite::Named(found->Sprite));
}

/// A coupon without art of its own shows the picture of all coupons.
Found ResolveCoupon(const CurrencyRewardItem& coupon, const std::string& visualIdentifier) {
    // The first hit wins: an emote by the visual identifier, an emote by the coupon's own
    // identifier, then a local sprite by the visual identifier.
    if (Found emote = EmoteCouponVisual(visualIdentifier)) return emote;
    if (Found emote = EmoteCouponVisual(coupon.Identifier)) return emote;
    if (Found own = SpriteVisual(LocalAsset(AssetKind::Sprite, visualIdentifier).Sprite)) return own;
    return ResolveCurrency("coupon");
}

Found ResolveSticker(const std::string& id) {
    const auto sticker = inventory::InventoryStickerContainer::GetSticker(id);
    if (!sticker) return std::nullopt;
    // Animated and online stickers are passed on by id, and the view has the sticker code load
    // them. Only a local still picture is resolved to a sprite here.
    if (sticker->SkeletonDataAsset || inventory::StickerView::IsOnline(id)) return StickerRewardVisualAsset{id};
    return SpriteVisual(sticker->Sprite);
}

Found ResolveHandItem(const std::string& id) {
    // Known hands are passed on by id and need no local asset. Other items use their skeleton with
    // its preview animation, or their sprite when they have no skeleton.
    if (inventory::HandPreviewView::IsHand(id)) return HandRewardVisualAsset{id};
    const assets::BaseAsset hand = LocalAsset(AssetKind::Hand, id);
    if (!hand.SkeletonDataAsset) return SpriteVisual(hand.Sprite);
    return SpineRewardVisualAsset{hand.SkeletonDataAsset, hand.Hand.GetPreviewAnimationName()};
}

// Coupons go by their visual identifier, all other rewards by their own. The name travels with the
// visual and appears in the fallback's messages.
std::string DisplayNameOf(const RewardItem& reward) {
    auto* currency = std::get_if<CurrencyRewardItem>(&reward);
    auto* coupon = currency ? currency->Attributes.TryGet<CouponVisualAttribute>() : nullptr;
    return coupon ? coupon->VisualIdentifier : IdentifierOf(reward);
}

}  // namespace

/// The dimmed screen takes no tap until every reward has a picture.
Task<Sprite> ProjectRewardVisualAssetProvider::UnlessTooSlow(Task<Sprite> download, Late late) {
    co_await ui::WaitForDecoration(download);
    // A finished download is awaited all the same, to get its sprite or to pass on its failure.
    if (download.Done()) co_return co_await download;
    // Only the first slow download is kept. If a remote picture and then an avatar are both slow,
    // the remote one, which was preferred, is what replaces the early picture.
    if (!*late) *late = download;
    // An empty sprite lets the caller go on with other art while the download continues.
    co_return Sprite();
}

// A slow or missing portrait is replaced by the default one for that id, and a slow one can still
// arrive through the late slot.
Task<Found> ProjectRewardVisualAssetProvider::ResolveAvatar(std::string id, Late late) {
    const Sprite portrait = co_await UnlessTooSlow(assets::AvatarImage::LoadOrDefault(id), late);
    co_return SpriteVisual(portrait ? portrait : assets::AvatarImage::GetDefault(id));
}

template <class Item> Task<Found> ProjectRewardVisualAssetProvider::ResolveRemote(Item reward, Late late) {
    // Points into this coroutine's own copy of the reward, so it stays valid across the wait
    // below.
    auto* remote = reward.Attributes.template TryGet<RemoteVisualAttribute>();
    if (!remote) co_return std::nullopt;
    const Sprite picture = co_await UnlessTooSlow(assets::ImageDownloader::Load(remote->Url), late);
    // The sprite is empty when the load brought nothing and also when it is still running. Either
    // way the empty result sends the caller to local art.
    if (!picture)
        foundation::LogWarning(
            "[RewardReceiver] Remote visual for '{}' could not be downloaded from '{}'. Falling back to local resolution.",
            reward.Identifier, remote->Url);
    co_return SpriteVisual(picture);
}

Task<RewardVisualData> ProjectRewardVisualAssetProvider::GetVisualAsync(RewardItem reward) {
    // Shared because the resolvers are coroutines that take the slot by value; what they put in
    // must be visible here afterwards.
    const auto late = std::make_shared<std::optional<Task<Sprite>>>();
    const Found found = co_await std::visit([&](auto& item) { return Resolve(item, late); }, reward);
    const std::string name = DisplayNameOf(reward);
    // The slot is read only now that resolving is over. Fallback runs only when nothing was found,
    // and may throw.
    co_return RewardVisualData{found ? *found : Fallback(name), name, *late};
}

// Remote art comes before everything else; the coupon attribute then decides which local search
// follows.
Task<Found> ProjectRewardVisualAssetProvider::Resolve(CurrencyRewardItem currency, Late late) {
    if (Found remote = co_await ResolveRemote(currency, late)) co_return remote;
    auto* coupon = currency.Attributes.TryGet<CouponVisualAttribute>();
    co_return coupon ? ResolveCoupon(currency, coupon->VisualIdentifier) : ResolveCurrency(currency.Identifier);
}

Task<Found> ProjectRewardVisualAssetProvider::Resolve(AssetRewardItem asset, Late late) {
    if (Found remote = co_await ResolveRemote(asset, late)) co_return remote;
    switch (asset.AssetType) {
    case AssetType::Avatar: co_return co_await ResolveAvatar(asset.Identifier, late);
    case AssetType::Sticker: co_return ResolveSticker(asset.Identifier);
    case AssetType::DecorativeItem: co_return ResolveHandItem(asset.Identifier);
    // The remaining asset types have no special art and go by the local sprite of their
    // identifier.
    default: co_return SpriteVisual(LocalAsset(AssetKind::Sprite, asset.Identifier).Sprite);
    }
}

Task<Found> ProjectRewardVisualAssetProvider::Resolve(SupporterRewardItem supporter, Late late) {
    auto* badges = ServiceLocator::TryFind<SupporterBadgeSource>();
    // The configured badge stands in only when no source is registered. With a source, a failed
    // badge leads to the general fallback instead.
    if (!badges && !defaults_.supporterBadge.empty()) co_return SpriteVisual(Sprite::Named(defaults_.supporterBadge));
    if (!badges) {
        errorLog("[RewardReceiver] No supporter asset provider is configured; '" + supporter.Identifier +
                 "' cannot resolve a badge.");
        co_return std::nullopt;
    }
    // A badge that fails to load must not stop the presentation, so its error is logged and the
    // result is left empty.
    try {
        co_return SpriteVisual(co_await UnlessTooSlow(badges->GetBadge(supporter.Identifier), late));
    } catch (const Cancelled&) {
        // Stands before the general handler so that a cancelled presentation ends here, rather
        // than going on with a fallback picture.
        throw;
    } catch (const std::exception& error) {
        errorLog("[RewardReceiver] The supporter badge for '" + supporter.Identifier +
                 "' could not be resolved: " + error.what());
    }
    co_return std::nullopt;
}

// The last resort. An empty sprite name means that none is configured, and then the reward can't
// be shown at all.
RewardVisualAsset ProjectRewardVisualAssetProvider::Fallback(const std::string& identifier) const {
    if (defaults_.fallbackSprite.empty()) throw RewardVisualNotFoundException(identifier);
    errorLog("[RewardReceiver] No visual could be resolved for '" + identifier +
             "'. Presenting the configured fallback sprite.");
    return SpriteRewardVisualAsset{Sprite::Named(defaults_.fallbackSprite)};
}

}  // namespace rewards

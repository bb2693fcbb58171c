/*
 * Decides what picture stands for an item and draws it. ItemArt::Load tries the sources in order
 * and returns either a sticker id or a loaded asset, with the default picture of the item's type
 * as the last resort. ItemArtView::Draw then takes the first form that fits. The view has a still
 * image and a skeleton, and Picture and Skeleton each hide the other before handing out their own,
 * so drawing code should reach them through these two.
 */
#include "inventory/screen/views/item_art_view.h"

#include "assets/images/image_url_by_slug_provider.h"
#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"
#include "inventory/cosmetics/cosmetic_views.h"

using namespace engine;
using assets::ImageUrlBySlugProvider;

namespace inventory {
namespace {

std::optional<SpineAsset> SkeletonOf(const EngineAsset& visual) {
    if (auto* skeleton = std::get_if<SpineAsset>(&visual)) return *skeleton;
    auto* asset = std::get_if<assets::BaseAsset>(&visual);
    if (!asset || !asset->SkeletonDataAsset) return std::nullopt;
    // An asset with hand gestures is previewed with one of them instead of its starting animation.
    const std::string animation =
        asset->Hand.Gestures.empty() ? asset->StartingAnimation : asset->Hand.GetPreviewAnimationName();
    // Without an animation the sprite is preferred. If there is no sprite either, the skeleton is
    // returned with an empty animation name.
    if (animation.empty() && asset->Sprite) return std::nullopt;
    return SpineAsset{asset->AssetId, asset->SkeletonDataAsset, animation, asset->SpineMaterial};
}

// The emote and hand references give an empty sprite here; Draw handles them before it asks.
Sprite SpriteOf(const EngineAsset& visual) {
    if (auto* sprite = std::get_if<Sprite>(&visual)) return *sprite;
    if (auto* chair = std::get_if<ChairVornAsset>(&visual)) return chair->icon;
    if (auto* asset = std::get_if<assets::BaseAsset>(&visual)) return asset->Sprite;
    return {};
}

}  // namespace

// `item` is taken by value, as the coroutine still needs it after its awaits. `assets` is a
// reference and has to outlive the task.
Task<ItemArt> ItemArt::Load(AssetProvider& assets, InventoryItem item) {
    const bool isSticker = item.Type == int(ItemKind::Sticker);
    // Online stickers and emotes are drawn by their id, so they return before any asset is loaded.
    if (isSticker && StickerView::IsOnline(item.Slug)) co_return ItemArt{.StickerId = item.Slug};
    if (item.Type == int(ItemKind::Coupon)) {
        if (EmoteArt::IsEmote(item.Slug)) co_return ItemArt{EmoteIconRef{Trimmed(item.Slug)}};
        if (auto emote = EmoteArt::TryGetCouponEmote(item.Slug)) co_return ItemArt{EmoteIconRef{*emote}};
    }
    try {
        const EngineAsset visual = co_await assets.Load(item.Slug, AssetProvider::Wanted::Anything);
        co_return ItemArt{visual};
    } catch (const std::exception&) {
        // A Spine sticker can still be drawn by its id when its asset fails to load.
        if (isSticker && StickerView::IsSpine(item.Slug)) co_return ItemArt{.StickerId = item.Slug};
    }
    // Stands after the try block because C++ allows no co_await in a handler. An exception from
    // here reaches the caller.
    const EngineAsset fallback = co_await assets.LoadDefault(item.Type, AssetProvider::Wanted::Anything);
    co_return ItemArt{.Visual = fallback, .ImageUrl = ImageUrlBySlugProvider::TryGetImageUrl(item.Slug).value_or("")};
}

std::optional<std::string> ItemArt::WhyBroken() const {
    // Follows the order in Draw, where a sticker id goes before `Visual`. Art without a skeleton
    // counts as drawable, unless it is empty.
    if (!StickerId.empty()) return std::nullopt;
    if (std::holds_alternative<std::monostate>(Visual)) return "sticker visual is null";
    const auto skeleton = SkeletonOf(Visual);
    return skeleton ? AnimationVornView::WhyCannotBuildSkeleton(skeleton->SkeletonDataAsset.get()) : std::nullopt;
}

Own<AssetProvider> MakeInventoryAssetProvider() {
    std::vector<AssetPair> icons{{"section_tab_icon_sticker", Sprite::Named("sticker_laugh")},
                                 {"section_tab_icon_coupon", Sprite::Named("emote_tomato")},
                                 {"section_tab_icon_decorative", Sprite::Named("chair_royal")},
                                 {"section_tab_icon_tableitems", Sprite::Named("coffee")},
                                 {"loan_timer_icon", Sprite::Named("hourglass")}};
    // The defaults are looked up by type, and the tab icon shares that key with the item kinds, so
    // its number must differ from theirs.
    std::vector<DefaultAssetPair> defaults{{int(ItemKind::Sticker), Sprite::Named("sticker_default")},
                                           {int(ItemKind::Coupon), Sprite::Named("ticket")},
                                           {int(ItemKind::Decorative), Sprite::Named("sparkles")},
                                           {int(ItemKind::TableItem), Sprite::Named("package")},
                                           {kTabIconAssetType, Sprite::Named("inventory_bag")}};
    return CompositedAssetProvider::Over(Make<LocalAssetProvider>(std::move(icons), std::move(defaults)));
}

Task<Sprite> TryLoadSprite(AssetProvider& assets, std::string slug) {
    if (IsBlank(slug)) co_return Sprite();
    try {
        // An asset that loads but has no still picture gives an empty sprite as well, so callers
        // can't tell this from a failure.
        co_return SpriteOf(co_await assets.Load(slug, AssetProvider::Wanted::Sprite));
    } catch (const std::exception&) {
        co_return Sprite();
    }
}

const TypeOf<ItemArtView> ItemArtView::type{
    "Features.Inventory.Framework.Views.Item.ItemArtView",
    {Field("spriteIcon", &ItemArtView::spriteIcon), Field("spineIcon", &ItemArtView::spineIcon),
     Field("brokenIcon", &ItemArtView::brokenIcon)}};

// The order matters: an asset may have both a skeleton and a sprite, and the skeleton goes first.
// Art that fits no branch touches neither child, so the old picture stays.
void ItemArtView::Draw(const ItemArt& art, Frames frames) {
    if (!art.StickerId.empty())
        DrawSticker(art.StickerId, frames);
    else if (auto* emote = std::get_if<EmoteIconRef>(&art.Visual))
        EmoteArt::SetEmoteIcon(Picture(), emote->EmoteId);
    else if (auto* hand = std::get_if<HandPreviewRef>(&art.Visual))
        HandPreviewView::SetHandPreview(Picture(), hand->HandId);
    else if (auto skeleton = SkeletonOf(art.Visual))
        DrawSkeleton(*skeleton, frames);
    else if (Sprite sprite = SpriteOf(art.Visual))
        DrawPicture(sprite, art.ImageUrl);
}

void ItemArtView::DrawPicture(const Sprite& sprite, const std::string& coming) {
    Image& picture = Picture();
    picture.sprite = sprite;
    // The sprite set above is a placeholder that remains until the remote picture has arrived.
    if (!coming.empty()) assets::RemoteImage::ReplaceWhenLoaded(picture, coming);
}

Image& ItemArtView::Picture() {
    spineIcon->Hide();
    // A picture still loading for the previous item would otherwise replace the new one when it
    // arrives late.
    assets::RemoteImage::CancelRemoteImage(*spriteIcon->icon);
    spriteIcon->SetImage({});
    spriteIcon->HideLoading();
    spriteIcon->Show();
    return *spriteIcon->icon;
}

AnimationVornView& ItemArtView::Skeleton() {
    spriteIcon->Hide();
    spineIcon->Show();
    return *spineIcon;
}

void ItemArtView::DrawSticker(const std::string& stickerId, Frames frames) {
    // Such a sticker has no animation, so `frames` doesn't matter for it.
    if (StickerView::KindOf(stickerId) == assets::StickerKind::Picture) {
        StickerView::SetSticker(Picture(), stickerId);
        return;
    }
    Skeleton().ShowSticker(stickerId, frames);
    if (frames == Frames::All) spineIcon->Play();
}

void ItemArtView::DrawSkeleton(const SpineAsset& skeleton, Frames frames) {
    // The same test as in WhyBroken, made before Setup, so data that can't be built ends in the
    // broken icon.
    if (AnimationVornView::WhyCannotBuildSkeleton(skeleton.SkeletonDataAsset.get())) {
        ShowBroken();
        return;
    }
    Skeleton().Setup(skeleton);
    if (frames == Frames::All)
        spineIcon->Play();
    else
        spineIcon->ApplyAnimationFirstFrame();
}

}  // namespace inventory

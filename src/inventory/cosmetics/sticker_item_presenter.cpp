/*
 * Shows one sticker as an item of a picker, either as a skeleton animation or as a picture. Create
 * chooses the template by the sticker's kind, and both Setup overloads of the base class end in
 * SetupTinted, which stores the asset, colours the artwork, activates the node and leaves the rest
 * to the subclass's Draw. A tap reads the stored asset: the id of an owned sticker goes to the
 * callback, while one that isn't owned leads to the toast of that kind of item.
 */
#include "inventory/cosmetics/sticker_item_presenter.h"

#include "engine/kernel/template.h"
#include "inventory/cosmetics/cosmetic_spine.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using assets::BaseAsset;

namespace inventory {

const TypeOf<StickerItemPresenter> StickerItemPresenter::type{"Game.StickerItemPresenter",
                                                              {Operation("OnClick", &StickerItemPresenter::OnClick)}};
const TypeOf<StickerSpineItemPresenter> StickerSpineItemPresenter::type{
    "Game.StickerSpineItemPresenter",
    {Base<StickerItemPresenter>(), Field("skeletonUI", &StickerSpineItemPresenter::skeletonUI)}};
const TypeOf<StickerSpriteItemPresenter> StickerSpriteItemPresenter::type{
    "Game.StickerSpriteItemPresenter",
    {Base<StickerItemPresenter>(), Field("image", &StickerSpriteItemPresenter::image)}};

BaseAsset OnlineStickerAsset(std::string stickerId, int order, bool isOwned) {
    return {.AssetId = std::move(stickerId),
            .Kind = assets::AssetKind::Sticker,
            .Sticker = {.Order = order, .IsOwned = isOwned}};
}

StickerItemPresenter& StickerItemPresenter::Create(Node& parent, const BaseAsset& sticker) {
    // A sticker that tests true is judged by its own skeleton data; for one that tests false,
    // StickerView is asked by id.
    const bool isPicture =
        sticker ? !sticker.SkeletonDataAsset : StickerView::KindOf(sticker.AssetId) == assets::StickerKind::Picture;
    if (isPicture) return Templates::Build<StickerSpriteItemPresenter>(parent);
    return Templates::Build<StickerSpineItemPresenter>(parent);
}

void StickerItemPresenter::Setup(const BaseAsset& sticker, Callback<void(std::string)> onClick) {
    // Ownership is read from the asset as it is now. A sticker bought later keeps its grey and its
    // way to the shop until Setup is called again.
    SetupTinted(sticker, sticker.Sticker.IsOwned ? kWhite : NotOwnedTint);
    onClick_ = std::move(onClick);
}

void StickerItemPresenter::Setup(const BaseAsset& sticker) { SetupTinted(sticker, kWhite); }

void StickerItemPresenter::SetupTinted(const BaseAsset& sticker, Color tint) {
    asset_ = sticker;
    Artwork().color = tint;  // first, since the slot hands it on to art of the other kind
    GetNode().SetActive(true);
    Draw(sticker);
}

void StickerItemPresenter::OnClick() {
    // An item filled only through the picture item's own overloads, by sprite or by id, has no
    // asset, so a tap on it does nothing.
    if (!asset_) return;
    if (asset_->Sticker.IsOwned)
        onClick_(asset_->AssetId);
    else
        PointToShop();
}

// The animated item

void StickerSpineItemPresenter::Draw(const BaseAsset& sticker) {
    // Dropped until the new skeleton is applied, so that ShowSticker can't ask it for the previous
    // sticker's animation.
    animation_.clear();
    Rect& artwork = skeletonUI->GetNode().rect;
    artwork.scale = {1, 1};
    artwork.position = {};
    // Only an applied skeleton has an animation to remember and poses to measure. Without bounds,
    // the artwork keeps the scale and position set above.
    auto onApplied = [this](const assets::CosmeticVisual&) {
        animation_ = skeletonUI->Playing();
        if (auto poses = CosmeticSpine::AnimationBounds(*skeletonUI))
            CosmeticSpine::FitInRect(skeletonUI->GetNode(), GetNode(), *poses);
    };
    StickerView::SetSticker(*skeletonUI, sticker.AssetId, {.onApplied = {this, onApplied}});
}

// OnEnable comes here too, possibly before a skeleton was applied; the name is then empty and
// nothing is played.
void StickerSpineItemPresenter::ShowSticker() {
    if (!animation_.empty()) skeletonUI->Play(animation_);
}

void StickerSpineItemPresenter::PointToShop() {
    constexpr float kToastSeconds = 1;
    ui::Toast(ui::ToastKey::StickerBuyFromShop, {}, kToastSeconds);
}

// The picture item

void StickerSpriteItemPresenter::Draw(const BaseAsset& sticker) {
    if (sticker.Sprite)
        Setup(sticker.Sprite);
    else
        Setup(sticker.AssetId);
}

void StickerSpriteItemPresenter::Setup(const Sprite& sprite) {
    // Ends a load by id that may still be running for this image, or its picture could replace the
    // sprite later.
    StickerView::CancelSticker(*image);
    image->sprite = sprite;
    GetNode().SetActive(true);
}

void StickerSpriteItemPresenter::Setup(const std::string& stickerId) {
    StickerView::SetSticker(*image, stickerId);
    GetNode().SetActive(true);
}

void StickerSpriteItemPresenter::SetFullSize() {
    GetNode().rect.Stretch();
    StickerItemPresenter::SetFullSize();
}

void StickerSpriteItemPresenter::PointToShop() {
    constexpr float kToastSeconds = 1.5;
    ui::Toast(ui::ToastKey::StickerGetFromShop, {}, kToastSeconds);
}

}  // namespace inventory

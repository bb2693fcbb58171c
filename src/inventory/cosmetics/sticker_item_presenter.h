#pragma once
#include "assets/kinds/base_asset.h"
#include "engine/motion/skeleton_graphic.h"
#include "engine/view/graphics.h"

namespace inventory {

/// A sticker of the catalogue for a picker; its art is loaded by the item that shows it.
assets::BaseAsset OnlineStickerAsset(std::string stickerId, int order, bool isOwned);

/// One item of a sticker picker. A sticker that the player doesn't own is grey, and a tap on it points to the shop.
class StickerItemPresenter : public engine::Component {
public:
    static const engine::TypeOf<StickerItemPresenter> type;
    static constexpr engine::Color NotOwnedTint{0.275, 0.275, 0.275, 1};
    static constexpr double FullSizeScale = 0.75;

    /// Builds the item that suits the sticker: the picture one, or else the animated one.
    static StickerItemPresenter& Create(engine::Node& parent, const assets::BaseAsset& sticker);

    /// For a picker: `onClick` gets the id of an owned sticker.
    void Setup(const assets::BaseAsset& sticker, engine::Callback<void(std::string)> onClick);
    /// Only shows it, in full colour.
    void Setup(const assets::BaseAsset& sticker);
    virtual void SetFullSize() { GetNode().rect.scale = {FullSizeScale, FullSizeScale}; }
    /// Starts the animation again.
    virtual void ShowSticker() {}
    void OnClick();

protected:
    virtual engine::Graphic& Artwork() = 0;
    virtual void Draw(const assets::BaseAsset& sticker) = 0;
    virtual void PointToShop() = 0;

private:
    void SetupTinted(const assets::BaseAsset& sticker, engine::Color tint);

    std::optional<assets::BaseAsset> asset_;
    engine::Callback<void(std::string)> onClick_;
};

class StickerSpineItemPresenter final : public StickerItemPresenter {
public:
    static const engine::TypeOf<StickerSpineItemPresenter> type;
    void ShowSticker() override;
    void OnEnable() override { ShowSticker(); }

    engine::Ref<engine::SkeletonGraphic> skeletonUI;

private:
    engine::Graphic& Artwork() override { return *skeletonUI; }
    void Draw(const assets::BaseAsset& sticker) override;
    void PointToShop() override;

    std::string animation_;
};

class StickerSpriteItemPresenter final : public StickerItemPresenter {
public:
    static const engine::TypeOf<StickerSpriteItemPresenter> type;
    using StickerItemPresenter::Setup;
    void Setup(const engine::Sprite& sprite);
    void Setup(const std::string& stickerId);
    void SetFullSize() override;

    engine::Ref<engine::Image> image;

private:
    engine::Graphic& Artwork() override { return *image; }
    void Draw(const assets::BaseAsset& sticker) override;
    void PointToShop() override;
};

}  // namespace inventory

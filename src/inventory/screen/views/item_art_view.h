#pragma once
#include "inventory/cosmetics/animation_vorn_view.h"
#include "inventory/cosmetics/asset_providers.h"
#include "inventory/cosmetics/image_vorn_view.h"
#include "inventory/screen/model/items.h"

namespace inventory {

/// The picture of an item: a loaded asset, or a sticker that is drawn by its id.
struct ItemArt {
    EngineAsset Visual;
    std::string StickerId;
    std::string ImageUrl;  // of the picture that `Visual` stands for, as it couldn't be loaded

    /// Falls back to the default picture of the item's type.
    static engine::Task<ItemArt> Load(AssetProvider& assets, InventoryItem item);
    /// Why a sticker can't be drawn from this; nothing when it can.
    std::optional<std::string> WhyBroken() const;
};

inline constexpr int kTabIconAssetType = 15;

/// The build's art, then the server's pictures, then the inventory's own icons and default pictures.
engine::Own<AssetProvider> MakeInventoryAssetProvider();
/// Empty for a blank slug and after a failure.
engine::Task<engine::Sprite> TryLoadSprite(AssetProvider& assets, std::string slug);

/// Draws any ItemArt.
class ItemArtView final : public engine::Component {
public:
    static const engine::TypeOf<ItemArtView> type;
    using Frames = AnimationVornView::Frames;

    /// Empty art leaves the picture as it was.
    void Draw(const ItemArt& art, Frames frames = Frames::All);
    void ShowBroken() { Picture().sprite = brokenIcon; }
    /// Switches to the still picture and hands it out, empty.
    engine::Image& Picture();

    engine::Ref<ImageVornView> spriteIcon;
    engine::Ref<AnimationVornView> spineIcon;
    engine::Sprite brokenIcon;

private:
    void DrawPicture(const engine::Sprite& sprite, const std::string& coming);
    void DrawSticker(const std::string& stickerId, Frames frames);
    void DrawSkeleton(const SpineAsset& skeleton, Frames frames);
    AnimationVornView& Skeleton();
};

}  // namespace inventory

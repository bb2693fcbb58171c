#pragma once
#include <variant>

#include "assets/kinds/base_asset.h"
#include "engine/kernel/type.h"
#include "engine/view/graphics.h"
#include "inventory/assets/player_assets/inventory_container.h"
#include "inventory/wallet/inventory_wallet_container.h"

/// Draws what a player can be given. The view fills its parent:
///
///     rewards::PresentReward(inventory::Currency{.name = "coin", .amount = 500}, *slot);  // with the amount
///     rewards::PresentItem(avatar, *slot);
namespace rewards {

using PlayerResource = std::variant<inventory::Currency, inventory::player_assets::Asset>;

struct SpriteItemPresentationData {
    engine::Sprite sprite;
    std::string CurrencyName;
};
struct AvatarSpriteItemPresentationData {
    std::string avatarId;
};
struct RemoteSpriteItemPresentationData {
    std::string imageUrl;
};
/// A sticker by its id, or a skeleton that is at hand.
struct SpineItemPresentationData {
    std::string StickerId;
    std::shared_ptr<const engine::SkeletonData> skeletonDataAsset;
    std::string animationState;
};
using ItemPresentationData = std::variant<SpriteItemPresentationData, AvatarSpriteItemPresentationData,
                                          RemoteSpriteItemPresentationData, SpineItemPresentationData>;

struct ItemPresentationDataFactory {
    /// Nothing for a kind of asset that has no picture. Throws for a currency whose picture is not configured.
    static std::optional<ItemPresentationData> CreateData(const PlayerResource& resource);
};

class ItemPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ItemPresentation> type;
    void Present(const ItemPresentationData& data);

private:
    void Draw(const SpriteItemPresentationData& data);
    void Draw(const AvatarSpriteItemPresentationData& data);
    void Draw(const RemoteSpriteItemPresentationData& data);
    void Draw(const SpineItemPresentationData& data);
    void Fit();                          // an animated picture
    void OnResize() override { Fit(); }  // a group may give the room after the picture has come

    engine::Ref<engine::Image> itemImage;
    engine::Ref<engine::Graphic> skeletonUI;
};

struct RewardPresentationData {
    ItemPresentationData item;
    std::optional<int> amount;  // of a currency
};

struct RewardPresentationDataFactory {
    static std::optional<RewardPresentationData> CreateData(const PlayerResource& resource);
};

/// An item and, for a currency, its amount.
class RewardPresentation final : public engine::Component {
public:
    static const engine::TypeOf<RewardPresentation> type;
    void Present(const RewardPresentationData& data);

private:
    engine::Ref<ItemPresentation> item;
    engine::Ref<engine::Label> amount;
};

/// Both give null, and build nothing, for a resource that can't be drawn.
ItemPresentation* PresentItem(const PlayerResource& resource, engine::Node& parent);
RewardPresentation* PresentReward(const PlayerResource& resource, engine::Node& parent);

}  // namespace rewards

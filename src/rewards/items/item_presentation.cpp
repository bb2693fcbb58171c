/*
 * Turns a granted resource into a picture on the screen, in two steps. A factory first maps the
 * resource to one alternative of ItemPresentationData; a view built from its template then shows
 * either a still image or a skeleton and draws that alternative. RewardPresentation wraps an
 * ItemPresentation and adds the amount of a currency. The data is made before the view, so a
 * resource without a picture leaves the parent node untouched.
 */
#include "rewards/items/item_presentation.h"

#include "assets/avatars/avatar_image.h"
#include "assets/images/remote_image.h"
#include "assets/loaders/asset_manager_service.h"
#include "engine/kernel/template.h"
#include "engine/motion/skeleton_graphic.h"
#include "inventory/cosmetics/cosmetic_spine.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/wallet/currencies_image_config.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace rewards {
namespace {

// The order of the checks decides the source. An online sticker goes by its id, even if a local
// asset exists; next comes a local skeleton with its starting animation; then a skeleton sticker
// that has no local asset, again by id. What remains is drawn as the local asset's still sprite.
ItemPresentationData StickerData(const std::string& id) {
    if (inventory::StickerView::IsOnline(id)) return SpineItemPresentationData{.StickerId = id};
    const assets::BaseAsset local = assets::GetLoader("local").GetAssetOfType(assets::AssetKind::Sticker, id);
    if (local.SkeletonDataAsset)
        return SpineItemPresentationData{.skeletonDataAsset = local.SkeletonDataAsset,
                                         .animationState = local.StartingAnimation};
    if (!local && inventory::StickerView::IsSpine(id)) return SpineItemPresentationData{.StickerId = id};
    return SpriteItemPresentationData{.sprite = local.Sprite};
}

ItemPresentationData CurrencyData(const std::string& name) {
    const Sprite sprite = foundation::ServiceLocator::Find<inventory::CurrenciesImageConfig>().FindCurrencySprite(name);
    // A missing sprite is accepted when the name has a coupon emote, since the name travels with
    // the data and Draw hands both to SetCurrencyImage.
    if (!sprite && !inventory::EmoteArt::TryGetCouponEmote(name))
        throw std::runtime_error("no picture is configured for the currency '" + name + "'");
    return SpriteItemPresentationData{.sprite = sprite, .CurrencyName = name};
}

}  // namespace

std::optional<ItemPresentationData> ItemPresentationDataFactory::CreateData(const PlayerResource& resource) {
    using Kind = inventory::player_assets::AssetType;
    if (auto* currency = std::get_if<inventory::Currency>(&resource)) return CurrencyData(currency->name);
    // Can't throw here: PlayerResource has two alternatives, and the currency has returned above.
    const auto& asset = std::get<inventory::player_assets::Asset>(resource);
    if (asset.assetType == Kind::Avatar) return AvatarSpriteItemPresentationData{asset.imageId};
    if (asset.assetType == Kind::Sticker) return StickerData(asset.imageId);
    if (asset.assetType == Kind::TableItem || asset.assetType == Kind::Decorative)
        return RemoteSpriteItemPresentationData{asset.imageId};
    return std::nullopt;
}

const TypeOf<ItemPresentation> ItemPresentation::type{
    "Zolvane.SeasonPass.ItemPresentation",
    {Field("itemImage", &ItemPresentation::itemImage), Field("skeletonUI", &ItemPresentation::skeletonUI)}};

// Can be called again on the same view: exactly one of the two nodes is switched on each time.
// This has to happen before Draw, because Fit returns early while the skeleton's node is inactive.
void ItemPresentation::Present(const ItemPresentationData& data) {
    const bool isSkeleton = std::holds_alternative<SpineItemPresentationData>(data);
    itemImage->GetNode().SetActive(!isSkeleton);
    skeletonUI->GetNode().SetActive(isSkeleton);
    std::visit([this](const auto& kind) { Draw(kind); }, data);
}

void ItemPresentation::Draw(const SpriteItemPresentationData& data) {
    inventory::EmoteArt::SetCurrencyImage(*itemImage, data.CurrencyName, data.sprite);
}

void ItemPresentation::Draw(const AvatarSpriteItemPresentationData& data) {
    assets::AvatarImage::SetAvatarIcon(*itemImage, data.avatarId);
}

void ItemPresentation::Draw(const RemoteSpriteItemPresentationData& data) {
    // With an empty url the image keeps what it showed before.
    if (!data.imageUrl.empty()) assets::RemoteImage::SetRemoteImage(*itemImage, data.imageUrl);
}

void ItemPresentation::Draw(const SpineItemPresentationData& data) {
    // The field is declared as a plain Graphic, so the template must hold a SkeletonGraphic there;
    // the cast throws std::bad_cast otherwise.
    auto& skeleton = dynamic_cast<SkeletonGraphic&>(*skeletonUI);
    if (!data.StickerId.empty()) {
        // The sticker is fitted from the callback, once its visual has been applied, and not right
        // after the request.
        inventory::StickerView::SetSticker(skeleton, data.StickerId,
                                           {.onApplied = {this, [this](const assets::CosmeticVisual&) { Fit(); }}});
        return;
    }
    // Drops a sticker requested earlier for this view before the skeleton at hand is set, so that
    // the two don't compete for the same graphic.
    inventory::StickerView::CancelSticker(skeleton);
    skeleton.SetData(data.skeletonDataAsset, data.animationState);
    Fit();
}

// Also runs on every resize, so it must do nothing while a still image is shown or while the
// skeleton gives no bounds yet.
void ItemPresentation::Fit() {
    if (!skeletonUI->GetNode().Active()) return;
    if (auto poses = inventory::CosmeticSpine::AnimationBounds(dynamic_cast<SkeletonGraphic&>(*skeletonUI)))
        inventory::CosmeticSpine::FitInRect(skeletonUI->GetNode(), GetNode(), *poses);
}

// The amount is set only for a currency: 500 coins give the item and 500, an avatar gives the item
// and no amount.
std::optional<RewardPresentationData> RewardPresentationDataFactory::CreateData(const PlayerResource& resource) {
    auto item = ItemPresentationDataFactory::CreateData(resource);
    if (!item) return std::nullopt;
    auto* currency = std::get_if<inventory::Currency>(&resource);
    return RewardPresentationData{*item, currency ? std::optional(currency->amount) : std::nullopt};
}

const TypeOf<RewardPresentation> RewardPresentation::type{
    "Zolvane.SeasonPass.RewardPresentation",
    {Field("item", &RewardPresentation::item), Field("amount", &RewardPresentation::amount)}};

void RewardPresentation::Present(const RewardPresentationData& data) {
    // Tests whether an amount is present, not its value, so an amount of 0 is still written. The
    // text is cleared otherwise, which removes the amount of an earlier Present.
    amount->SetText(data.amount ? ui::NumberText(*data.amount) : "");
    item->Present(data.item);
}

namespace {

template <class View, class Data> View* BuildPresentation(const std::optional<Data>& data, Node& parent) {
    if (!data) return nullptr;
    View& view = Templates::Build<View>(parent);
    view.Present(*data);
    return &view;
}

}  // namespace

ItemPresentation* PresentItem(const PlayerResource& resource, Node& parent) {
    return BuildPresentation<ItemPresentation>(ItemPresentationDataFactory::CreateData(resource), parent);
}

RewardPresentation* PresentReward(const PlayerResource& resource, Node& parent) {
    return BuildPresentation<RewardPresentation>(RewardPresentationDataFactory::CreateData(resource), parent);
}

}  // namespace rewards

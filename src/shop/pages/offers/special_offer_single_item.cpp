#include "shop/pages/offers/special_offer_single_item.h"

#include "assets/avatars/avatar_image.h"
#include "assets/images/remote_image.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "shop/pages/older/older_shop_tools.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;

const engine::TypeOf<SpecialOfferRemoteImageItem> SpecialOfferRemoteImageItem::type{
    "Features.SpecialOffer.SpecialOfferRemoteImageItem", {Field("icon", &SpecialOfferRemoteImageItem::icon)}};
const engine::TypeOf<SpecialOfferSingleItem> SpecialOfferSingleItem::type{
    "Features.SpecialOffer.SpecialOfferSingleItem",
    {Field("blueBackArt", &SpecialOfferSingleItem::blueBackArt),
     Field("goldBackArt", &SpecialOfferSingleItem::goldBackArt), Field("coinArt", &SpecialOfferSingleItem::coinArt),
     Field("gemArt", &SpecialOfferSingleItem::gemArt), Field("background", &SpecialOfferSingleItem::background),
     Field("count", &SpecialOfferSingleItem::count), Field("itemsHolder", &SpecialOfferSingleItem::itemsHolder)}};

static std::string SpecialOfferCountText(const SpecialOfferSingleItemData& data) {
    const std::string number = ui::NumberText(data.count);
    switch (data.itemType) {
    case SpecialOfferItemType::Sticker: return older::OlderShopText("sticker_count", {number});
    case SpecialOfferItemType::Avatar: return older::OlderShopText("avatar_count", {number});
    case SpecialOfferItemType::Decorative: return older::OlderShopText("decorative_count", {number});
    case SpecialOfferItemType::TableItem: return older::OlderShopText("table_item_count", {number});
    case SpecialOfferItemType::Default: return "";
    default: return number;
    }
}

engine::Task<> SpecialOfferRemoteImageItem::Setup(std::string imageUrl) {
    if (imageUrl.empty()) co_return;
    const engine::Sprite sprite = co_await assets::RemoteImage::LoadOr(imageUrl, icon->sprite);
    icon->sprite = sprite;
}

void SpecialOfferSingleItem::Setup(const SpecialOfferSingleItemData& data) {
    using enum SpecialOfferItemType;
    background->sprite = data.itemType == Coin ? goldBackArt : blueBackArt;
    count->SetText(SpecialOfferCountText(data));
    if (data.itemType == Coin || data.itemType == Gem)
        AddPicture("SpecialOffer_Picture").sprite = data.itemType == Coin ? coinArt : gemArt;
    for (auto& id : data.nonCurrencyIds) {
        engine::Node* content = AddContent(data.itemType, id);
        if (content && data.loans.contains(id))
            engine::Templates::Build("SpecialOffer_Loan", *content)
                .FindBelow<engine::Label>()
                ->SetText(data.loans.at(id));
    }
    if (itemsHolder->Children().size() > 1) Cycle().Forget();
}

engine::Image& SpecialOfferSingleItem::AddPicture(const std::string& name) {
    return *engine::Templates::Build(name, *itemsHolder).FindBelow<engine::Image>();
}

/// Null for a sticker that the game doesn't have.
engine::Node* SpecialOfferSingleItem::AddContent(SpecialOfferItemType itemType, const std::string& id) {
    using enum SpecialOfferItemType;
    if (itemType == Sticker && !inventory::InventoryStickerContainer::GetSticker(id)) return nullptr;
    if (itemType == Sticker) inventory::StickerView::SetSticker(AddPicture("SpecialOffer_Picture"), id);
    if (itemType == Avatar) assets::AvatarImage::SetAvatarIcon(AddPicture("Avatar"), id);
    if (itemType == Decorative || itemType == TableItem)
        engine::Templates::Build<SpecialOfferRemoteImageItem>(*itemsHolder).Setup(id).Forget();
    return itemsHolder->Children().back().get();
}

engine::Task<> SpecialOfferSingleItem::Cycle() {
    constexpr double kDistance = 200, kSlideSeconds = 0.4, kShownSeconds = 5.2, kPauseSeconds = 0.4;
    const auto& contents = itemsHolder->Children();
    for (auto& content : contents)
        content->rect.position = {0, -kDistance};
    for (std::size_t turn = 0;; ++turn) {
        engine::Node& content = *contents[turn % contents.size()];
        content.rect.position = {0, -kDistance};
        engine::Tween::MoveY(content, 0, kSlideSeconds);
        co_await engine::Seconds(kSlideSeconds + kShownSeconds);
        engine::Tween::MoveY(content, kDistance, kSlideSeconds);
        co_await engine::Seconds(kSlideSeconds + kPauseSeconds);
    }
}

}  // namespace shop

#pragma once
#include "shop/package/views/attribute_views.h"
#include "shop/package/views/vorn_asset_provider.h"
#include "shop/pages/gifting/gifting_views.h"
#include "shop/pages/received_gifts/received_gifts.h"

namespace shop {

struct ReceivedGiftPresentationModel {
    shop::ReceivedGiftModel ReceivedGiftModel;
    int CurrentReceivedGiftsOrder = 0;  // from 0
    int TotalReceivedGiftsCount = 0;
};

/// One gift at a time: who sent it, what it holds, and the buttons that claim it or all.
class Popup_RecivedGifts final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_RecivedGifts> type;

    engine::Ref<engine::Button> claimSingleButton, claimAllButton;
    engine::Ref<engine::Label> titleText, descriptionText, counterText, claimSingleText, claimAllText;
    engine::Ref<PlayerInfoVornView> playerInfo;
    engine::Ref<ShopPackageItemsSectionVornViewAttribute> itemsSection;
};

/// Fills the popup with one gift.
class ReceivedGiftPresenter final : public engine::Object {
public:
    void Present(const ReceivedGiftPresentationModel& model, Popup_RecivedGifts& view, const TextProvider& texts);

private:
    void PresentItem(const Item& item, const ViewPlacement& placement);

    engine::Own<AssetProvider> assets_ = engine::Make<VornAssetProvider>();
};

}  // namespace shop

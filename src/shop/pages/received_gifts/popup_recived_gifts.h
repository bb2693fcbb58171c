#pragma once
#include "shop/package/events/event_propagator.h"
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

// The popup's buttons
struct ClaimCurrentGiftEvent : Event {};
struct ClaimAllReceivedGiftsEvent : Event {};

/// What the popup holds: the card of the giver, the gift's goods, and the buttons.
class ReceivedGiftVornPopupView final : public engine::Component {
public:
    static const engine::TypeOf<ReceivedGiftVornPopupView> type;
    ViewPlacement GetItemsViewPlacement() const { return itemsSection->GetItemsSectionViewPlacement(); }
    void ResetItems() { itemsSection->ResetView(); }
    void ShowItems() { itemsSection->SetActivationState(true); }
    /// Once the layout has settled.
    void PlayShowingItemsAnimation();

    engine::Ref<engine::Button> claimSingleButton, claimAllButton;
    engine::Ref<engine::Label> titleText, descriptionText, counterText, claimSingleText, claimAllText;
    engine::Ref<PlayerInfoVornView> playerInfo;

private:
    engine::Ref<ShopPackageItemsSectionVornViewAttribute> itemsSection;
};

/// One gift at a time: who sent it, what it holds, and the buttons that claim it or all.
class Popup_RecivedGifts final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_RecivedGifts> type;
    ReceivedGiftVornPopupView& GetReceivedGiftPopupView() const { return *receivedGiftPopupView; }

private:
    engine::Ref<ReceivedGiftVornPopupView> receivedGiftPopupView;
};

/// Fills the popup with one gift. Its buttons raise the events above on the given bus.
class ReceivedGiftPresenter final : public engine::Object {
public:
    explicit ReceivedGiftPresenter(EventPropagator& eventPropagator) : eventPropagator_(&eventPropagator) {}
    void Present(const ReceivedGiftPresentationModel& model, ReceivedGiftVornPopupView& view,
                 const TextProvider& texts);

private:
    void PresentItem(const Item& item, const ViewPlacement& placement);
    engine::Ref<EventPropagator> eventPropagator_;
    engine::Own<AssetProvider> assets_ = engine::Make<VornAssetProvider>();
};

}  // namespace shop

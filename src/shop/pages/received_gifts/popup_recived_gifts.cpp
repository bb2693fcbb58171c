#include "shop/pages/received_gifts/popup_recived_gifts.h"

#include "shop/package/items/item_view_manager.h"
#include "shop/package/presenters/card_presenter.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "ui/util/number_text.h"

namespace shop {

using engine::Field;

const engine::TypeOf<Popup_RecivedGifts> Popup_RecivedGifts::type{
    "Features.Shop.Popup_RecivedGifts",
    {engine::Base<ui::BasePopup>(), Field("receivedGiftPopupView", &Popup_RecivedGifts::receivedGiftPopupView)}};

const engine::TypeOf<ReceivedGiftVornPopupView> ReceivedGiftVornPopupView::type{
    "Features.Shop.ReceivedGiftVornPopupView",
    {Field("titleText", &ReceivedGiftVornPopupView::titleText),
     Field("descriptionText", &ReceivedGiftVornPopupView::descriptionText),
     Field("counterText", &ReceivedGiftVornPopupView::counterText),
     Field("claimSingleButton", &ReceivedGiftVornPopupView::claimSingleButton),
     Field("claimSingleText", &ReceivedGiftVornPopupView::claimSingleText),
     Field("claimAllButton", &ReceivedGiftVornPopupView::claimAllButton),
     Field("claimAllText", &ReceivedGiftVornPopupView::claimAllText),
     Field("playerInfo", &ReceivedGiftVornPopupView::playerInfo),
     Field("itemsSection", &ReceivedGiftVornPopupView::itemsSection)}};

void ReceivedGiftVornPopupView::PlayShowingItemsAnimation() {
    NestedLayoutRebuilder::RebuildDeepestFirst(GetNode());
    itemsSection->PlayShowingAnimation();
}

void ReceivedGiftPresenter::Present(const ReceivedGiftPresentationModel& model, ReceivedGiftVornPopupView& view,
                                    const TextProvider& texts) {
    view.titleText->SetText(texts.GetText("received_gift_popup_title"));
    view.descriptionText->SetText(texts.GetText("received_gift_popup_description"));
    view.claimAllText->SetText(texts.GetText("received_gift_popup_receive_all_gifted_package_button_title"));
    view.claimSingleText->SetText(texts.GetText("received_gift_popup_receive_single_gifted_package_button_title"));
    view.claimSingleButton->SetClick(this, [this] { eventPropagator_->Propagate(ClaimCurrentGiftEvent()); });
    view.claimAllButton->SetClick(this, [this] { eventPropagator_->Propagate(ClaimAllReceivedGiftsEvent()); });
    view.counterText->SetText(ui::NumberText(model.CurrentReceivedGiftsOrder + 1) + "/" +
                              ui::NumberText(model.TotalReceivedGiftsCount));
    PlayerInfoViewManager::DisplayPlayerInfo(model.ReceivedGiftModel.PlayerInfoModel, *view.playerInfo);

    view.ResetItems();
    for (auto& entry : ItemsOf(*model.ReceivedGiftModel.ShopPackageModel))
        engine::Guarded("received gift", [&] { PresentItem(*entry.Item, view.GetItemsViewPlacement()); });
    view.ShowItems();
    view.PlayShowingItemsAnimation();
}

void ReceivedGiftPresenter::PresentItem(const Item& item, const ViewPlacement& placement) {
    auto* forced = item.GetAttribute<ItemPresentationTypeAttribute>();
    const PresentationType presentation = forced ? forced->PresentationType : PresentationType::ImagePresentation;
    auto& frame =
        ItemFrameVornViewFactory().CreateView(FrameViewType::ReceivedGiftFrameViewType, placement, item, presentation);
    LoanItemViewManager(*assets_).PresentLoanItem({VisualConfigsAttribute(), item}, frame);

    auto* currency = item.As<Currency>();
    const bool isCounted = currency && currency->Amount != 0 && !item.Is<NormalCurrency<RealCurrency>>();
    if (isCounted) frame.SetAmountText(ui::NumberText(currency->Amount));
    frame.SetAmountContentActivation(isCounted);
    ItemViewManager(*assets_).Display(item, {frame.RetrieveContentViewPlacement(), presentation});
}

}  // namespace shop

/*
 * Fills a card's items section with views of the package's items. Present hides the section, has
 * the subclass draw the items in turn into the section's placement, hands each view on for a
 * loan's banner and shows the section at the end. The subclasses choose between still and animated
 * views, and some add a frame whose pictures are set once they have loaded.
 */
#include "shop/package/items/package_item_presenters.h"

namespace shop {

using enum PresentationType;

static PresentationType ResolvePresentationType(const Item& item, PresentationType usual) {
    auto* forced = item.GetAttribute<ItemPresentationTypeAttribute>();
    return forced ? forced->PresentationType : usual;
}

engine::Task<> ItemsSectionPresenter::Present(PackagePtr model, ShopPackageVornView& view) {
    auto* section = view.RetrieveAttributeView<ShopPackageItemsSectionVornViewAttribute>();
    if (!section) co_return;
    section->SetActivationState(false);

    // Without configs no banner is laid, not even over a lent item.
    auto* configs = model->GetAttribute<VisualConfigsAttribute>();
    for (const ShopPackageItem& entry : ItemsOf(*model)) {
        if (!entry.Item) continue;
        LoanableView& drawn = Draw(*entry.Item, section->GetItemsSectionViewPlacement());
        if (configs) loanItemViewManager_.PresentLoanItem({*configs, *entry.Item}, drawn);
    }
    section->SetActivationState(!ItemsOf(*model).empty());
}

LoanableView& ItemWithoutFramePresenter::Draw(const Item& item, const ViewPlacement& placement) {
    return itemViewManager_.Display(item, {placement, ResolvePresentationType(item, ImagePresentation)});
}

// Asks for the animation directly, so an item's ItemPresentationTypeAttribute has no say here.
LoanableView& DailyPurchasePreviewItemPresenter::Draw(const Item& item, const ViewPlacement& placement) {
    constexpr double kCouponScale = 0.5;
    ItemView& view = itemViewManager_.Display(item, {placement, AnimationPresentation});
    if (item.Is<NormalCurrency<CouponCurrency>>()) view.SetScale(kCouponScale);
    return view;
}

LoanableView& PackageItemWithFramePresenter::Draw(const Item& item, const ViewPlacement& placement) {
    const bool isPreview = frameType_ == FrameViewType::PreviewFrameViewType;
    // Avatars move in every frame, stickers only in the preview; an attribute on the item can
    // still overrule this.
    const bool moves = item.Is<NormalAsset<Avatar>>() || (isPreview && item.Is<NormalAsset<Sticker>>());
    const PresentationType presentation =
        ResolvePresentationType(item, moves ? AnimationPresentation : ImagePresentation);

    // The frame has to come first, because the item is built inside its content node.
    ShopItemFrameVornView& frame = itemFrameViewFactory_.CreateView(frameType_, placement, item, presentation);
    if (auto* picture = item.GetAttribute<ItemFrameVisualURLAttribute>())
        SetWhenLoaded(Load<ItemFrameAssetContainer>(picture->URL), frame, &ShopItemFrameVornView::SetFrameAsset);
    TryApplyAmount(item, frame);
    itemViewManager_.Display(item, {frame.RetrieveContentViewPlacement(), presentation});
    // The frame, not the item within, carries the loan's banner.
    return frame;
}

void PackageItemWithFramePresenter::TryApplyAmount(const Item& item, ShopItemFrameVornView& frame) {
    auto* currency = item.As<Currency>();
    // Money, an amount of 0 and items that aren't currencies show no amount; 500 coins or 3
    // coupons do.
    const bool isCounted = currency && !item.Is<NormalCurrency<RealCurrency>>() && currency->Amount != 0;
    frame.SetAmountContentActivation(isCounted);
    if (!isCounted) return;

    frame.SetAmountText(card_->AmountText(*currency));
    if (auto* background = item.GetAttribute<ItemFrameAmountBackgroundConfig>())
        SetWhenLoaded(Load<ItemFrameAmountBackgroundAssetContainer>(background->ImageUrl), frame,
                      &ShopItemFrameVornView::SetAmountBackgroundAsset);
    // The colour goes to the text's outline, not its fill.
    if (auto* color = item.GetAttribute<ItemFrameAmountFontColorAttribute>())
        frame.SetAmountFontColor(color->FontColor);
}

}  // namespace shop

#pragma once
#include "shop/package/items/item_view_manager.h"
#include "shop/package/presenters/card_presenter.h"

/// The presenters that fill a card's items section. They differ in frames, and in what they animate.
namespace shop {

class ItemsSectionPresenter : public CardPresenter {
public:
    explicit ItemsSectionPresenter(CardContext& card)
        : CardPresenter(card), itemViewManager_(*card.assetProvider), loanItemViewManager_(*card.assetProvider) {}
    /// An item that can't be shown fails the task and leaves the section hidden.
    engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) override;

protected:
    /// Gives the view that a loan's banner goes on.
    virtual LoanableView& Draw(const Item& item, const ViewPlacement& placement) = 0;

    ItemViewManager itemViewManager_;

private:
    LoanItemViewManager loanItemViewManager_;
};

class ItemWithoutFramePresenter final : public ItemsSectionPresenter {
public:
    using ItemsSectionPresenter::ItemsSectionPresenter;

private:
    LoanableView& Draw(const Item& item, const ViewPlacement& placement) override;
};

class DailyPurchasePreviewItemPresenter final : public ItemsSectionPresenter {
public:
    using ItemsSectionPresenter::ItemsSectionPresenter;

private:
    LoanableView& Draw(const Item& item, const ViewPlacement& placement) override;
};

class PackageItemWithFramePresenter : public ItemsSectionPresenter {
public:
    explicit PackageItemWithFramePresenter(CardContext& card,
                                           FrameViewType frameType = FrameViewType::PackageFrameViewType)
        : ItemsSectionPresenter(card), frameType_(frameType) {}
    bool DecidesLayout() const override { return true; }

private:
    LoanableView& Draw(const Item& item, const ViewPlacement& placement) override;
    void TryApplyAmount(const Item& item, ShopItemFrameVornView& frame);

    ItemFrameVornViewFactory itemFrameViewFactory_;
    FrameViewType frameType_;
};

class PreviewItemWithFramePresenter final : public PackageItemWithFramePresenter {
public:
    explicit PreviewItemWithFramePresenter(CardContext& card)
        : PackageItemWithFramePresenter(card, FrameViewType::PreviewFrameViewType) {}
};

}  // namespace shop

#pragma once
#include "shop/package/items/item_views.h"
#include "shop/package/model/visual_configs.h"

namespace shop {

class AssetProvider;

/// Where and how one item is drawn.
struct ItemVisualConfig {
    shop::ViewPlacement ViewPlacement;
    shop::PresentationType PresentationType = PresentationType::ImagePresentation;
};

/// Draws an item of any kind, from its address if it has one and else by its slug:
///
///     ItemViewManager(assetProvider).Display(item, {ViewPlacement{&cell}});
class ItemViewManager {
public:
    explicit ItemViewManager(AssetProvider& assetProvider, ItemVornViewFactory itemViewFactory = {});
    /// Builds a new view, which may still be loading and ends with its parent. Throws for an item that can't be shown.
    ItemView& Display(const Item& item, const ItemVisualConfig& config) const;

private:
    engine::Ref<AssetProvider> assetProvider_;
    ItemVornViewFactory itemViewFactory_;
};

struct LoanItemTimerTextFormatter {
    static constexpr const char* Prefix = "برای";
    /// "برای ۳ روز و ۵ ساعت"
    static std::string Format(foundation::TimeSpan duration);
};

/// An item and the looks of its package.
struct LoanItemModel {
    const shop::VisualConfigsAttribute& VisualConfigsAttribute;
    const shop::Item& Item;
};

/// Lays a banner over lent items.
class LoanItemViewManager {
public:
    explicit LoanItemViewManager(AssetProvider& assetProvider);
    /// Nothing for an item that isn't lent. The text shows at once, the configs' pictures when they have come.
    void PresentLoanItem(const LoanItemModel& model, LoanableView& view) const;

private:
    engine::Ref<AssetProvider> assetProvider_;
};

}  // namespace shop

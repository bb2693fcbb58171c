/*
 * Picks the presenter for a kind of items and gives it that kind's page of the panel, with the
 * repository and assets that the tabs share.
 */
#include "inventory/screen/tabs/page_presenters.h"

#include "inventory/screen/tabs/coupon_presenter.h"
#include "inventory/screen/tabs/decorative_presenter.h"
#include "inventory/screen/tabs/sticker_presenter.h"
#include "inventory/screen/tabs/table_item_presenter.h"

using namespace engine;

namespace inventory {

Own<PagePresenter> PagePresenter::For(ItemKind kind, InventoryPanelVornView& panel, PlayerRepository& repository,
                                      AssetProvider& assets) {
    if (kind == ItemKind::Coupon) return Make<CouponPresenter>(*panel.couponPage, repository, assets);
    if (kind == ItemKind::Sticker) return Make<StickerPresenter>(*panel.stickerPage, repository, assets);
    if (kind == ItemKind::Decorative) return Make<DecorativePresenter>(*panel.decorativePage, repository, assets);
    // Whatever kind the lines above don't take lands here, so a new kind needs its own line before
    // this one.
    return Make<TableItemPresenter>(*panel.tableItemPage, repository, assets);
}

}  // namespace inventory

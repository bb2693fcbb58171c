/*
 * Gives each coupon its quantity in time for the first render, which waits for Activate, and sends
 * the server only the pinned places, numbered from 1 by slug.
 */
#include "inventory/screen/tabs/coupon_presenter.h"

using namespace engine;

namespace inventory {

Task<> CouponPresenter::Initialize() {
    co_await OrderedPresenter::Initialize();
    for (auto& [item, data] : entries_)
        data.Quantity = item.Quantity;
}

Task<> CouponPresenter::SaveOrder() {
    PriorityMap priorities;
    for (int place = 0; auto& entry : entries_ | std::views::take(config_.PinItemLimit))
        priorities[entry.item.Slug] = ++place;
    co_await repository_->SortSectionItems<Coupon>(priorities);
}

}  // namespace inventory

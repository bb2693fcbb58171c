#pragma once
#include "inventory/screen/tabs/ordered_presenter.h"

namespace inventory {

/// Only the pinned coupons have a place; the server has one coupon for each slug.
class CouponPresenter final : public OrderedPresenter<Coupon> {
public:
    using OrderedPresenter::OrderedPresenter;

    engine::Task<> Initialize() override;

private:
    engine::Task<> SaveOrder() override;
};

}  // namespace inventory

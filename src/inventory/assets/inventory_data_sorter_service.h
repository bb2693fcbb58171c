#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"
#include "inventory/assets/sorting_repositories.h"

namespace inventory {

struct Coupon;
struct Sticker;

/// The order in which the player has arranged coupons and stickers. T is Coupon or Sticker.
class InventoryDataSorterService final : public engine::Object, public foundation::Service {
public:
    explicit InventoryDataSorterService(
        engine::Own<CouponSortingRepository> coupons = engine::Make<CouponSortingRepositoryImplementation>(),
        engine::Own<StickerSortingRepository> stickers = engine::Make<StickerSortingRepositoryImplementation>())
        : couponRepository_(std::move(coupons)), stickerRepository_(std::move(stickers)) {}

    /// Asks the server until it has told both orders.
    engine::Task<> InitializeAsync();
    /// Asks the server again if it hasn't told the order of the coupons yet. False when it still hasn't.
    engine::Task<bool> KnowsCouponOrder();
    /// Empty until the server has told the order. Coupons that were never arranged have a default order.
    template <class T> PriorityMap LoadSortedData() const;
    /// These throw when the server doesn't take the order; it then stays as it was.
    template <class T> engine::Task<> SortSectionItems(PriorityMap bySlug);
    template <class T> engine::Task<> SortSectionItems(PriorityByWalletItemId byId);

private:
    struct Order {
        std::optional<PriorityMap> coupons, stickers;  // unknown until the server has told them
        bool isCouponSaveOpen = false;                 // the server may have another order than this
    };
    const PriorityMap& CouponOrder() const;
    engine::Task<> FetchCoupons();
    engine::Task<> FetchStickers();

    engine::Own<CouponSortingRepository> couponRepository_;
    engine::Own<StickerSortingRepository> stickerRepository_;
    foundation::PerAccount<Order> order_;
};

template <> PriorityMap InventoryDataSorterService::LoadSortedData<Coupon>() const;
template <> PriorityMap InventoryDataSorterService::LoadSortedData<Sticker>() const;
template <> engine::Task<> InventoryDataSorterService::SortSectionItems<Coupon>(PriorityMap bySlug);
template <> engine::Task<> InventoryDataSorterService::SortSectionItems<Sticker>(PriorityMap bySlug);
template <> engine::Task<> InventoryDataSorterService::SortSectionItems<Sticker>(PriorityByWalletItemId byId);

}  // namespace inventory

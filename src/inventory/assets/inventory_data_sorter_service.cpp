/*
 * Loads, hands out and saves the order in which the player has arranged coupons and stickers. For
 * each kind, an absent order means that none has been loaded yet, while an empty one means that
 * the loaded order holds nothing. InitializeAsync fetches both and retries until both are there.
 * SortSectionItems saves to the server first and changes the local order only after that has
 * succeeded.
 */
#include "inventory/assets/inventory_data_sorter_service.h"

#include "engine/kernel/strings.h"
#include "foundation/util/retry_pause.h"

using engine::Task;

namespace inventory {
namespace {

// Stands in while the player's coupon order is unknown or empty. Stickers have no such default.
const PriorityMap kDefaultCouponPriorities{{"tomato", 1}, {"egg", 2},   {"axe", 3},  {"soda", 4},
                                           {"boxing", 5}, {"heart", 6}, {"bomb", 7}, {"slipper", 8}};

Task<> RequireSaved(Task<bool> save) {
    // The exception skips the rest of the calling SortSectionItems, so a refused order never
    // replaces the known one.
    if (!co_await save) throw std::runtime_error("the server didn't take the new order");
}

}  // namespace

Task<> InventoryDataSorterService::InitializeAsync() {
    constexpr double kLongestPause = 60;
    co_await engine::WhenAll({FetchCoupons(), FetchStickers()});
    // Asks again only for what is still absent, so an order that has arrived isn't fetched a
    // second time.
    for (foundation::RetryPause pause(kLongestPause); !order_->coupons || !order_->stickers;) {
        co_await pause.Next();
        if (!order_->coupons) co_await FetchCoupons();
        if (!order_->stickers) co_await FetchStickers();
    }
}

Task<bool> InventoryDataSorterService::KnowsCouponOrder() {
    // Makes one attempt of its own, without waiting for the retries of InitializeAsync.
    if (!order_->coupons) co_await FetchCoupons();
    co_return order_->coupons.has_value();
}

// After a failure the last known order stays: an empty one would be saved over the player's own with the next change.
// So does one that the player has changed since the question.
Task<> InventoryDataSorterService::FetchCoupons() {
    const auto known = order_->coupons;
    const auto fetched = co_await couponRepository_->GetCouponPrioritiesAsync();
    if (fetched && order_->coupons == known) order_->coupons = fetched;
}

Task<> InventoryDataSorterService::FetchStickers() {
    const auto known = order_->stickers;
    const auto fetched = co_await stickerRepository_->GetStickerPrioritiesAsync();
    if (fetched && order_->stickers == known) order_->stickers = fetched;
}

const PriorityMap& InventoryDataSorterService::CouponOrder() const {
    const bool isArranged = order_->coupons && !order_->coupons->empty();
    return isArranged ? *order_->coupons : kDefaultCouponPriorities;
}

template <> PriorityMap InventoryDataSorterService::LoadSortedData<Coupon>() const {
    // An order that hasn't been loaded gives an empty map, not the defaults that CouponOrder would
    // return.
    return order_->coupons ? CouponOrder() : PriorityMap();
}

template <> PriorityMap InventoryDataSorterService::LoadSortedData<Sticker>() const {
    return order_->stickers.value_or(PriorityMap());
}

template <> Task<> InventoryDataSorterService::SortSectionItems<Coupon>(PriorityMap bySlug) {
    PriorityMap incoming;
    // Slugs are compared in lower case, so "Egg" and "egg" together are a duplicate and throw
    // before anything is sent.
    for (auto& [slug, priority] : bySlug)
        if (!incoming.emplace(engine::Lower(slug), priority).second)
            throw std::invalid_argument("the coupon '" + slug + "' is in the order twice");
    // An unchanged order isn't sent, and that includes the defaults for a player who has arranged
    // nothing. After a failed save the flag stays set, since the exception skips its reset, so the
    // same order is sent again even if it equals the known one.
    if (incoming == CouponOrder() && !order_->isCouponSaveOpen) co_return;
    order_->isCouponSaveOpen = true;
    co_await RequireSaved(couponRepository_->SaveCouponPrioritiesAsync(incoming));
    order_->isCouponSaveOpen = false;
    order_->coupons = std::move(incoming);
}

template <> Task<> InventoryDataSorterService::SortSectionItems<Sticker>(PriorityMap bySlug) {
    co_await RequireSaved(stickerRepository_->SaveStickerPrioritiesAsync(bySlug));
    order_->stickers = std::move(bySlug);
}

template <> Task<> InventoryDataSorterService::SortSectionItems<Sticker>(PriorityByWalletItemId byId) {
    co_await RequireSaved(stickerRepository_->SaveStickerPrioritiesAsync(std::move(byId)));
    // Until the answer is there, LoadSortedData still gives the previous sticker order.
    FetchStickers().Forget();  // only the server knows which picture each wallet item has
}

}  // namespace inventory

#pragma once
#include "engine/kernel/task.h"

// Where the player's order of coupons and stickers is kept. A fetch that fails gives an empty map, and a save false.
namespace inventory {

/// A lower priority comes first.
using PriorityMap = std::map<std::string, int>;
using PriorityByWalletItemId = std::map<int, int>;

struct CouponSortingRepository : engine::Object {
    /// Nothing when the server couldn't be asked.
    virtual engine::Task<std::optional<PriorityMap>> GetCouponPrioritiesAsync() = 0;
    virtual engine::Task<bool> SaveCouponPrioritiesAsync(PriorityMap bySlug) = 0;
};

struct StickerSortingRepository : engine::Object {
    /// By the id of the sticker's picture.
    virtual engine::Task<std::optional<PriorityMap>> GetStickerPrioritiesAsync() = 0;
    virtual engine::Task<bool> SaveStickerPrioritiesAsync(PriorityMap bySlug) = 0;
    virtual engine::Task<bool> SaveStickerPrioritiesAsync(PriorityByWalletItemId byId) = 0;
};

struct CouponSortingRepositoryImplementation final : CouponSortingRepository {
    engine::Task<std::optional<PriorityMap>> GetCouponPrioritiesAsync() override;
    engine::Task<bool> SaveCouponPrioritiesAsync(PriorityMap bySlug) override;
};

struct StickerSortingRepositoryImplementation final : StickerSortingRepository {
    engine::Task<std::optional<PriorityMap>> GetStickerPrioritiesAsync() override;
    engine::Task<bool> SaveStickerPrioritiesAsync(PriorityMap bySlug) override;
    engine::Task<bool> SaveStickerPrioritiesAsync(PriorityByWalletItemId byId) override;
};

// For an inventory without a server.

struct MockedCouponSortingRepository final : CouponSortingRepository {
    engine::Task<std::optional<PriorityMap>> GetCouponPrioritiesAsync() override;
    engine::Task<bool> SaveCouponPrioritiesAsync(PriorityMap) override { co_return true; }
};

struct MockedStickerSortingRepository final : StickerSortingRepository {
    engine::Task<std::optional<PriorityMap>> GetStickerPrioritiesAsync() override;
    engine::Task<bool> SaveStickerPrioritiesAsync(PriorityMap) override { co_return true; }
    engine::Task<bool> SaveStickerPrioritiesAsync(PriorityByWalletItemId) override { co_return true; }
};

}  // namespace inventory

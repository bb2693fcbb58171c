#pragma once
#include <optional>
#include <string>

#include "engine/kernel/task.h"
#include "shop/package/model/items.h"
#include "shop/package/model/purchase_results.h"
#include "shop/package/model/shop_mode.h"
#include "shop/package/model/shop_package_model.h"

/// All that a card's presenters need of the rest of the game. What implements a port is an engine object too, so that
/// its users can hold an `engine::Ref` to it. Every call is made on the main thread.
namespace shop {

namespace payment {
struct PurchaseService;
}

/// Buys a package of the shop through the payment service.
struct PurchaseHandler {
    virtual ~PurchaseHandler() = default;
    virtual engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) = 0;
    virtual void SetPurchaseService(payment::PurchaseService& purchaseService) = 0;
};

/// What is shown while a purchase runs.
struct LoadingPresenter {
    virtual ~LoadingPresenter() = default;
    virtual void ShowLoading() = 0;
    virtual void StopLoading() = 0;
};

/// What the server sells at this moment.
struct Shelf {
    virtual ~Shelf() = default;
    /// The package as it is sold now, or null when it isn't any more. Nothing when the server doesn't answer.
    virtual engine::Task<std::optional<PackagePtr>> Find(PackagePtr shown) = 0;
};

struct Wallet {
    virtual ~Wallet() = default;
    /// Whether the player owns the item already.
    virtual bool IsItemInWallet(const ShopPackageItem& item) const = 0;
};

struct CanWatchVideoDto {
    bool CanWatchVideo = false;
    int AdsCount = 0;                    // the videos that the player may still watch
    foundation::DateTime NextAdsTime{};  // in UTC; meaningful when no video can be watched now
};

struct WatchAdAvailablityChecker {
    virtual ~WatchAdAvailablityChecker() = default;
    /// Empty when the server gave no usable response.
    virtual engine::Task<std::optional<CanWatchVideoDto>> GetCanWatchVideoAvailablity() = 0;
};

struct TextProvider {
    virtual ~TextProvider() = default;
    virtual std::string GetText(const std::string& identifier) const = 0;
};

struct TextProviderFactory {
    virtual ~TextProviderFactory() = default;
    virtual engine::Own<TextProvider> CreateTextProvider() = 0;
};

struct TimeProvider {
    virtual ~TimeProvider() = default;
    virtual foundation::DateTime GetCurrenctTime() const = 0;
};

struct Logger {
    virtual ~Logger() = default;
    virtual void Log(const std::string& message) = 0;
    virtual void LogError(const std::string& message) = 0;
};

struct ShopModeChecker {
    virtual ~ShopModeChecker() = default;
    virtual bool IsInGiftMode() const = 0;
};

struct GiftingPurchaseConfirmer {
    virtual ~GiftingPurchaseConfirmer() = default;
    /// Asks the player to confirm a gift to the chosen recipient. True means go on.
    virtual engine::Task<bool> ConfirmGiftingPurchase() = 0;
};

struct PurchasePreviewPopupOpener {
    virtual ~PurchasePreviewPopupOpener() = default;
    /// Opens the package's preview, in which the purchase itself is made, and completes with its outcome.
    virtual engine::Task<PurchaseResultPtr> OpenPurchasePreviewPopup(PackagePtr model) = 0;
};

}  // namespace shop

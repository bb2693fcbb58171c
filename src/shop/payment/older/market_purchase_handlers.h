#pragma once
#include "foundation/application/application_meta_data_container.h"
#include "foundation/services/event_manager.h"
#include "shop/payment/older/shop_center.h"
#include "shop/payment/service/package_kinds.h"

namespace shop::payment::older {

struct MarketPurchaseWasSuccessfulEvent : foundation::GameEvent {
    MarketPurchaseWasSuccessfulEvent(std::string purchaseToken, std::string sku, std::string orderID)
        : orderID(std::move(orderID)), purchaseToken(std::move(purchaseToken)), sku(std::move(sku)) {}
    std::string orderID, purchaseToken, sku;
};
struct MarketPurchaseWasFailedEvent : foundation::GameEvent {
    explicit MarketPurchaseWasFailedEvent(bool isCancelled) : isCancelled(isCancelled) {}
    bool isCancelled;  // by the player; otherwise the money may be gone
};
struct MarketConsumeWasSuccessfulEvent : foundation::GameEvent {
    MarketConsumeWasSuccessfulEvent(std::string purchaseToken, std::string sku)
        : purchaseToken(std::move(purchaseToken)), sku(std::move(sku)) {}
    std::string purchaseToken, sku;
};
struct MarketConsumeWasFailedEvent : foundation::GameEvent {};

struct ShopItemModel__ForInternalPurhcaseHandler final : ShopPackage {
    explicit ShopItemModel__ForInternalPurhcaseHandler(std::string sku, std::int64_t toman = 0, int id = -1,
                                                       Shelf shelf = Shelf::Normal)
        : sku(std::move(sku)), cost(toman), ids(id), shelf(shelf) {}
    std::int64_t GetCost() const { return cost * 10; }  // in rials
    void Apply() override {}                            // the server gives the goods

    std::string sku;
    std::int64_t cost;
    int ids;
    Shelf shelf;
    std::string returnKey;  // of a pay page
};
using MarketItem = ShopItemModel__ForInternalPurhcaseHandler;

struct PurchaseHandlerConfig {
    std::string purchaseKey;
};

/// Buys through one market. Every result is one of the events above; the shop centre's callbacks are never called.
class MarketPurchaseHandler : public PurchaseHandler {
public:
    void Purchase(ShopPackagePtr package, OnSuccess, OnFailure) final;
    virtual void ConsumeLastPurchase() = 0;

protected:
    virtual void StartPurchase() = 0;
    MarketItem lastPurchase_{""};
};

struct PurchaseHandlerFactory {
    /// Throws for a market that this road can't sell through.
    static engine::Own<MarketPurchaseHandler> GetPurchaseHandler(foundation::MarketType marketType,
                                                                 const PurchaseHandlerConfig& config);
};

/// Opens a pay page in the browser. The DeepLinkManager raises the player's return, if it has this purchase's key.
class WebPagePurchaseHandler : public MarketPurchaseHandler {
public:
    void ConsumeLastPurchase() override;
};
class ZarinPalPurchaseHandler final : public WebPagePurchaseHandler {
    void StartPurchase() override;
};
class FallbackMarketPurchaseHandler final : public WebPagePurchaseHandler {
    void StartPurchase() override;
};

}  // namespace shop::payment::older

#pragma once
#include "shop/payment/contract/purchase_results.h"
#include "shop/payment/older/market_purchase_handlers.h"
#include "shop/payment/requests/purchase_requests.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment::older {

/// Takes one purchase after another through the market, the server's verification and the consume. It hears the market
/// by events, and of all flows only the oldest that lives hears them: drop the old one before making the next.
///
///     flow_ = nullptr;
///     flow_ = engine::Make<ShopPurchaseFlowHandler>(skus, prices, marketType, ids);
///     flow_->Purchase(DefaultPurchaseVerifierRequest(), sku, price, {this, &Page::Thank}, {this, &Page::Regret}, id);
class ShopPurchaseFlowHandler final : public engine::Object, public foundation::EventListener {
public:
    /// One entry of each list for each package; prices are in toman. Throws for a market that can't sell.
    ShopPurchaseFlowHandler(const std::vector<std::string>& skus, const std::vector<int>& prices,
                            foundation::MarketType marketType, const std::vector<int>& ids);
    ~ShopPurchaseFlowHandler() override { LetGo(); }

    /// At most one of the callbacks is called, once; none when the player never comes back from a pay page.
    void Purchase(PurchaseVerifierRequest verifier, const std::string& packageSku, int price,
                  engine::Callback<void(std::string)> onPurchaseSuccess, engine::Callback<void()> onPurchaseFail,
                  int id);
    /// How the last purchase failed, for TellOfFailure. Null when only the market knows.
    const PurchaseResultPtr& LastFailure() const { return lastFailure_; }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;
    void RemoveMarketCallbacks() { Market().RemoveListenerCallbacks(); }

private:
    void OverrideFallbackMarket();
    engine::Own<MarketPurchaseHandler> GetHandlerWithFallback(const PurchaseHandlerConfig& config);
    MarketPurchaseHandler& Market() const;
    void Begin(PurchaseRecord::Note note);
    /// The purchase may go on without this flow; then its record tells how it ended.
    void LetGo();
    void Close(SaleOutcome outcome);
    engine::Task<> BuyInStore(std::shared_ptr<MarketItem> product);
    template <class Handler> void OnWebReturn(const std::string& logLine);
    engine::Task<> VerifyPurchaseWithMiddleware(std::string purchaseToken, std::string packageSku, std::string orderID);
    void SendAnalyticEvents(const VerifyPurchaseResponseData& response, const std::string& sku);
    void Succeed(const std::string& sku);
    /// The goods are there, but the store still holds the purchase, or its answer got lost.
    void SucceedUnconsumed();
    void Fail();
    void FailBecause(const std::string& reason);  // of PurchaseResultFactory::CreateResultWithoutAnswer
    /// The money may be gone although an answer was lost.
    engine::Task<> FindOut(std::string sku);

    engine::Own<BasicShopCenter> shopCenterAndPurchaseHandler_ = engine::Make<BasicShopCenter>();
    engine::Callback<void(std::string)> onPurchaseSuccess_;
    engine::Callback<void()> onPurchaseFail_;
    foundation::MarketType marketType_;
    std::optional<PurchaseVerifierRequest> purchaseVerifierRequest_;
    std::string lastSku_;
    engine::Ref<PurchaseRecord> record_;  // while a purchase runs
    PurchaseResultPtr lastFailure_;
};

}  // namespace shop::payment::older

/*
 * Fills the bodies of the requests that prove a store payment to the server, and takes the new
 * wallet totals from the reply. A purchase for oneself and a gift start from the same four fields;
 * the first may add an order id, the second adds the recipient.
 */
#include "shop/payment/requests/purchase_requests.h"

#include "rewards/ads/ad_manager.h"

namespace shop::payment {
namespace {

engine::Json ProofOfPayment(std::string marketName, std::string sku, std::string token, std::string gamePackageName) {
    return {{"market_name", std::move(marketName)},
            {"shop_package_sku", std::move(sku)},
            {"transaction_id", std::move(token)},
            {"game_package_name", std::move(gamePackageName)}};
}

}  // namespace

void VerifyPurchaseResponseData::AfterRead(const engine::Json& from) {
    cointCount = rewards::AmountInWallet(from["updated_wallet"], "coin");
    gemCount = rewards::AmountInWallet(from["updated_wallet"], "gem");
}

void PurchaseVerifierRequest::SetRequestData(std::string marketName, std::string sku, std::string purchaseToken,
                                             std::string gamePackageName, std::string orderID) {
    Body() = ProofOfPayment(marketName, sku, purchaseToken, gamePackageName);
    // Set after the assignment above, which replaces the whole body. An empty id leaves the key
    // out instead of sending "".
    if (!orderID.empty()) Body().Set("order_id", orderID);
}

void GiftingPurchaseVerifierRequest::SetRequestData(std::string marketName, std::string sku, std::string purchaseToken,
                                                    std::string gamePackageName, std::string zolvaneId) {
    Body() = ProofOfPayment(marketName, sku, purchaseToken, gamePackageName);
    Body().Set("zolvane_id", zolvaneId);
}

}  // namespace shop::payment

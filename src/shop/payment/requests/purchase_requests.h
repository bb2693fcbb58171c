/*
 * Defines the POST requests that verify store payments and those that buy without cash. The
 * derived types only pass a path, and for own purchases a shelf, up to their base; they add no
 * state, so a copy as the base loses nothing. The sender fills the body through the base's setters
 * first. The verifier chooses among the six verifying types by shelf and by whether the purchase
 * is a gift.
 */
#pragma once
#include "net/http/main_server_request.h"
#include "shop/payment/service/package_kinds.h"

/// The requests that close a purchase on the server. Each is filled, sent once, and may be copied as its base class.
namespace shop::payment {

// Proof of a payment

inline constexpr const char* kShouldConsume = "you_should_consume";         // delivered, but still open in the store
// Like the code above, it comes in a reply that tests false, so SendVerification has to compare it
// before it judges the refusal.
inline constexpr const char* kConsumedBefore = "you_have_consumed_before";  // delivered and closed

struct VerifyPurchaseResponseData {
    int cointCount = 0, gemCount = 0;  // the new totals
    bool isPackageFirstPurchase = false, isCoinFirstPurchase = false, isGemFirstPurchase = false;
    // Only the flags are listed by key. The totals lie inside "updated_wallet" and are filled by
    // AfterRead.
    FIELDS(kLenient, (isPackageFirstPurchase, "first_purchase"), (isCoinFirstPurchase, "coin_first_purchase"),
           (isGemFirstPurchase, "gem_first_purchase"))
    void AfterRead(const engine::Json& from);
};

struct PurchaseVerifierRequest : net::Request<VerifyPurchaseResponseData> {
    PurchaseVerifierRequest(std::string path, Shelf shelf) : Request(POST, std::move(path)), shelf(shelf) {}
    // Keep the count and order of these strings equal to those of the gift request:
    // SendVerification calls either one through the same line, and its last argument is the order
    // id here but the recipient there.
    void SetRequestData(std::string marketName, std::string sku, std::string purchaseToken, std::string gamePackageName,
                        std::string orderID);
    Shelf shelf;  // where it verifies what was sold
};
// The concrete requests need a constructor without arguments, because SendVerification creates
// them from the type alone.
struct DefaultPurchaseVerifierRequest : PurchaseVerifierRequest {
    DefaultPurchaseVerifierRequest() : PurchaseVerifierRequest("/api/player/verify/payment/", Shelf::Normal) {}
};
struct AdvancedLimitedOfferPurchaseVerifierVerifierRequest : PurchaseVerifierRequest {
    AdvancedLimitedOfferPurchaseVerifierVerifierRequest()
        : PurchaseVerifierRequest("/api/player/verify/advanced-offer-payment/", Shelf::LimitedOffer) {}
};
struct StarterPackPurchaseVerifierRequest : PurchaseVerifierRequest {
    StarterPackPurchaseVerifierRequest()
        : PurchaseVerifierRequest("/api/player/verify/starter-pack-payment/", Shelf::StarterOffer) {}
};

// The reply has no typed data, so a gift yields neither wallet totals nor first-purchase flags.
struct GiftingPurchaseVerifierRequest : net::Request<> {
    explicit GiftingPurchaseVerifierRequest(std::string path) : Request(POST, std::move(path)) {}
    // Writes the recipient even when it is empty, unlike the optional order id of an own purchase.
    void SetRequestData(std::string marketName, std::string sku, std::string purchaseToken, std::string gamePackageName,
                        std::string zolvaneId);
};
struct DefaultGiftingPurchaseVerifierRequest : GiftingPurchaseVerifierRequest {
    DefaultGiftingPurchaseVerifierRequest()
        : GiftingPurchaseVerifierRequest("/api/player/gift-purchase/verify/payment/") {}
};
struct AdvancedLimitedOfferGiftingPurchaseVerifierVerifierRequest : GiftingPurchaseVerifierRequest {
    AdvancedLimitedOfferGiftingPurchaseVerifierVerifierRequest()
        : GiftingPurchaseVerifierRequest("/api/player/gift-purchase/verify/advanced-offer-payment/") {}
};
struct StarterPackPurchaseGiftingVerifierRequest : GiftingPurchaseVerifierRequest {
    StarterPackPurchaseGiftingVerifierRequest()
        : GiftingPurchaseVerifierRequest("/api/player/gift-purchase/verify/starter-pack-payment/") {}
};

// Purchases for coins or gems, or for nothing

struct PurchaseWithoutCashRequest : net::Request<> {
    explicit PurchaseWithoutCashRequest(std::string path) : Request(POST, std::move(path)) {}
    // Adds one key to the body, so this and the recipient's setter may be called in either order.
    void SetPackageID(int id) { Body().Set("shop_package", id); }
    /// For the two gifting requests.
    void SetGiftedPlayerZolvaneId(std::string id) { Body().Set("zolvane_id", std::move(id)); }
};
// The path says "with_out" where the limited offer's says "without". Each is sent literally, so
// the spelling can't be evened out on the client alone.
struct ShopPackagePurchaseWithoutCashRequest : PurchaseWithoutCashRequest {
    ShopPackagePurchaseWithoutCashRequest() : PurchaseWithoutCashRequest("/api/player/purchase_with_out_cash/") {}
};
struct AdvancedLimitedOfferPurchaseWithoutCashRequest : PurchaseWithoutCashRequest {
    AdvancedLimitedOfferPurchaseWithoutCashRequest()
        : PurchaseWithoutCashRequest("/api/player/advanced_offer_purchase_without_cash/") {}
};
// Needs the recipient as well as the package id; the constructor sets neither.
struct ShopPackageGiftingPurchaseWithoutCashRequest : PurchaseWithoutCashRequest {
    ShopPackageGiftingPurchaseWithoutCashRequest()
        : PurchaseWithoutCashRequest("/api/player/gift-purchase/purchase_with_out_cash/") {}
};
struct AdvancedLimitedOfferGiftingPurchaseWithoutCashRequest : PurchaseWithoutCashRequest {
    AdvancedLimitedOfferGiftingPurchaseWithoutCashRequest()
        : PurchaseWithoutCashRequest("/api/player/gift-purchase/advanced_offer_purchase_without_cash/") {}
};

}  // namespace shop::payment

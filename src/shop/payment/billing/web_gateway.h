#pragma once
#include "shop/payment/billing/payment_model.h"

/// The web gateway as a payment method. The player pays in the browser and comes back by a link; the servers give the
/// goods, so nothing is verified here.
namespace shop::payment::billing {

/// The game builds the link of the pay page itself.
struct ZarinPalPaymentForBoardgameBuilder : PaymentConfigurationBuilder {
    explicit ZarinPalPaymentForBoardgameBuilder(const std::string& uuid);
};
/// The same in the name of the fallback market.
struct FallbackMarketPaymentForBoardgameBuilder : PaymentConfigurationBuilder {
    explicit FallbackMarketPaymentForBoardgameBuilder(const std::string& uuid);
};
/// The main server makes the link.
struct ZarinPalSandBoxPaymentForBoardgameBuilder : PaymentConfigurationBuilder {
    explicit ZarinPalSandBoxPaymentForBoardgameBuilder(const std::string& uuid);
};
/// The library's own form, whose purchases are consumed at the gateway.
struct ZarinPalPaymentBuilder : PaymentConfigurationBuilder {
    explicit ZarinPalPaymentBuilder(const std::string& uuid);
};

/// The player's return from a pay page.
struct PayPageReturn {
    std::string purchaseId;
    bool isPaid = false;
};
/// Nothing when the link is none of the gateway's.
std::optional<PayPageReturn> ReadPayPageReturn(std::string link);

/// So many characters of this alphabet, from a secure source.
std::string RandomKey(std::size_t length, std::string_view alphabet);

}  // namespace shop::payment::billing

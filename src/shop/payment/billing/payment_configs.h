#pragma once
#include "foundation/application/application_meta_data_container.h"
#include "foundation/services/state_service.h"

namespace shop::payment::billing {

struct PaymentConfig {
    std::string initKey, verificationBaseUrl;
    FIELDS(initKey, verificationBaseUrl)
};

struct MyketPaymentConfig {
    std::string initKey, storeToken, verificationBaseUrlV2;
    FIELDS(initKey, storeToken, verificationBaseUrlV2)
};

struct ZarinPalPaymentConfig {
    std::string hostName;  // of the return link; no other link of the game may have it
    std::string baseUrl, paymentSubPath = "zarinpal/pay", consumeSubPath = "zarinpal/consume";
    std::string description, downloadLink, market, icon, skuPrefix, sandboxScheme;
    FIELDS(hostName, baseUrl, paymentSubPath, consumeSubPath, description, downloadLink, market, icon, skuPrefix,
           sandboxScheme)
};

/// The build's payment settings, from configuration/payments.json. All methods share them.
struct PaymentConfigs final : foundation::StateService<PaymentConfigs> {
    PaymentConfigs();

    /// The market that takes the payments: the one that payThrough names, else the application's.
    foundation::MarketType Market() const;
    /// Ends in "/api/v2/".
    std::string GatewayBaseUrl() const;

    PaymentConfig CafeBazaar;
    MyketPaymentConfig Myket;
    ZarinPalPaymentConfig ZarinPal;
    int health = 0;                    // failed purchases until the next method takes over
    std::string payThrough;            // the name of a MarketType, or empty
    bool gatewayOnMainServer = false;  // the practice server plays the payment host too
    FIELDS(CafeBazaar, Myket, ZarinPal, health, payThrough, gatewayOnMainServer)
};

}  // namespace shop::payment::billing

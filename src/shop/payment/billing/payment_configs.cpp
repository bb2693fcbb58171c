/*
 * Loads the payment settings and derives from them which market takes the payments and which
 * address the gateway has.
 */
#include "shop/payment/billing/payment_configs.h"

#include "engine/kernel/enums.h"
#include "foundation/services/configuration_manager.h"
#include "net/address/domain_resolver_service.h"
#include "net/http/server_connection.h"

namespace shop::payment::billing {

using namespace foundation;

PaymentConfigs::PaymentConfigs() { FileConfigurer<PaymentConfigs>("payments").Configure(*this); }

MarketType PaymentConfigs::Market() const {
    const MarketType current = ServiceLocator::Find<ApplicationMetaDataContainer>().GetMarketType();
    // A Fallback build stays as it is, whatever payThrough says.
    if (current == MarketType::Fallback) return current;
    // An empty or unknown name gives no value, so the application's own market is used.
    return engine::EnumValue<MarketType>(payThrough).value_or(current);
}

std::string PaymentConfigs::GatewayBaseUrl() const {
    if (gatewayOnMainServer) return ServiceLocator::Find<net::ServerConnection>().GetBaseUrl() + "/api/v2/";
    return ServiceLocator::Find<net::DomainResolverService>().GetZarinPalPaymentBaseUrl();
}

}  // namespace shop::payment::billing

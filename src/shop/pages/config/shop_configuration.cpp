/*
 * Obtains the shop's configuration and turns it into texts. SendRequest takes the cached copy or
 * asks the main server, gives the result to ShopConfigurationProvider and then reports the
 * start-up key as ready. CreateTextProvider reads the same provider later, so a text provider made
 * before that moment has only the mocked texts.
 */
#include "shop/pages/config/shop_configuration.h"

#include "engine/kernel/strings.h"
#include "foundation/application/culture_provider.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/pages/requests/version_cache.h"

namespace shop {

using foundation::ServiceLocator;

namespace {

struct ShopCommonConfigurationGetterRequest : net::Request<ShopCommonConfigurationDto> {
    ShopCommonConfigurationGetterRequest() : Request(GET, "/api/shop/configuration/") {}
};

}  // namespace

engine::Task<foundation::LoadOutcome> ShopCommonConfigurationGetterRequester::SendRequest() {
    constexpr auto kCached = net::FeatureConfigType::ShopConfiguration;
    auto configuration = CurrentCopyOf<ShopCommonConfigurationDto>(kCached);
    if (!configuration) {
        auto response = co_await ShopCommonConfigurationGetterRequest().Send();
        // A failure leaves the provider, the cache and the start-up key as they were, so a later
        // call can try again.
        if (!response) co_return net::OutcomeOf(response);
        configuration = *response;
        CacheForVersion(kCached, *configuration);
    }

    // The provider is filled before the key is marked, because whoever waits for the key may read
    // the configuration at once.
    ServiceLocator::Find<ShopConfigurationProvider>().Initialize(*configuration);
    ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady(kShopCommonConfigurationKey);
    co_return true;
}

std::string TextProviderImplementation::GetText(const std::string& identifier) const {
    if (!texts_.IsMap()) return "";
    // Keys are compared one by one, as a direct lookup would miss a different case. If two keys
    // differ only in case, the first one wins.
    for (auto& [key, text] : texts_.Members())
        if (engine::EqualsIgnoringCase(key, identifier)) return text.Or(std::string());
    return "";
}

engine::Own<TextProvider> TextProviderFactoryImplementation::CreateTextProvider() {
    auto* provider = ServiceLocator::TryFind<ShopConfigurationProvider>();
    auto* configuration = provider ? provider->GetShopConfiguration() : nullptr;
    if (!configuration) {
        foundation::LogWarning("Couldn't Initialize Shop Text Provider \n Error: \n there is no configuration");
        return engine::Make<MockedTextProvider>();
    }
    const auto& languages = configuration->Config.Languages;
    auto language = languages.find("fa");
    // Tried only when there is no "fa". The first two letters name the language, so "en-US" looks
    // for "en".
    if (language == languages.end()) language = languages.find(foundation::CultureProvider::GetLanguage().substr(0, 2));
    if (language == languages.end()) return engine::Make<MockedTextProvider>();
    return engine::Make<TextProviderImplementation>(language->second.Texts);
}

}  // namespace shop

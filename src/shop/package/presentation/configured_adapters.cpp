/*
 * Connects two of the shop's ports to their sources: the video check passes on the data of a
 * request's result, and the text factory chooses between the configured texts and the built-in
 * ones.
 */
#include "foundation/application/culture_provider.h"
#include "foundation/util/log.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/requests/shop_requesters.h"

namespace shop {

engine::Task<std::optional<CanWatchVideoDto>> WatchAdsAvailabilityCheckerImplementation::GetCanWatchVideoAvailablity() {
    const auto result = co_await WatchVideoAvailablityGetterRequesterImplementation::SendRequest();
    co_return result.data;
}

engine::Own<TextProvider> TextProviderFactoryImplementation::CreateTextProvider() {
    auto* provider = foundation::ServiceLocator::TryFind<ShopConfigurationProvider>();
    auto* configuration = provider ? provider->GetShopConfiguration() : nullptr;
    if (!configuration) {
        foundation::LogWarning("Couldn't Initialize Shop Text Provider \n Error: \n there is no configuration");
        return engine::Make<MockedTextProvider>();
    }
    const auto& languages = configuration->Config.Languages;
    auto language = languages.find("fa");
    // Persian wins whenever it is configured, whatever the game's language is. Only without it is
    // the language cut to its first two characters, so that "en-US" would look for "en".
    if (language == languages.end()) language = languages.find(foundation::CultureProvider::GetLanguage().substr(0, 2));
    if (language == languages.end()) return engine::Make<MockedTextProvider>();
    return engine::Make<TextProviderImplementation>(language->second.Texts);
}

}  // namespace shop

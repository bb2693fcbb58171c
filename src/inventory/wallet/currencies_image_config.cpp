/*
 * Loads the list of currency pictures once, at construction, and looks a picture up by a part of
 * the currency's name.
 */
#include "inventory/wallet/currencies_image_config.h"

#include "engine/kernel/strings.h"
#include "foundation/services/configuration_manager.h"

namespace inventory {

CurrenciesImageConfig::CurrenciesImageConfig()
    : CurrencyImages(engine::FromJson<std::vector<CurrencyImage>>(
          foundation::ConfigurationFile("CurrenciesImageConfig")["CurrencyImages"])) {}

engine::Sprite CurrenciesImageConfig::FindCurrencySprite(const std::string& currencyName) const {
    const std::string wanted = engine::Lower(currencyName);
    // The order of the entries decides: with "coin" listed before "coin_coupon", the name
    // "coin_coupon" gets the picture of "coin".
    for (auto& image : CurrencyImages)
        if (wanted.find(engine::Lower(image.Name)) != std::string::npos) return engine::Sprite::Named(image.Sprite);
    return {};
}

}  // namespace inventory

/*
 * Selects the locale that ResolveLocaleCode names as soon as the service is made; if Texts does
 * not list that code, it logs an error and selects none.
 */
#include "settings/locale/restriction_service_implementation.h"
#include "engine/device/texts.h"

namespace settings {

using engine::Texts;

RestrictionServiceImplementation::RestrictionServiceImplementation(std::optional<RestrictionConfig> config)
    : config_(std::move(config)) {
    const std::string code = ResolveLocaleCode(config_);
    if (std::ranges::count(Texts::Locales(), code))
        Texts::SetLocale(code);
    else
        engine::errorLog("[LocaleManager] There is no locale with the code '" + code + "'.");
}

}  // namespace settings

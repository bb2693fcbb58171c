/*
 * Finds the player's language from the device's time zone, by a list of zone words for each
 * language, and keeps it in a data field.
 */
#include "foundation/application/culture_provider.h"

#include <algorithm>

#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"

namespace foundation {
namespace {

/// A language, and the words of time zones in which it is spoken; they lie in configuration/cultures.json.
struct CultureBase {
    std::string langCode639_1;
    std::vector<std::string> timeZoneName;
    FIELDS(langCode639_1, timeZoneName)
};

std::string LanguageOf(std::string zone) {  // "Asia/Tehran"
    // "Asia/Tehran" becomes "tehran", so the list must hold lower-case words; a name without a
    // slash is used whole, as npos + 1 is 0.
    zone = engine::Lower(zone.substr(zone.rfind('/') + 1));
    for (auto& culture : engine::FromJson<std::vector<CultureBase>>(ConfigurationFile("cultures")))
        if (std::find(culture.timeZoneName.begin(), culture.timeZoneName.end(), zone) != culture.timeZoneName.end())
            return culture.langCode639_1;
    return CultureProvider::kSupport;
}

}  // namespace

std::string CultureProvider::GetLanguage(bool returnSupport) {
    if (returnSupport) return kSupport;
    // The fallback is stored as well, so the zone is not looked at again while the field is
    // filled.
    if (Data<LanguageCode>().empty()) SetData<LanguageCode>(LanguageOf(engine::Device::Get().TimeZone()));
    return Data<LanguageCode>();
}

TimeSpan CultureProvider::GetTimeZoneDifferentiation() {
    return std::chrono::minutes(engine::Device::Get().UtcOffsetMinutes());
}

}  // namespace foundation

#include "foundation/application/culture_provider.h"

#include <algorithm>

#include "engine/device/device.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"

namespace foundation {
namespace {

/// A language, and the words of time zones in which it is spoken; they lie in configuration/cultures.json.
struct CultureBase {
    std::string langCode639_1;
    std::vector<std::string> timeZoneName;
    template <class V> void Fields(V& v) { v("langCode639_1", langCode639_1), v("timeZoneName", timeZoneName); }
};

std::string LanguageOf(std::string zone) {  // "Asia/Tehran"
    zone = zone.substr(zone.rfind('/') + 1);
    std::transform(zone.begin(), zone.end(), zone.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    for (auto& culture : engine::FromJson<std::vector<CultureBase>>(ConfigurationFile("cultures")))
        if (std::find(culture.timeZoneName.begin(), culture.timeZoneName.end(), zone) != culture.timeZoneName.end())
            return culture.langCode639_1;
    return CultureProvider::kSupport;
}

}  // namespace

std::string CultureProvider::GetLanguage(bool returnSupport) {
    if (returnSupport) return kSupport;
    if (Data<LanguageCode>().empty()) SetData<LanguageCode>(LanguageOf(engine::Device::Get().TimeZone()));
    return Data<LanguageCode>();
}

TimeSpan CultureProvider::GetTimeZoneDifferentiation() {
    return std::chrono::minutes(engine::Device::Get().UtcOffsetMinutes());
}

}  // namespace foundation

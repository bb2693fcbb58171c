#pragma once
#include "foundation/util/date_time.h"

namespace foundation {

/// The player's language: chosen by the device's time zone at the first start, and kept.
struct CultureProvider {
    static constexpr const char* kSupport = "en";  // where there is nothing better
    static std::string GetLanguage(bool returnSupport = false);
    static std::string GenerateAcceptLanguageHeader() { return GetLanguage() + ", " + kSupport; }
    static TimeSpan GetTimeZoneDifferentiation();  // local time minus UTC, by the device's zone as it is now
};

}  // namespace foundation

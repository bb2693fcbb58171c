/*
 * Warns that a cosmetic shows fallback art, and remembers the last message under its key to keep
 * repeats quiet.
 */
#include "assets/kinds/cosmetic_fallback_log.h"

#include "assets/download/online_asset_entry.h"
#include "foundation/util/log.h"

namespace assets {

void CosmeticFallbackLog::Report(const std::string& key, const std::string& label, const std::string& reason,
                                 const std::string& url) {
    std::string message = "[CosmeticFallback] " + label + " is using fallback art. " + reason;
    if (!url.empty()) message += " URL: " + WithoutQuery(url);
    // exchange stores the new message and returns the old one, so reasons A, A, B, A log three
    // lines.
    if (std::exchange(lastFailure_[key], message) != message) foundation::LogWarning(message);
}

}  // namespace assets

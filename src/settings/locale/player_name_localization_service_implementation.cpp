/*
 * Replaces a player name by one from the locale's pool when the restriction is on and the name has
 * a character beyond the Latin range.
 */
#include "settings/locale/player_name_localization_service_implementation.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/settings/restriction_service.h"
#include "settings/locale/locale_services.h"

namespace settings {

using engine::Texts;
using foundation::ServiceLocator;

namespace {

constexpr char32_t k_MaxLatinScriptCodePoint = 0x24F;  // the end of Latin Extended-B

bool IsLatinScript(const std::string& text) {
    // Read moves the position past each character. An empty name counts as Latin.
    for (std::size_t at = 0; at < text.size();)
        if (engine::utf8::Read(text, at) > k_MaxLatinScriptCodePoint) return false;
    return true;
}

}  // namespace

std::string PlayerNameLocalizationServiceImplementation::GetDisplayName(const std::string& rawName) {
    // Looked up at each call, because Install registers this service before the
    // RestrictionService.
    auto* restriction = ServiceLocator::TryFind<foundation::RestrictionService>();
    if (!restriction || !restriction->IsRestricted() || !config_) return rawName;
    const auto* pool = config_->GetNamePool(Texts::Locale());
    if (!pool || pool->empty() || IsLatinScript(rawName)) return rawName;
    // A name keeps its substitute while the pool is unchanged, but two names can share one.
    return (*pool)[GetStableBucketIndex(rawName, pool->size())];
}

}  // namespace settings

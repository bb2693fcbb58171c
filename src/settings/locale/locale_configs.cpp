/*
 * Reads the locale configurations from JSON resources and looks up single locales in them. The
 * lists are returned as pointers into the configuration, so they are valid only while it lives
 * unchanged.
 */
#include "settings/locale/locale_configs.h"

#include <algorithm>

#include "engine/kernel/resources.h"

namespace settings {
namespace {

template <class Config> std::optional<Config> LoadFile(const std::string& name) {
    const std::string path = "configuration/localization/" + name + ".json";
    // An absent file ends here as nullopt and never reaches the parser.
    if (engine::Resources::Find(path).empty()) return std::nullopt;
    return engine::FromJson<Config>(engine::Json::Parse(engine::Resources::Text(path)));
}

}  // namespace

std::optional<RestrictionConfig> RestrictionConfig::Load() { return LoadFile<RestrictionConfig>("RestrictionConfig"); }

// The whole string must match: with "zh-CN" in the list, "zh" is not restricted.
bool RestrictionConfig::IsLocaleRestricted(const std::string& locale) const {
    return std::ranges::count(restrictedLocales, locale) > 0;
}

std::optional<PlayerNameLocalizationConfig> PlayerNameLocalizationConfig::Load() {
    return LoadFile<PlayerNameLocalizationConfig>("PlayerNameLocalizationConfig");
}

const std::vector<std::string>* PlayerNameLocalizationConfig::GetNamePool(const std::string& locale) const {
    // If a locale is listed twice, the first entry counts.
    const auto found = std::ranges::find(localeNamePools, locale, &LocaleNamePool::locale);
    return found == localeNamePools.end() ? nullptr : &found->names;
}

std::optional<AvatarRestrictionConfig> AvatarRestrictionConfig::Load() {
    return LoadFile<AvatarRestrictionConfig>("AvatarRestrictionConfig");
}

const std::vector<std::string>* AvatarRestrictionConfig::GetAllowedAvatarIds(const std::string& locale) const {
    const auto found = std::ranges::find(localeAllowedAvatars, locale, &LocaleAllowedAvatars::locale);
    // Null and an empty list differ: without an entry no avatar is restricted, while an empty list
    // restricts each non-empty id.
    return found == localeAllowedAvatars.end() ? nullptr : &found->allowedAvatarIds;
}

}  // namespace settings

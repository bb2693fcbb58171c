#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/kernel/record.h"

/// What each locale leaves out or replaces, from the files of configuration/localization. `Load` gives nothing when the
/// build has no such file.
namespace settings {

struct RestrictionConfig {
    std::vector<std::string> restrictedLocales;
    bool enableRestrictionInEditMode = false;
    FIELDS(restrictedLocales, enableRestrictionInEditMode)

    static std::optional<RestrictionConfig> Load();
    bool IsLocaleRestricted(const std::string& locale) const;
};

struct LocaleNamePool {
    std::string locale;
    std::vector<std::string> names;
    FIELDS(locale, names)
};

struct PlayerNameLocalizationConfig {
    std::vector<LocaleNamePool> localeNamePools;
    FIELDS(localeNamePools)

    static std::optional<PlayerNameLocalizationConfig> Load();
    /// Null for a locale that keeps all names.
    const std::vector<std::string>* GetNamePool(const std::string& locale) const;
};

struct LocaleAllowedAvatars {
    std::string locale;
    std::vector<std::string> allowedAvatarIds;
    FIELDS(locale, allowedAvatarIds)
};

struct AvatarRestrictionConfig {
    std::vector<LocaleAllowedAvatars> localeAllowedAvatars;
    FIELDS(localeAllowedAvatars)

    static std::optional<AvatarRestrictionConfig> Load();
    /// Null for a locale that allows all avatars.
    const std::vector<std::string>* GetAllowedAvatarIds(const std::string& locale) const;
};

}  // namespace settings

#pragma once
#include "foundation/services/service_installer.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/restriction_service.h"
#include "settings/locale/locale_configs.h"

namespace settings {

/// Which entry of a pool stands for a text: the same on every run and device.
std::size_t GetStableBucketIndex(const std::string& text, std::size_t poolSize);

/// This build is Persian and restricts nothing, whatever the configuration lists. Making it selects that locale.
class RestrictionServiceImplementation final : public engine::Object, public foundation::RestrictionService {
public:
    explicit RestrictionServiceImplementation(std::optional<RestrictionConfig> config);
    bool IsRestricted() override { return false; }
    static std::string ResolveLocaleCode(const std::optional<RestrictionConfig>&) { return "fa"; }

private:
    std::optional<RestrictionConfig> config_;
};

/// In a restricted build, shows a pseudonym from the locale's pool for each name that is not in Latin script.
class PlayerNameLocalizationServiceImplementation final : public engine::Object,
                                                          public foundation::PlayerNameLocalizationService {
public:
    explicit PlayerNameLocalizationServiceImplementation(std::optional<PlayerNameLocalizationConfig> config)
        : config_(std::move(config)) {}
    std::string GetDisplayName(const std::string& rawName) override;

private:
    std::optional<PlayerNameLocalizationConfig> config_;
};

/// Where the locale has a list of allowed avatars, shows one of those in place of any other.
class AvatarRestrictionServiceImplementation final : public engine::Object,
                                                     public foundation::AvatarRestrictionService {
public:
    explicit AvatarRestrictionServiceImplementation(std::optional<AvatarRestrictionConfig> config)
        : config_(std::move(config)) {}
    bool IsAvatarRestricted(const std::string& avatarId) override;
    std::string GetDisplayAvatarId(const std::string& avatarId) override;

private:
    const std::vector<std::string>* AllowedAvatarIds() const;
    std::optional<AvatarRestrictionConfig> config_;
};

// Each registers its service, also when the build lacks the configuration file.
struct RestrictionServiceInstaller final : foundation::AbstractSingleServiceInstaller {
    void Install() override;
};
struct PlayerNameLocalizationServiceInstaller final : foundation::AbstractSingleServiceInstaller {
    void Install() override;
};
struct AvatarRestrictionServiceInstaller final : foundation::AbstractSingleServiceInstaller {
    void Install() override;
};

}  // namespace settings

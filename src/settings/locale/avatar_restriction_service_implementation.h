#pragma once
#include "foundation/settings/restriction_service.h"
#include "settings/locale/locale_configs.h"

namespace settings {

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

}  // namespace settings

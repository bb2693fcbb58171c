#pragma once
#include "foundation/services/service_installer.h"

namespace settings {

/// Which entry of a pool stands for a text: the same on every run and device.
std::size_t GetStableBucketIndex(const std::string& text, std::size_t poolSize);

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

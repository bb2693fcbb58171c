#pragma once
#include "foundation/settings/player_name_localization.h"
#include "settings/locale/locale_configs.h"

namespace settings {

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

}  // namespace settings

#pragma once
#include "foundation/settings/restriction_service.h"
#include "settings/locale/locale_configs.h"

namespace settings {

/// This build is Persian and restricts nothing, whatever the configuration lists. Making it selects that locale.
class RestrictionServiceImplementation final : public engine::Object, public foundation::RestrictionService {
public:
    explicit RestrictionServiceImplementation(std::optional<RestrictionConfig> config);
    bool IsRestricted() override { return false; }
    static std::string ResolveLocaleCode(const std::optional<RestrictionConfig>&) { return "fa"; }

private:
    std::optional<RestrictionConfig> config_;
};

}  // namespace settings

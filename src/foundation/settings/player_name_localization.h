#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// Some languages show pseudonyms for names that their readers can't read. Without this service, all names stay as they
/// are.
struct PlayerNameLocalizationService : Service {
    virtual std::string GetDisplayName(const std::string& rawName) = 0;
};
inline std::string DisplayName(const std::string& rawName) {
    auto* service = ServiceLocator::TryFind<PlayerNameLocalizationService>();
    return service ? service->GetDisplayName(rawName) : rawName;
}

}  // namespace foundation

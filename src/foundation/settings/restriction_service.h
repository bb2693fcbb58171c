#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// Whether this build leaves some content out. Features ask it before they show theirs; without it nothing is left out.
struct RestrictionService : Service {
    virtual bool IsRestricted() = 0;
};

/// Some languages offer only a part of the avatars. Without this service, all are offered.
struct AvatarRestrictionService : Service {
    virtual bool IsAvatarRestricted(const std::string& avatarId) = 0;
    /// The avatar to show for that id: itself, or always the same one of those that are offered.
    virtual std::string GetDisplayAvatarId(const std::string& avatarId) = 0;
};
inline bool IsAvatarRestricted(const std::string& avatarId) {
    auto* service = ServiceLocator::TryFind<AvatarRestrictionService>();
    return service && service->IsAvatarRestricted(avatarId);
}
inline std::string GetDisplayAvatarId(const std::string& avatarId) {
    auto* service = ServiceLocator::TryFind<AvatarRestrictionService>();
    return service ? service->GetDisplayAvatarId(avatarId) : avatarId;
}

}  // namespace foundation

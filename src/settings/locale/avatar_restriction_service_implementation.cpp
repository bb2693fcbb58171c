/*
 * Checks an avatar id against the list of the current locale and replaces one that is not on it by
 * an entry chosen from its hash.
 */
#include "settings/locale/avatar_restriction_service_implementation.h"
#include "engine/device/texts.h"
#include "settings/locale/locale_services.h"

namespace settings {

using engine::Texts;

const std::vector<std::string>* AvatarRestrictionServiceImplementation::AllowedAvatarIds() const {
    return config_ ? config_->GetAllowedAvatarIds(Texts::Locale()) : nullptr;
}

bool AvatarRestrictionServiceImplementation::IsAvatarRestricted(const std::string& avatarId) {
    const auto* allowed = AllowedAvatarIds();
    return !avatarId.empty() && allowed && !std::ranges::count(*allowed, avatarId);
}

std::string AvatarRestrictionServiceImplementation::GetDisplayAvatarId(const std::string& avatarId) {
    if (!IsAvatarRestricted(avatarId)) return avatarId;
    // The pointer is not null here, since only a locale with a list can restrict an id.
    const auto& allowed = *AllowedAvatarIds();
    // An empty list restricts each non-empty id but offers no substitute, and its size would be a
    // division by zero in the hash.
    return allowed.empty() ? avatarId : allowed[GetStableBucketIndex(avatarId, allowed.size())];
}

}  // namespace settings

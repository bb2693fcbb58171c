#pragma once
#include "foundation/settings/restriction_service.h"

namespace shop {

/// Such a build shows no offers and no gifts.
inline bool IsRestrictedBuild() {
    auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
    return restriction && restriction->IsRestricted();
}

}  // namespace shop

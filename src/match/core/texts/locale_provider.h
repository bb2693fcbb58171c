#pragma once
#include "foundation/settings/restriction_service.h"

namespace match {

/// Whether this build goes without what only speakers of Persian can use: voices of the narrator, reactions.
struct LocaleProvider {
    static bool IsForeignLanguage() {
        auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
        return restriction && restriction->IsRestricted();
    }
};

}  // namespace match

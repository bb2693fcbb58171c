#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// Whether this build leaves some content out. Features ask it before they show theirs; without it nothing is left out.
struct RestrictionService : Service {
    virtual bool IsRestricted() = 0;
};

}  // namespace foundation

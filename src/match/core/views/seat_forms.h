#pragma once
#include "foundation/services/state_service.h"

namespace match {

/// Some views at the seats have a second form, in a template of its own. `useSecondForms` builds those for every view
/// that is made from then on.
struct SeatForms final : foundation::StateService<SeatForms> {
    bool useSecondForms = false;
    std::string TemplateFor(const std::string& view) const;
};

}  // namespace match

#pragma once
#include "engine/kernel/node.h"
#include "foundation/services/service_locator.h"

namespace account {

/// The supporters' tab of the leaderboard page. While it is registered and the feature is switched on, it takes the
/// monthly board's place.
struct SupportersTab : foundation::Service {
    /// Fills `parent`, once, when the tab is first chosen. The parent is active whenever the tab is the chosen one.
    virtual void BuildPage(engine::Node& parent) = 0;
};

}  // namespace account

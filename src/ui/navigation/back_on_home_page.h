#pragma once
#include "foundation/services/event_manager.h"

namespace ui {

/// The player is back from another page, or from where a notification led. What was closed unclaimed is offered again.
struct BackOnHomePage : foundation::GameEvent {};

}  // namespace ui

#pragma once
#include "engine/kernel/task.h"

namespace settings {

/// Opens a mail or web link. When no other app comes to the front for it, shows `address` with a button that copies
/// it. Stops with `owner`.
engine::Task<> ContactSupport(engine::Object& owner, std::string link, std::string address);

}  // namespace settings

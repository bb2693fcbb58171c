#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Generates a template for a class that has none: a frame with a node for each reference that it needs, one below the
/// other and named like its field. `Templates::Get` falls back to it.
Json HouseStyle(const Type& type);

/// A template as one would write it by hand, a node a line.
std::string TemplateText(const Json& node, std::size_t indent = 0);

}  // namespace engine

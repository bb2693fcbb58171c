#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Generates a template for a class that has none: a popup, a list row or a card, with a node for every reference
/// field, named like the field. `Templates::Get` falls back to it.
Json HouseStyle(const Type& type);

/// A template as one would write it by hand, a node a line.
std::string TemplateText(const Json& node, std::size_t indent = 0);

}  // namespace engine

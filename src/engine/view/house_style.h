#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Draws up a template for a class that has none: a popup in the popup's frame, a row for a list, a card otherwise,
/// with a fitting node for every field that refers to one, named like the field. `Templates::Get` falls back to it.
Json HouseStyle(const Type& type);

/// A template as one would write it by hand, a node a line.
std::string TemplateText(const Json& node, std::size_t indent = 0);

}  // namespace engine

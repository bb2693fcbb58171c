#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Draws up a template for a class that has none: a popup in the popup's frame, a row for a list, a card otherwise, with a
/// fitting node for every field that refers to one, named like the field. `Templates::Get` falls back to it; printed as text
/// (`Text(2)`) it is where a template drawn by hand starts from.
Json HouseStyle(const Type& type);

}  // namespace engine

#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// What was clicked at or below the node has gone, and something else may stand there: for a moment that isn't meant by
/// a second tap.
void ForgetClicked(const Node& node);

}  // namespace engine

#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// For what is about to fade in: while the node's group is transparent, each frame rasterises a part of what lies below
/// it. Otherwise the first frame that shows it would have to rasterise all.
void DrawAhead(Node& node);

}  // namespace engine

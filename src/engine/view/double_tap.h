#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// What was clicked at or below the node has gone, and something else may stand there: for a moment that isn't meant by
/// a second tap.
void ForgetClicked(const Node& node);

/// The node has jumped to another place, as when a row above it went: for a moment a tap on it is meant for what stood
/// there before, and does nothing.
void NoteJump(Node& node);

}  // namespace engine

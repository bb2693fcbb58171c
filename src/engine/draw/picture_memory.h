#pragma once
#include "engine/draw/sprite.h"

namespace engine {

/// All pictures from outside share some memory, since a small file may unpack to any size. Null when these bytes would
/// be more than an eighth of what is left. They are given back with the last copy of the pointer.
std::shared_ptr<void> TryTakeMemory(std::size_t bytes);
/// Fits a picture from outside to the screen and to that memory.
std::shared_ptr<const Texture> FitToMemory(std::shared_ptr<const Texture> picture);

}  // namespace engine

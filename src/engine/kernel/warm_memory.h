#pragma once
#include <cstddef>

namespace engine {

/// Has another thread touch this much of the heap, and keeps it. The first touch of a page costs the processor more
/// than the drawing on it does, so a frame that allocates a picture of the screen would stutter. The first call counts.
void WarmMemory(std::size_t bytes);

}  // namespace engine

#pragma once
#include <cstddef>

namespace engine {

/// Has another thread touch so much of the heap's free memory, and keeps it. The first touch of a page costs the
/// processor more than the drawing on it does, so a frame that allocates a picture of the screen would stutter. Does
/// nothing and gives false while that thread is still at work.
///
/// On a small screen, where all drawings fit into little `room`, such a frame has time enough: there, freed memory goes
/// back to the system instead.
bool WarmMemory(std::size_t room, std::size_t bytes);

}  // namespace engine

#pragma once
#include <vector>

namespace engine {

/// Asks the system for large pages from here on, wherever whole ones fit.
void UseLargePages(void* memory, std::size_t bytes);

/// An empty picture of so many pixels. The first touch of each small page costs more than drawing on it.
template <class Pixel> void ResizeInLargePages(std::vector<Pixel>& pixels, std::size_t count) {
    pixels.reserve(count);
    UseLargePages(pixels.data(), count * sizeof(Pixel));
    pixels.resize(count);
}

}  // namespace engine

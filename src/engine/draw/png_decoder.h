#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "engine/draw/pixels.h"

namespace engine {

/// Reads a PNG file of the usual kind, as the game's art is: 8 bits for each of red, green, blue and alpha, not
/// interlaced. Four times as fast as Cairo. Gives nothing for other kinds and for broken files.
std::optional<std::vector<Pixel>> DecodePlainPng(std::string_view file, int width, int height);

/// The same picture without the chunks that only tell about it: libpng would allocate and unpack as much as these
/// claim. Throws when a chunk reaches past the end of the file.
std::string PngWithoutExtras(std::string_view file);

}  // namespace engine

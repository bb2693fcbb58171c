#pragma once
#include <string>
#include <vector>

namespace engine {

/// Decodes these pictures of the game's art on another thread, so that Sprite::Named finds them ready, unless much
/// other art is asked for before.
void PreparePictures(const std::vector<std::string>& names);
/// Whether all that was asked for so far has been decoded.
bool ArePicturesPrepared();

}  // namespace engine

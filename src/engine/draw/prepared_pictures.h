#pragma once
#include <string>
#include <vector>

namespace engine {

/// Decodes these pictures of the game's art on another thread, so that Sprite::Named finds them ready.
void PreparePictures(const std::vector<std::string>& names);

}  // namespace engine

#pragma once

namespace shop {

/// Adds all that this folder brings to the game; see foundation/application/feature_setup.h.
void Install();

/// Has the pictures decoded, on another thread, with which the home scene builds the shop in one frame.
void PreparePicturesOfHome();

}  // namespace shop

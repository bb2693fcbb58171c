#pragma once

namespace shop {

/// Adds all that this folder brings to the game; see foundation/application/feature_setup.h.
void Install();

}  // namespace shop

#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Areas that draw calls fill with opaque pixels. What lies below them needn't be painted.
struct OpaqueAreas {
    /// Painters that record their steps note them here. Small ones hide too little to be worth it.
    static void Note(const PixelBox& area);
    /// Those since the last call.
    static std::vector<PixelBox> Take();
};

}  // namespace engine

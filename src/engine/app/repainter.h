#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Keeps a picture of the world up to date by redrawing only what changed. When nothing moves, a frame costs one
/// traversal of the scene.
class Repainter {
public:
    /// `pixels` must hold the result of the last call, unless Forget was called. Returns the redrawn regions.
    const std::vector<PixelBox>& Update(std::uint32_t* pixels, int width, int height, int strideBytes);
    void Forget() {
        previousSteps_.clear();
        width_ = 0;
    }

private:
    void FindChanges();
    void AddChangedBox(PixelBox box);
    std::vector<DrawingStep> previousSteps_, currentSteps_;
    std::vector<PixelBox> changes_;
    int width_ = 0, height_ = 0;
};

}  // namespace engine

#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Keeps a picture of the world up to date and draws only what changed since the last time. When nothing moves, a frame
/// costs a walk through the scene.
class Repainter {
public:
    /// The picture is the one of the last call, still as it was left; after Forget it may be any. Gives the parts that
    /// are new.
    const std::vector<PixelBox>& Update(std::uint32_t* pixels, int width, int height, int stride_bytes);
    void Forget() {
        before_.clear();
        width_ = 0;
    }

private:
    void FindChanges();
    void Add(PixelBox box);
    std::vector<DrawingStep> before_, now_;
    std::vector<PixelBox> changes_;
    int width_ = 0, height_ = 0;
};

}  // namespace engine

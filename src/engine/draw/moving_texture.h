#pragma once
#include "engine/draw/sprite.h"

namespace engine {

/// Gives a moving texture its frames, which all have one size.
class FrameSource {
public:
    virtual ~FrameSource() = default;
    /// Called on the main thread each time the texture is drawn on the screen.
    virtual std::shared_ptr<const Texture> FrameToDraw() = 0;
};

/// A texture that is used like any other, but drawn as its source's current frame. Its own pixels stay those of
/// `firstFrame`. It keeps the source alive.
std::shared_ptr<const Texture> MakeMovingTexture(std::shared_ptr<const Texture> firstFrame,
                                                 std::shared_ptr<FrameSource> source);
/// Null for a still texture.
FrameSource* FrameSourceOf(const std::shared_ptr<const Texture>& texture);

}  // namespace engine

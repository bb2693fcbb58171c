#pragma once
#include "engine/draw/sprite.h"

namespace assets {

struct PictureFrame {
    std::shared_ptr<const engine::Texture> texture;  // null when the picture has ended
    double seconds = 0;                              // for which it is shown
};

/// Decodes the frames of a moving picture in order, repeats included. Used only on the background thread.
class FrameReader {
public:
    virtual ~FrameReader() = default;
    /// Throws when the picture can't go on.
    virtual PictureFrame Next() = 0;
    /// Frees what decoding needs. `Next` then starts from the beginning.
    virtual void Release() {}
};

}  // namespace assets

#include "engine/draw/moving_texture.h"

namespace engine {
namespace {

/// The deleter of a moving texture's pointer. So every copy of the pointer leads to the source, and `Texture` itself
/// stays immutable.
struct MovingParts {
    std::shared_ptr<const Texture> firstFrame;
    std::shared_ptr<FrameSource> source;
    void operator()(const Texture*) { *this = {}; }
};

}  // namespace

std::shared_ptr<const Texture> MakeMovingTexture(std::shared_ptr<const Texture> firstFrame,
                                                 std::shared_ptr<FrameSource> source) {
    const Texture* texture = firstFrame.get();
    return {texture, MovingParts{std::move(firstFrame), std::move(source)}};
}

FrameSource* FrameSourceOf(const std::shared_ptr<const Texture>& texture) {
    auto* parts = std::get_deleter<MovingParts>(texture);
    return parts ? parts->source.get() : nullptr;
}

}  // namespace engine

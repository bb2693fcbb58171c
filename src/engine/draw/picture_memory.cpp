#include "engine/draw/picture_memory.h"

#include <atomic>

namespace engine {

std::shared_ptr<void> TryTakeMemory(std::size_t bytes) {
    constexpr std::size_t kMostBytes = 384 << 20, kAlwaysLeft = 2 << 20;
    static std::atomic<std::size_t> taken = 0;
    const std::size_t left = std::max(kMostBytes - std::min<std::size_t>(taken, kMostBytes), kAlwaysLeft);
    if (bytes > left / 8) return nullptr;
    taken += bytes;
    return {&taken, [bytes](auto* sum) { *sum -= bytes; }};
}

std::shared_ptr<const Texture> FitToMemory(std::shared_ptr<const Texture> picture) {
    picture = picture->FitToScreen();
    std::shared_ptr<void> memory;
    while (!(memory = TryTakeMemory(picture->Bytes())))
        picture = picture->Halved().shared_from_this();
    const Texture* texture = picture.get();
    return {std::make_shared<std::pair<std::shared_ptr<const Texture>, std::shared_ptr<void>>>(picture, memory),
            texture};
}

}  // namespace engine

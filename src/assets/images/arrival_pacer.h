#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace assets {

/// A picture is scaled to its size on the screen when it is first drawn, which takes the frame's time. This spreads a
/// burst of loaded pictures over several frames.
class ArrivalPacer final : public foundation::StateService<ArrivalPacer> {
public:
    static constexpr int PicturesPerFrame = 4;
    /// Pictures that were in memory already: no spinners are drawn beside them.
    static constexpr int ReadyPicturesPerFrame = 8;

    ArrivalPacer() {
        engine::Loop::Get().frameOver.Add(this, [this] { arrivedThisFrame_ = 0; });
    }
    /// False: ask again in the next frame.
    static bool TryAdmit(int perFrame = PicturesPerFrame) {
        if (Get().arrivedThisFrame_ >= perFrame) return false;
        ++Get().arrivedThisFrame_;
        return true;
    }

private:
    int arrivedThisFrame_ = 0;
};

}  // namespace assets

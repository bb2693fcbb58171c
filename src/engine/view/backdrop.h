#pragma once
#include "engine/view/graphics.h"

namespace engine {

/// The dark violet sky behind a page, with stars and, if wanted, a light in it.
class Backdrop : public Graphic {
public:
    static const TypeOf<Backdrop> type;
    int stars = 90;
    Color glow{1, 1, 1, 0};
    Vec2 glow_at;  // seen from the middle
    double glow_radius = 900;
    void Draw(Painter& painter) override;
};

}  // namespace engine
